/*
 * Divides a receipt over shifts and stores the result. MatchScreen joins the receipt with its
 * stored allocations and picks what to show: a not-found notice, a notice that there is nothing to
 * link, or the form in Match. In that form the shares of a refund are turned over, so the store's
 * amounts pass through splitFormDefaults on the way in and turnedShares on the way out. Ticking a
 * row replaces the whole list of shares, and the rows find their amount field by position in it.
 * Saving and dismissing both go through close, which makes the change and leaves the screen.
 */
import type { FlashListRef } from '@shopify/flash-list';
import { useMemo, useRef, useState } from 'react';
import { View } from 'react-native';
import { currencyPrefix } from '@/domain/money/currency-picks';
import { formatCents } from '@/domain/money/format-cents';
import { sumCents } from '@/domain/money/sums';
import { pathTo } from '@/domain/paths';
import {
  allocationsFor,
  receiptStatus,
  restReimbursement,
  turnedFor,
} from '@/domain/receipts/matching/allocations';
import {
  fullAllocation,
  toggleSplitShift,
  type SplitShare,
} from '@/domain/receipts/matching/splits';
import type { Receipt, ReceiptStatus } from '@/domain/records/receipt';
import { plural } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { selectPaidBack } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { NO_ANCHOR, RecyclingList } from '@/ui/components/recycling-list';
import { Screen } from '@/ui/components/screen';
import { SearchField } from '@/ui/forms/search-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useShiftLabel } from '../../shifts/use-shifts';
import { dismissUnmatched, relinkWithUndo } from './link-receipt';
import { NoShifts, useShiftChoices } from './match-choices';
import { MatchRow } from './match-row';
import { DISMISS, NothingToLink } from './nothing-to-link';
import {
  splitFormChanged,
  splitFormDefaults,
  splitFormSchema,
  turnedShares,
  type SplitForm,
} from './split-form';

/** A receipt, and how it is split by now. */
type Subject = {
  readonly receipt: Receipt;
  readonly status: ReceiptStatus;
  readonly split: SplitForm;
};

/** Gives a receipt to the shift that it was spent for, or splits it over several. */
export function MatchScreen() {
  const { id = '' } = usePathParams<{ id: string }>();
  const leave = useLeave(pathTo('receipt', id));
  const receipt = useStore(({ receipts }) => findById(receipts, id));
  const allocations = useStore((state) => state.allocations);
  const paidBack = useStore(selectPaidBack);
  // Undefined while the store has no such receipt. The memo keeps one object until the receipt,
  // the allocations or the paid-back selection change, so other renders don't hand on a new
  // subject.
  const stored = useMemo(
    () =>
      receipt && {
        receipt,
        status: receiptStatus(receipt, allocations, paidBack),
        split: splitFormDefaults(receipt, allocations),
      },
    [allocations, paidBack, receipt],
  );
  const { record: subject, close } = useClosingRecord<Subject>(stored, leave);

  if (!subject) return <RecordNotFound kind="receipt" />;
  // A receipt of zero that still has shares goes on to the form, since that is where they can be
  // unticked and the links removed.
  if (subject.receipt.amountCents === 0 && subject.split.shares.length === 0) {
    return (
      <Screen>
        <Heading receipt={subject.receipt} />
        <NothingToLink
          onDismiss={
            subject.status === 'unmatched'
              ? () => close(() => dismissUnmatched(subject.receipt))
              : undefined
          }
        />
      </Screen>
    );
  }
  return <Match {...subject} onDone={close} />;
}

function Heading({ receipt }: { receipt: Receipt }) {
  const { merchant, amountCents, currency } = receipt;
  return (
    <Text accessibilityRole="header" style={type.h2}>
      {merchant} · {formatCents(amountCents, currency)}
    </Text>
  );
}

type MatchProps = Subject & {
  /** Makes the change and closes the screen. */
  onDone: (change: () => void) => void;
};

/**
 * Holds the split as a form until Save. Stored allocations stay as they are while the user ticks
 * and types; only the footer and the rows follow the form.
 */
