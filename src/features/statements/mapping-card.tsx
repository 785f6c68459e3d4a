import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { StatementRows } from '@/domain/statements/cells';
import { chargeSignUnclear } from '@/domain/statements/charge-signs';
import {
  statementColumns,
  withChargeSign,
  withColumn,
  type ColumnMapping,
  type ColumnRole,
} from '@/domain/statements/column-mapping';
import { Callout } from '@/ui/components/callout';
import { Card } from '@/ui/components/card';
import { Chip } from '@/ui/components/chip';
import { Segmented } from '@/ui/components/segmented';
import { FieldLabel } from '@/ui/forms/field-label';
import { PickerField } from '@/ui/forms/picker-field';
import { space } from '@/ui/theme/tokens';

const ROLE_LABELS: Readonly<Record<ColumnRole, string>> = {
  date: 'Date',
  description: 'Description',
  amount: 'Amount',
  debit: 'Charges (debit)',
  credit: 'Payments (credit)',
};

/** They fit into one line. */
const FEW_COLUMNS = 3;
/** No bank writes more; a pasted text can have thousands. */
const MOST_COLUMNS = 40;

const SIGNS = [
  { value: 'positive', label: 'Positive' },
  { value: 'negative', label: 'Negative' },
] as const;

/** What the user has said of a statement's columns. */
export type MappingChoice = {
  mapping: ColumnMapping;
  /** The sign of charges is the user's word too: it is not to be guessed again. */
  signChosen: boolean;
};

type Props = MappingChoice & {
  rows: StatementRows;
  /** An earlier import of the statement has told the sign. */
  signImported: boolean;
  onChange: (choice: MappingChoice) => void;
};

/** Shows which columns of a statement are read, to put right what was guessed wrong. */
export function MappingCard({ rows, mapping, signChosen, signImported, onChange }: Props) {
  const hasAmounts = mapping.amount !== undefined;
  const roles: readonly ColumnRole[] = hasAmounts
    ? ['date', 'description', 'amount']
    : ['date', 'description', 'debit', 'credit'];
  const titles = statementColumns(rows, mapping.headerRow);

  const pick = (role: ColumnRole, column: number) => {
    const moved = withColumn(rows, mapping, role, column);
    onChange({
      mapping: signChosen ? withChargeSign(moved, mapping.chargesNegative) : moved,
      signChosen,
    });
  };
  return (
    <Card title="Columns" mode="content">
      {roles.map((role) => (
        <ColumnPicker
          key={role}
          label={ROLE_LABELS[role]}
          titles={titles}
          column={mapping[role]}
          onPick={(column) => pick(role, column)}
        />
      ))}
      {hasAmounts ? (
        <View style={styles.field}>
          <FieldLabel label="Charges appear as" />
          <Segmented
            accessibilityLabel="Charges appear as"
            options={SIGNS}
            value={mapping.chargesNegative ? 'negative' : 'positive'}
            onChange={(sign) =>
              onChange({ mapping: withChargeSign(mapping, sign === 'negative'), signChosen: true })
            }
          />
        </View>
      ) : null}
      {!signChosen && !signImported && chargeSignUnclear(rows, mapping) ? (
        <Callout
          tone="warn"
          body="This statement has as many positive as negative amounts, so charges were guessed as positive. Check the preview and pick the sign charges use."
        />
      ) : null}
    </Card>
  );
}

type ColumnPickerProps = {
  label: string;
  titles: readonly string[];
  column: number | undefined;
  onPick: (column: number) => void;
};

/** The column that a role has, and the others for when that is the wrong one. */
function ColumnPicker({ label, titles, column, onPick }: ColumnPickerProps) {
  const [expanded, setExpanded] = useState(false);
  const isShort = titles.length <= FEW_COLUMNS || column === undefined;
  const isShown = (position: number) =>
    position === column || ((expanded || isShort) && position < MOST_COLUMNS);
  return (
    <PickerField label={label}>
      {titles.map((title, position) =>
        isShown(position) ? (
          // Two columns may have the same title.
          <Chip
            key={position}
            label={title}
            selected={position === column}
            onPress={() => onPick(position)}
          />
        ) : null,
      )}
      {isShort ? null : (
        <Chip
          label={expanded ? 'Less' : 'More'}
          accessibilityLabel={`Show ${expanded ? 'fewer' : 'more'} columns for ${label}`}
          trailingIcon={expanded ? 'chevron-up' : 'chevron-down'}
          expanded={expanded}
          onPress={() => setExpanded(!expanded)}
        />
      )}
    </PickerField>
  );
}

const styles = StyleSheet.create({ field: { gap: space.sm } });
