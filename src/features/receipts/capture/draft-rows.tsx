/*
 * Draws up to two list rows from the counts that useDraftCounts gives, one for receipts to confirm
 * and one for photos without a connection. Both rows open the same drafts screen.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { plural } from '@/domain/text/phrases';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { useDraftCounts } from '../use-receipts';

/** Tells of the receipts that wait: for the user, and to be read. Nothing when none do. */
export const DraftRows = registerListRow(function DraftRows() {
  const router = useRouter();
  const { toConfirm, waiting } = useDraftCounts();
  const open = () => router.push(pathTo('drafts'));
  // Each row follows its own count: with 2 and 0 just the first shows, with 0 and 0 the fragment
  // is empty.
  return (
    <>
      {toConfirm > 0 ? (
        <ListRow
          icon="mail-unread-outline"
          title={`${plural(toConfirm, 'receipt')} to confirm`}
          subtitle="Check the details before they’re saved"
          onPress={open}
        />
      ) : null}
      {waiting > 0 ? (
        <ListRow
          icon="cloud-offline-outline"
          title={`${plural(waiting, 'photo')} waiting for connection`}
          subtitle="Read automatically once you’re online"
          onPress={open}
        />
      ) : null}
    </>
  );
});
