/*
 * Shows where a receipt came from, compares its first values with the current ones, and offers to
 * read its photo again, with the timeline of changes below. The comparison is worked out at each
 * render from the receipt prop, so nothing here keeps a copy of the values. A revert writes the
 * first value back through setReceiptFields in the store. The result then comes back as a new
 * receipt prop, and the row changes from a replacement to a check mark.
 */
import { View } from 'react-native';
import { formatDateTime } from '@/domain/dates/format-dates';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import {
  AUDITED_FIELDS,
  auditValues,
  offeredReverts,
  originalValue,
} from '@/domain/receipts/history';
import type { AuditedField, Receipt, ReceiptSource } from '@/domain/records/receipt';
import type { Timestamp } from '@/domain/values/timestamp';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { Disclosure } from '@/ui/components/disclosure';
import { Icon } from '@/ui/components/icon';
import { settleUndo } from '@/ui/feedback/undo';
import { dayTime } from '@/ui/format/dates';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';
import { useSecondaryLines } from '@/ui/theme/use-text-scale';
import { compareStyles, FieldCompareRow } from './field-compare';
import { FIELD_LABEL } from './field-values';
import { ReceiptReread } from './receipt-reread';
import { ReceiptTimeline } from './receipt-timeline';

/**
 * The Record type asks for an entry for each ReceiptSource, so a new source does not compile until
 * it has a label and an icon here.
 */
const SOURCES: Readonly<Record<ReceiptSource, { label: string; icon: IconName }>> = {
  camera: { label: 'Scanned', icon: 'scan-outline' },
  email: { label: 'Forwarded by email', icon: 'mail-outline' },
  manual: { label: 'Entered manually', icon: 'create-outline' },
};

/** How a receipt came in, what became of its values, and who changed them. */
export function ReceiptHistory({ receipt }: { receipt: Receipt }) {
  // Text of nothing but spaces trims down to an empty string, which hides the disclosure as if
  // there were no text.
  const rawText = receipt.original?.rawText?.trim();
  return (
    <>
      <Card title="Original" mode="content">
        <Source receipt={receipt} />
        <OriginalValues receipt={receipt} />
        {rawText ? (
          <Disclosure label="View original text" openLabel="Hide original text">
            <Text selectable style={styles.rawText}>
              {rawText}
            </Text>
          </Disclosure>
        ) : null}
        <ReceiptReread receipt={receipt} />
      </Card>
      <ReceiptTimeline receipt={receipt} />
    </>
  );
}

function Source({ receipt }: { receipt: Receipt }) {
  const { original } = receipt;
  // How the receipt first came in takes precedence; the receipt's own source stands in when no
  // original was kept.
  const { label, icon } = SOURCES[original?.source ?? receipt.source];
  const today = useToday();
  const captionLines = useSecondaryLines(1);
  const subjectLines = useSecondaryLines(2);
  // An original without a sender shows only the moment, with no separator after it.
  const caption = original
    ? [momentText(original.capturedAt, today), original.sender].filter(Boolean).join(' · ')
    : 'Captured before history was kept';
  return (
    <View style={styles.source}>
      <Icon name={icon} size={20} color={colors.muted} />
      <View style={styles.sourceTexts}>
        <Text style={styles.sourceLabel}>{label}</Text>
        <Text numberOfLines={captionLines} style={type.small}>
          {caption}
        </Text>
        {original?.subject ? (
          <Text numberOfLines={subjectLines} style={type.small}>
            “{original.subject}”
          </Text>
        ) : null}
      </View>
    </View>
  );
}

/** "Mon, Mar 5, 7:00 AM"; of another year the year matters more than the weekday. */
function momentText(at: Timestamp, today: string): string {
  // Date keys start with the year, so the first four characters are enough. With today at
  // 2026-03-05, a receipt captured on 2025-12-31 compares "2025" with "2026" and gets the long
  // form.
  const isThisYear = timestampToDateKey(at).slice(0, 4) === today.slice(0, 4);
  return isThisYear ? dayTime(at) : formatDateTime(at);
}

function OriginalValues({ receipt }: { receipt: Receipt }) {
  const { id, currency, original } = receipt;
  const now = auditValues(receipt);
  // A field can have changed and still not be in this list; its row then shows both values but no
  // button.
  const revertable = offeredReverts(receipt);
  // Leaves out a field whose first value is unknown (undefined), and one that was empty and still
  // is (null both times). A tax that was null and is now 0 stays in, since 0 is a value, and reads
  // as "Empty" replaced by a zero amount.
  const compared = AUDITED_FIELDS.filter((field) => {
    const first = originalValue(receipt, field);
    return first !== undefined && (first !== null || now[field] !== null);
  });
  if (!original || compared.length === 0) return null;

  // An undo that is still open is settled before the write, as in the other places that change a
  // stored receipt. The write is marked 'user', whereas accepted values of a re-read are marked
  // 'ai'.
  const revert = (field: AuditedField) => {
    settleUndo();
    // A first value of null is written as it is, so a revert can also empty a field that was
    // filled in later.
    const first = originalValue(receipt, field) ?? null;
    useStore.getState().setReceiptFields(id, { [field]: first }, 'user');
  };
  return (
    <View style={compareStyles.table}>
      {compared.map((field, position) => {
        // Equal values give no replacement, and so a check mark. With 1250 at first and 1300 now,
        // the row strikes out the first amount and puts "Now" before the second.
        const first = originalValue(receipt, field);
        return (
          <FieldCompareRow
            key={field}
            field={field}
            value={first}
            currency={currency}
            divider={position > 0}
            replacement={first === now[field] ? undefined : { prefix: 'Now', value: now[field] }}
            action={
              revertable.includes(field)
                ? {
                    label: 'Revert',
                    icon: 'arrow-undo',
                    accessibilityLabel: `Revert ${FIELD_LABEL[field]} to original`,
                    onPress: () => revert(field),
                  }
                : undefined
            }
          />
        );
      })}
    </View>
  );
}

const styles = themedStyles(() => ({
  source: { flexDirection: 'row', gap: space.md },
  sourceTexts: { flex: 1, gap: 2 },
  sourceLabel: { fontSize: 16, fontWeight: '600', color: colors.ink },
  rawText: {
    padding: space.md,
    borderRadius: radius.md,
    backgroundColor: colors.bg,
    fontFamily: 'monospace',
    fontSize: 13,
    color: colors.ink,
  },
}));