function Match({ receipt, status, split, onDone }: MatchProps) {
  const { id, merchant, currency, date } = receipt;
  // The form works with the size of the receipt, without its sign: a refund of -9000 is validated
  // and split as 9000, and its sign comes back when the shares are turned on saving.
  const amountCents = Math.abs(receipt.amountCents);
  const schema = useMemo(() => splitFormSchema(amountCents, currency), [amountCents, currency]);
  const form = useRecordForm(schema, { stored: split, initial: () => split });
  const { values, issues } = form;
  const { shares } = values;
  // In the order of the shares, because the index of a shift here is also the index of its amount
  // field in the form.
  const shiftIds = shares.map(({ shiftId }) => shiftId);
  // Replaces all shares at once, so that adding or removing one moves the later ones to their new
  // positions together.
  const setShares = (next: SplitShare[]) => form.setValue('shares', next, { shouldDirty: true });

  const [searched, setSearched] = useState('');
  const choices = useShiftChoices(receipt, searched);
  // A ticked shift never leaves the list.
  const unlisted = shiftIds.filter((shiftId) => !choices.shiftIds.includes(shiftId));
  // Ticked shifts that the choices leave out, for example because of the search, go to the end:
  // with a and b found and c ticked, the list is a, b, c. Without this, a share could count toward
  // the total with no row to edit it in.
  const listed = unlisted.length > 0 ? [...choices.shiftIds, ...unlisted] : choices.shiftIds;
  const shiftLabel = useShiftLabel();

  /**
   * The list gets lower when the keyboard comes, and may leave the amount being typed behind it.
   */
  const list = useRef<FlashListRef<Id>>(null);
  // A ref, since the id is only read when the layout changes, and noting it needs no new render.
  const edited = useRef<Id | null>(null);
  // Runs on each layout of the list's container. With no amount being typed the index is -1 and
  // the list stays where it is; otherwise the row is brought to the middle of the visible part.
  const showEdited = () => {
    const index = edited.current ? listed.indexOf(edited.current) : -1;
    if (index >= 0) void list.current?.scrollToIndex({ index, viewPosition: 0.5 });
  };

  // Works on the validated shares, in which no amount is null. One share names its shift in the
  // message, several are counted, and none means that the receipt is unlinked.
  const save = form.saveChanges((_changes, all) => {
    const [first] = all.shares;
    const target =
      all.shares.length === 1 && first
        ? shiftLabel(first.shiftId, date)
        : plural(all.shares.length, 'shift');
    const message = first ? `${merchant} linked to ${target}` : `${merchant} unlinked`;
    // Turns the shares back to the receipt's own sign before they are stored: for a refund, 6000
    // in the form becomes -6000. An empty list stays empty, and so removes the links.
    onDone(() => relinkWithUndo(id, turnedShares(receipt, all.shares), message));
  });

  const paidBack = useStore(selectPaidBack);
  const wasLinked = split.shares.length > 0;
  // Only the first issue is shown, in place of the progress note, and while there is one Save is
  // disabled.
  const [issue] = issues;
  // An amount not yet typed counts as 0, so the total can be shown while the form is incomplete.
  // It is turned to the receipt's sign to be compared and printed beside the receipt's amount.
  const allocated = turnedFor(receipt)(sumCents(shares.map((share) => share.amountCents ?? 0)));
  // Read from the stored allocations, not from the shares in the form, so it doesn't change as the
  // user types.
  const restState = useStore(({ allocations }) =>
    restReimbursement(receipt, allocationsFor(id, allocations)),
  );
  // Both limits are strict: of 9000, an allocation of 6000 leaves a rest to explain, while 0 or
  // 9000 doesn't. A refund never gets the note, as its allocated amount isn't above 0.
  const isClaimedInPart =
    receipt.classification === 'reimbursable' &&
    restState !== 'reimbursed' &&
    allocated > 0 &&
    allocated < receipt.amountCents;
  const progress =
    `${formatCents(allocated, currency)} of ${formatCents(receipt.amountCents, currency)} allocated` +
    (isClaimedInPart
      ? '. The rest counts as your own business cost. If it was private, take it off the amount.'
      : '');
  // Asks for the status with no allocations at all, which is what the receipt falls back to once
  // its links are gone. The text is shown only if the receipt was linked and every shift is now
  // unticked.
  const unlinking =
    receiptStatus(receipt, [], paidBack) === 'unmatched'
      ? 'Saving leaves this receipt unmatched.'
      : 'Saving unlinks this receipt.';
  return (
    <Screen
      scroll={false}
      footer={
        <ButtonRow>
          {shares.length > 1 ? (
            <Button
              label="Split evenly"
              variant="secondary"
              width="fill"
              onPress={() => setShares(fullAllocation({ amountCents }, shiftIds))}
            />
          ) : null}
          <Button
            label="Save"
            width="fill"
            haptic={null}
            disabled={issue !== undefined || !splitFormChanged(split, values)}
            onPress={save}
          />
        </ButtonRow>
      }
      footerNote={issue?.message ?? (wasLinked && shares.length === 0 ? unlinking : progress)}
      footerNoteTone={issue ? 'error' : 'muted'}
    >
      <View style={styles.list} onLayout={showEdited}>
        <RecyclingList
          ref={list}
          data={listed}
          keyExtractor={(shiftId) => shiftId}
          extraData={[shares, receipt, choices.reasons, shiftLabel]}
          maintainVisibleContentPosition={NO_ANCHOR}
          keyboardShouldPersistTaps="handled"
          ItemSeparatorComponent={Gap}
          ListHeaderComponent={
            <View style={styles.header}>
              <Heading receipt={receipt} />
              {status === 'unmatched' && !wasLinked ? (
                <View style={styles.dismiss}>
                  <Button
                    label={DISMISS.label}
                    icon={DISMISS.icon}
                    variant="ghost"
                    size="sm"
                    onPress={() => onDone(() => dismissUnmatched(receipt))}
                  />
                </View>
              ) : null}
              <SearchField
                label="Search shifts"
                placeholder="Hospital, title, date"
                value={searched}
                onChange={setSearched}
              />
            </View>
          }
          ListEmptyComponent={<NoShifts isSearch={searched.trim() !== ''} />}
          contentContainerStyle={styles.content}
          renderItem={({ item: shiftId }) => (
            <MatchRow
              control={form.control}
              label={shiftLabel(shiftId, date)}
              reasons={choices.reasons.get(shiftId)}
              prefix={`${receipt.amountCents < 0 ? '-' : ''}${currencyPrefix(currency)}`}
              position={shiftIds.indexOf(shiftId)}
              shiftId={shiftId}
              onToggle={() => setShares(toggleSplitShift({ amountCents }, shiftIds, shiftId))}
              onEdit={(typed) => {
                // Null when the field loses focus, after which a change of layout no longer
                // scrolls to that row.
                edited.current = typed;
              }}
            />
          )}
        />
      </View>
    </Screen>
  );
}

function Gap() {
  return <View style={styles.gap} />;
}

const styles = themedStyles(() => ({
  list: { flex: 1 },
  content: { padding: space.lg },
  header: { gap: space.md, paddingBottom: space.md },
  dismiss: { alignItems: 'flex-start', marginLeft: -space.md },
  gap: { height: space.xs },
}));
