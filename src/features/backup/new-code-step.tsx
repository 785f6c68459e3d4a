/*
 * Lets the user type a recovery code and makes this phone use it. The text lives in the form that
 * the steps share, and the work runs through start, which ignores a press while another action is
 * busy. A failure leaves the step open, while success goes back to the overview and then deals
 * with automatic sync.
 */
import { useWatch } from 'react-hook-form';
import { Text } from '@/platform/text';
import { describeBackupError } from '@/services/backup/backup-errors';
import { adoptRecoveryCode } from '@/services/backup/change-code';
import { backupSettings } from '@/services/backup/vault';
import { setAutoSync } from '@/services/backup/vault-sync';
import { Button } from '@/ui/components/button';
import { Screen } from '@/ui/components/screen';
import { showDialog } from '@/ui/feedback/dialog';
import { type } from '@/ui/theme/text-styles';
import { NO_BACKUPS_OF_TYPED_CODE, syncNote } from './backup-texts';
import { RecoveryCodeField } from './recovery-code-field';
import type { BackupSteps } from './use-backup-steps';

/** Takes over the code to which another phone has changed. */
export function NewCodeStep({ steps }: { steps: BackupSteps }) {
  const { busy, control, show, start } = steps;
  const code = useWatch({ control, name: 'code' });

  const adopt = async () => {
    const result = await adoptRecoveryCode(code);
    // Neither failure calls show, which would reset the form, so the typed code stays and can be
    // corrected.
    if (!result.ok) {
      if (result.error === 'no_backups') showDialog('No backups yet', NO_BACKUPS_OF_TYPED_CODE);
      else showDialog('Couldn’t use that code', describeBackupError(result));
      return;
    }
    // The overview is back before sync is awaited, but busy stays set until that ends.
    show();
    // Sync is switched on again only where the settings have it on. An empty note falls through to
    // the general text.
    const note = backupSettings().autoSync ? syncNote(await setAutoSync(true)) : '';
    showDialog('New code saved', note || 'Backups from this phone now use the new recovery code.');
  };

  return (
    <Screen
      footer={
        <>
          <Button
            label="Use this code"
            disabled={busy !== null || code.trim() === ''}
            loading={busy === 'newCode'}
            onPress={() => start('newCode', adopt)}
          />
          <Button label="Cancel" variant="ghost" disabled={busy !== null} onPress={() => show()} />
        </>
      }
    >
      <RecoveryCodeField steps={steps} label="New recovery code" />
      <Text style={type.small}>
        Nothing on this phone is deleted. Its records are backed up and synced under the new code
        from now on.
      </Text>
      <Text style={type.small}>
        Don’t have it? Turn backup off and on again to get a new code for this phone.
      </Text>
    </Screen>
  );
}
