/*
 * Reads a receipt's photo again and lets the user pick which of the differing values to take over.
 * One phase state leads from idle through reading to either review or failed; a failed reading can
 * be tried again, and leaving the review goes back to idle. The phase keeps only the fields that
 * were read, while the differences are worked out at each render against the current receipt. The
 * stored receipt changes only in accept, through setReceiptFields.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { auditValues, rereadChanges, type RereadChange } from '@/domain/receipts/history';
import { REVIEW_CONFIDENCE_THRESHOLD } from '@/domain/receipts/reading/field-review';
import type { ExtractedFields } from '@/domain/records/draft';
import type { Receipt } from '@/domain/records/receipt';
import { Text } from '@/platform/text';
import { reportHandled } from '@/services/error-reports/reporter';
import { draftFromPhoto, readingFailureText } from '@/services/receipts/read-receipt';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { settleUndo } from '@/ui/feedback/undo';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { compareStyles, FieldCompareRow } from './field-compare';
import { FIELD_LABEL } from './field-values';

/**
 * Each phase carries just the data that belongs to it: fields exist only in review and a message
 * only after a failure, so TypeScript demands a check of the phase before either is used.
 */
type Phase =
  | { readonly is: 'idle' }
  | { readonly is: 'reading' }
  | { readonly is: 'review'; readonly fields: ExtractedFields }
  | { readonly is: 'failed'; readonly message: string };

/** Reads the photo of a receipt again. Without a photo there is nothing to read. */
export function ReceiptReread({ receipt }: { receipt: Receipt }) {
  // The current photo goes first; the one kept with the original serves when the receipt itself
  // has none.
  const photoUri = receipt.imageUri ?? receipt.original?.imageUri;
  // What was read of a photo says nothing about the one that has taken its place.
  return photoUri ? <Reread key={photoUri} photoUri={photoUri} receipt={receipt} /> : null;
}

function Reread({ photoUri, receipt }: { photoUri: string; receipt: Receipt }) {
  const [phase, setPhase] = useState<Phase>({ is: 'idle' });

  // Any error ends up in the phase, so the promise does not reject and the button can drop it with
  // void. The failure is reported as a warning and shown to the user; no step here writes to the
  // store, which is why the text can say that the receipt is unchanged.
  const read = async () => {
    setPhase({ is: 'reading' });
    try {
      // Only the fields are taken from the draft; the rest of it is not used here.
      const { fields } = await draftFromPhoto(photoUri);
      setPhase({ is: 'review', fields });
    } catch (error) {
      const detail = { event: 'recognition', operation: 'reread' };
      reportHandled(error, { area: 'ocr', level: 'warning', detail });
      setPhase({ is: 'failed', message: readingFailureText(error) });
    }
  };

  // The review stays open while values are accepted one by one: each accept changes the receipt,
  // and the changes are then worked out again from the same reading. Only onDone leaves it, and
  // that drops the reading.
  if (phase.is === 'review') {
    return (
      <Findings
        receipt={receipt}
        changes={rereadChanges(receipt, phase.fields)}
        onDone={() => setPhase({ is: 'idle' })}
      />
    );
  }
  return (
    <View style={styles.block}>
      {phase.is === 'failed' ? (
        <Text style={type.small}>{phase.message}. Your receipt is unchanged.</Text>
      ) : null}
      <Button
        label="Re-read receipt"
        icon="scan-outline"
        variant="secondary"
        size="sm"
        loading={phase.is === 'reading'}
        onPress={() => void read()}
      />
    </View>
  );
}

type FindingsProps = {
  receipt: Receipt;
  changes: readonly RereadChange[];
  onDone: () => void;
};

/** What the new reading says otherwise. Nothing of it holds before the user accepts it. */
function Findings({ receipt, changes, onDone }: FindingsProps) {
  const now = auditValues(receipt);
  // One path serves both a single value and all of them. An amountCents of 1250 and a taxCents of
  // 200 become { amountCents: 1250, taxCents: 200 } and are saved in one call, marked 'ai' so that
  // the store can tell them from the user's own edits.
  const accept = (accepted: readonly RereadChange[]) => {
    settleUndo();
    const values = Object.fromEntries(accepted.map(({ field, value }) => [field, value]));
    useStore.getState().setReceiptFields(receipt.id, values, 'ai');
  };
  // This can show right after the reading, or later, once the accepted values leave no difference.
  if (changes.length === 0) {
    return (
      <View style={styles.block}>
        <Text style={type.small}>The new read matches what’s saved.</Text>
        <Button label="Done" variant="ghost" size="sm" onPress={onDone} />
      </View>
    );
  }
  // With a single change, its own Accept does all there is to do, so "Accept all" appears from two
  // changes on. It takes the doubtful values too.
  return (
    <View style={styles.block}>
      <Text style={type.small}>
        The new read differs from what’s saved. Accept only the values that are right.
      </Text>
      <View style={[compareStyles.table, styles.table]}>
        {changes.map((change, position) => {
          const { field, value, confidence } = change;
          // A confidence exactly at the threshold is not doubtful. Doubt only adds the note; the
          // value can still be accepted.
          const isDoubtful = confidence < REVIEW_CONFIDENCE_THRESHOLD;
          return (
            <FieldCompareRow
              key={field}
              field={field}
              value={now[field]}
              currency={receipt.currency}
              divider={position > 0}
              replacement={{
                prefix: 'Read',
                value,
                note: isDoubtful ? 'Low confidence · check the photo' : undefined,
              }}
              action={{
                label: 'Accept',
                icon: 'checkmark',
                accessibilityLabel: `Accept re-read ${FIELD_LABEL[field]}`,
                onPress: () => accept([change]),
              }}
            />
          );
        })}
      </View>
      <View style={styles.buttons}>
        {changes.length > 1 ? (
          <Button
            label="Accept all"
            variant="secondary"
            size="sm"
            onPress={() => accept(changes)}
          />
        ) : null}
        <Button label="Keep current" variant="ghost" size="sm" onPress={onDone} />
      </View>
    </View>
  );
}

/**
 * The block aligns its children to the start, which would shrink the table to its content, so the
 * table stretches itself back to the full width.
 */
const styles = themedStyles(() => ({
  block: { alignItems: 'flex-start', gap: space.sm },
  table: { alignSelf: 'stretch' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
}));
