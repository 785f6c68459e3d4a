import { pathTo } from '@/domain/paths';
import type { CloudBackupSettings } from '@/domain/records/cloud-backup-settings';
import { useStore } from '@/store/store';
import { SectionRow } from '@/ui/components/section-row';
import { relative } from '@/ui/format/dates';
import { useNow } from '@/ui/now';

/** Says how the backup stands, and leads to it. */
export function CloudBackupRow() {
  useNow();
  const settings = useStore((state) => state.cloudBackup);
  return (
    <SectionRow
      label="Cloud backup"
      value={settings.enabled ? 'On' : 'Off'}
      detail={detailOf(settings)}
      href={pathTo('cloud-backup')}
    />
  );
}

function detailOf({ enabled, failureStreak, lastBackupAt }: CloudBackupSettings): string {
  if (!enabled) return 'Off · end-to-end encrypted when on';
  if (lastBackupAt) return `End-to-end encrypted · last backup ${relative(lastBackupAt)}`;
  return failureStreak
    ? 'First backup failed · tap to retry'
    : 'Not backed up yet · tap to back up';
}
