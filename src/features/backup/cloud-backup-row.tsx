/*
 * Shows whether cloud backup is on, with a line about its state, and opens its screen on a tap.
 * The settings come from the store, the rest from a lookup of the stored code.
 */
import { useFocusEffect } from 'expo-router';
import { useCallback } from 'react';
import { pathTo } from '@/domain/paths';
import { useStore } from '@/store/store';
import { SectionRow } from '@/ui/components/section-row';
import { useNow } from '@/ui/now';
import { backupStatus } from './backup-texts';
import { useStoredCode } from './use-backup-steps';

/** Says how the backup stands, and leads to it. */
export function CloudBackupRow() {
  useNow();
  const settings = useStore((state) => state.cloudBackup);
  const stored = useStoredCode(true);
  const { reload } = stored;
  // Coming back to a row that stayed mounted runs no mount effect, so focus triggers the lookup.
  useFocusEffect(useCallback(() => void reload(), [reload]));
  return (
    <SectionRow
      label="Cloud backup"
      value={settings.enabled ? 'On' : 'Off'}
      detail={backupStatus(settings, stored)}
      href={pathTo('cloud-backup')}
    />
  );
}
