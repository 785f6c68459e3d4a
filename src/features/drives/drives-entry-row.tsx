/*
 * Shows a list row that opens the drives route and tells how many drives have no confirmation yet.
 * The count comes from a store selector over drives and confirmations, and the row is left out
 * altogether when the drives switch is off.
 */
import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { plural } from '@/domain/text/phrases';
import { drivesEnabled } from '@/services/config';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { ListRow } from '@/ui/components/list-row';

const selectPendingDriveCount = selector(
  ['drives', 'driveConfirmations'],
  ({ drives, driveConfirmations }) => {
    // Matched by id: three drives with two of them confirmed give 1, and a confirmation whose
    // drive is gone changes nothing.
    const decided = new Set(driveConfirmations.map(({ driveId }) => driveId));
    return drives.filter(({ id }) => !decided.has(id)).length;
  },
);

/** How many drives the user has yet to decide. */
export function usePendingDriveCount(): number {
  return useStore(selectPendingDriveCount);
}

/** Leads to the drives that the phone noticed; nothing where these are switched off. */
export function DrivesEntryRow() {
  return drivesEnabled ? <EntryRow /> : null;
}

function EntryRow() {
  const router = useRouter();
  const waiting = usePendingDriveCount();
  return (
    <ListRow
      icon="navigate-outline"
      title="Drives to review"
      subtitle={
        waiting > 0
          ? `${plural(waiting, 'drive')} waiting`
          : 'Mark detected drives business or personal'
      }
      onPress={() => router.push(pathTo('drives'))}
    />
  );
}
