/*
 * Shows a single receipt, looked up by the id in the path, as a summary followed by cards for its
 * shifts, type, vehicle, reimbursement, photo, notes and history. The receipt and the status
 * derived from it come from the store and pass through useClosingRecord, and everything drawn
 * below uses the subject which that hook returns. Deleting goes through three steps: the dialog
 * confirms, close takes over, and the callback given to it removes the receipt. The cards get the
 * receipt as a prop and do their own work from there.
 */
import { Stack } from 'expo-router';
import { View } from 'react-native';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { Receipt, ReceiptStatus } from '@/domain/records/receipt';
import { keepDots } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { selectReceiptStatus } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { HeaderButton } from '@/ui/components/header-button';
import { NotesCard } from '@/ui/components/notes-card';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { confirmDelete } from '@/ui/feedback/dialog';
import { receiptBadge } from '@/ui/format/badges';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { ReceiptCapWarning, ReceiptPerDiemNote } from '../../reports/receipt-notes';
import { deleteReceipts } from '../bulk-actions';
import { ReceiptHistory } from './receipt-history';
import { ReceiptPhotoView } from './receipt-photo-view';
import { ReceiptVehicleCard } from './receipt-vehicle-card';
import { ReimbursementCard } from './reimbursement-card';
import { ReceiptShiftsCard } from './shifts-card';
import { ReceiptTypeCard } from './type-card';

/**
 * The status is not read from the receipt but worked out from the whole state, so the two travel
 * together to the cards that need both.
 */
type Subject = { readonly receipt: Receipt; readonly status: ReceiptStatus };

/** One receipt: its shift, its claim, its history, and all that can be done with it. */
export function ReceiptDetail() {
  const { id = '' } = usePathParams<{ id: string }>();
  const leave = useLeave(pathTo('receipts'));
  const receipt = useStore(({ receipts }) => findById(receipts, id));
  // With no receipt the selector stops at undefined and selectReceiptStatus is not called.
  const status = useStore((state) => receipt && selectReceiptStatus(state, receipt));
  // The hook gets a record only when both halves are there. From here on, draw from subject and
  // not from receipt, which turns undefined as soon as the store has lost the record.
  const { record: subject, close } = useClosingRecord<Subject>(
    receipt && status && { receipt, status },
    leave,
  );

  // This return has to stay below all the hooks above, as React needs the same hooks in the same
  // order on each render.
  if (!subject) return <RecordNotFound kind="receipt" />;

  // The deletion is handed to close instead of being run directly, because close belongs to the
  // hook that also knows how to leave the screen. Cancelling the dialog therefore changes nothing.
  const askToRemove = () =>
    confirmDelete('Delete receipt?', 'This also removes its photo and shift links.', () =>
      close(() => deleteReceipts([id])),
    );
  const { merchant, imageUri, notes } = subject.receipt;
  // The key on ReceiptPhotoView makes React mount a new view when the photo changes. Without it,
  // the shape measured from the old photo would stay until the new one has loaded.
  return (
    <Screen>
      <Stack.Screen
        options={{
          headerTitle: merchant,
          // Editing opens the same form path as a new receipt; the id in the params is what tells
          // it which receipt is meant.
          headerRight: () => (
            <HeaderButton
              label="Edit"
              hint="Opens the receipt form"
              href={{ pathname: pathTo('receipt', 'new'), params: { id } }}
            />
          ),
        }}
      />
      <Summary {...subject} />
      <ReceiptCapWarning receipt={subject.receipt} />
      <ReceiptPerDiemNote receipt={subject.receipt} />
      <ReceiptShiftsCard {...subject} />
      <ReceiptTypeCard receipt={subject.receipt} />
      <ReceiptVehicleCard receipt={subject.receipt} />
      <ReimbursementCard {...subject} />
      {imageUri ? <ReceiptPhotoView key={imageUri} uri={imageUri} /> : null}
      <NotesCard notes={notes} />
      <ReceiptHistory receipt={subject.receipt} />
      <Button
        label="Delete receipt"
        icon="trash-outline"
        variant="dangerGhost"
        onPress={askToRemove}
      />
    </Screen>
  );
}

function Summary({ receipt, status }: Subject) {
  const { amountCents, taxCents, currency, date, category } = receipt;
  const today = useToday();
  // The tax is listed only when there is some: null and 0 both add nothing, while 825 in euros
  // adds "tax €8.25". It uses the currency of the receipt, as the amount does.
  const facts = [
    formatDateBeside(date, today),
    CATEGORY_META[category].label,
    ...(taxCents ? [`tax ${formatCents(taxCents, currency)}`] : []),
  ];
  // In the badge's input the status comes after the spread receipt, so the derived one wins over
  // any field of that name. Shrinking the amount to fit works together with the limit of one line.
  return (
    <View style={styles.summary}>
      <Text
        accessibilityRole="header"
        // Cut, or on two lines, it would read as another amount.
        adjustsFontSizeToFit
        numberOfLines={1}
        style={styles.amount}
      >
        {formatCents(amountCents, currency)}
      </Text>
      <Text style={styles.facts}>{keepDots(facts.join(' · '))}</Text>
      <Badge {...receiptBadge({ ...receipt, status })} style={styles.badge} />
    </View>
  );
}

/**
 * The size after each spread overrides the one from the shared text style, so the order of the
 * entries matters.
 */
const styles = themedStyles(() => ({
  summary: { alignItems: 'center', gap: space.xs },
  amount: { ...type.title, fontSize: 34, fontVariant: ['tabular-nums'] },
  facts: { ...type.small, fontSize: 15, lineHeight: 20, textAlign: 'center' },
  badge: { alignSelf: 'center', marginTop: space.xs },
}));
