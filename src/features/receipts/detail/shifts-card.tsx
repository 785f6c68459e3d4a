/*
 * Shows the shifts that hold a receipt's money, or helps to find some when there are none. The
 * shares are derived from the store's allocations, so a link made or removed anywhere moves the
 * card from one state to the other. Quick links and unlinking happen here through helpers that
 * offer an undo, while choosing and splitting are left to the match screen.
 */
import { useRouter } from 'expo-router';
import { View } from 'react-native';
import { formatCents } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import { receiptStatus } from '@/domain/receipts/matching/allocations';
import { splitOf, type SplitShare } from '@/domain/receipts/matching/splits';
import type { Receipt, ReceiptStatus } from '@/domain/records/receipt';
import { plural } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import { selectPaidBack } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useShiftLabel } from '../../shifts/use-shifts';
import { dismissUnmatched, linkWithUndo, relinkWithUndo } from '../matching/link-receipt';
import { NothingToLink } from '../matching/nothing-to-link';
import { SuggestionList } from '../matching/suggestion-list';
import { useSuggestions } from '../use-receipts';

type Props = { receipt: Receipt; status: ReceiptStatus };

/** The shifts that a receipt was spent for, or the way to say which. */
export function ReceiptShiftsCard({ receipt, status }: Props) {
  const router = useRouter();
  const allocations = useStore((state) => state.allocations);
  const shares = splitOf(receipt.id, allocations);
  const choose = () => router.push(pathTo('match', receipt.id));
  // Tested before the amount, so a receipt of zero that still has links keeps its list and the way
  // to unlink it.
  if (shares.length > 0) {
    return (
      <Card title="Shifts" mode="list" action={{ label: 'Split / change', onPress: choose }}>
        {shares.map((share) => (
          <LinkedShift key={share.shiftId} share={share} receipt={receipt} />
        ))}
        <UnlinkAll receipt={receipt} shares={shares} />
      </Card>
    );
  }
  // An amount of zero leaves nothing to divide among shifts, so no suggestions are made.
  // Dismissing is offered just while the receipt is unmatched; in other states the handler is
  // `undefined`.
  if (receipt.amountCents === 0) {
    return (
      <Card title="Shifts" mode="content">
        <NothingToLink
          onDismiss={status === 'unmatched' ? () => dismissUnmatched(receipt) : undefined}
        />
      </Card>
    );
  }
  return (
    <Card title="Shifts" mode="list" action={{ label: 'Choose', onPress: choose }}>
      <Suggestions receipt={receipt} onChoose={choose} />
    </Card>
  );
}

/**
 * A component of its own, so that suggestions are worked out just when the card has neither links
 * nor a zero amount to show.
 */
function Suggestions({ receipt, onChoose }: { receipt: Receipt; onChoose: () => void }) {
  const suggestions = useSuggestions(receipt);
  const shiftLabel = useShiftLabel();
  return (
    <SuggestionList
      suggestions={suggestions}
      date={receipt.date}
      onLink={(shiftId) => linkWithUndo(receipt, shiftId, shiftLabel(shiftId, receipt.date))}
      onChoose={onChoose}
    />
  );
}

function LinkedShift({ share, receipt }: { share: SplitShare; receipt: Receipt }) {
  const router = useRouter();
  const shiftLabel = useShiftLabel();
  const { shiftId, amountCents } = share;
  const shift = useStore(({ shifts }) => findById(shifts, shiftId));
  // An allocation can outlast its shift. The row then still shows the label and the amount, but
  // can't be tapped, as there is no shift to open.
  const canOpen = shift !== undefined && !shift.deletedAt;
  return (
    <ListRow
      title={shiftLabel(shiftId, receipt.date)}
      subtitle={formatCents(amountCents, receipt.currency)}
      onPress={canOpen ? () => router.push(pathTo('shift', shiftId)) : undefined}
    />
  );
}

function UnlinkAll({ receipt, shares }: { receipt: Receipt; shares: readonly SplitShare[] }) {
  const shiftLabel = useShiftLabel();
  const unlink = () => {
    const [first] = shares;
    // A single share is named by its shift label; three shares read "3 shifts".
    const what =
      shares.length === 1 && first
        ? shiftLabel(first.shiftId, receipt.date)
        : plural(shares.length, 'shift');
    // One that was sent already stays among those sent.
    const paidBack = selectPaidBack(useStore.getState());
    // Asks for the status as if the links were gone already, by passing no allocations. The
    // message needs the answer before the unlinking below takes place. A receipt with another
    // status, such as one already sent, doesn't get the "Back in unmatched" part.
    const isBack = receiptStatus(receipt, [], paidBack) === 'unmatched';
    const message = `Unlinked from ${what}.${isBack ? ' Back in unmatched.' : ''}`;
    // The empty list is the new set of links, which is what unlinks every shift in one step.
    relinkWithUndo(receipt.id, [], message, 'selection');
  };
  return (
    <View style={styles.unlink}>
      <Button label="Unlink all" variant="ghost" size="sm" onPress={unlink} />
    </View>
  );
}

const styles = themedStyles(() => ({
  unlink: { alignItems: 'flex-start', paddingVertical: space.xs },
}));
