/*
 * Draws one statement line as a list row: merchant and amount above, and below them an optional
 * note, the date and the bank's own text. Buttons come in as children and get a strip of their own
 * under the row, so each screen decides what can be done with a line.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents as money } from '@/domain/money/format-cents';
import type { CardTransaction } from '@/domain/records/card-transaction';
import { merchantFromDescription } from '@/domain/statements/merchant-name';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { RowActions } from '@/ui/components/row-actions';
import { useToday } from '@/ui/now';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { useSecondaryLines } from '@/ui/theme/use-text-scale';

/**
 * Asks for three fields of a charge and no id, so the deposits of a preview fit as well.
 */
type Props = {
  line: Pick<CardTransaction, 'date' | 'description' | 'amountCents'>;
  icon?: IconName;
  /** Before the date. */
  note?: string;
  /** Buttons for what can be done with the line. */
  children?: ReactNode;
};

/** A line of a bank's statement: the merchant that it means, and what the bank wrote. */
export const StatementLineRow = registerListRow(function StatementLineRow(props: Props) {
  const { line, icon, note, children } = props;
  const lines = useSecondaryLines(1);
  const date = formatDateBeside(line.date, useToday());
  // Absent parts are dropped before joining, so a row without a note starts with its date and not
  // with a separator. The buttons are indented only if the row has an icon.
  return (
    <View>
      <ListRow
        icon={icon}
        title={merchantFromDescription(line.description)}
        value={money(line.amountCents)}
        footer={
          <Text numberOfLines={lines} style={type.small}>
            {keepDots([note, date, line.description].filter(Boolean).join(' · '))}
          </Text>
        }
      />
      {children ? <RowActions indented={icon !== undefined}>{children}</RowActions> : null}
    </View>
  );
});
