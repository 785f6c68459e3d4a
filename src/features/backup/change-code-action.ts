import { router } from 'expo-router';
import { pathTo } from '@/domain/paths';
import {
  cancelRotation,
  describeRotationError,
  finishRotation,
  rotateRecoveryCode,
} from '@/services/backup/change-code';
import { backupSettings } from '@/services/backup/vault';
import { showDialog } from '@/ui/feedback/dialog';
import { UNSAVED_CODE } from './backup-texts';
import { useCodeChange, type BackupSteps, type StoredCode } from './use-backup-steps';

const NOT_CHANGED = 'Recovery code not changed yet';

/** Lets the screen know, also when the user leaves it and comes back. */
async function asCodeChange(run: () => Promise<void>): Promise<void> {
  useCodeChange.setState({ isRunning: true });
  try {
    await run();
  } finally {
    useCodeChange.setState({ isRunning: false });
  }
}

/** Makes a new recovery code, or goes on with that, and shows it. */
export function changeCode(steps: BackupSteps, { reload }: StoredCode): Promise<void> {
  return asCodeChange(async () => {
    const result = await rotateRecoveryCode();
    await reload();
    if (!result.ok) {
      showDialog(NOT_CHANGED, describeRotationError(result));
    } else if (steps.isShown()) {
      steps.show({ name: 'rotated', code: result.code });
    } else {
      // With many photos it takes minutes, and whoever has left must still hear of the new code.
      showDialog(UNSAVED_CODE.title, UNSAVED_CODE.body, [
        { text: 'Later', style: 'cancel' },
        { text: 'Cancel the change', onPress: () => void cancelChange() },
        { text: 'Open Cloud backup', onPress: () => router.navigate(pathTo('cloud-backup')) },
      ]);
    }
  });
}

/** Goes over to the new code, which the user has saved. */
export function finishChange(steps: BackupSteps): Promise<void> {
  return asCodeChange(async () => {
    const result = await finishRotation();
    steps.show();
    if (!result.ok) {
      const isInUse = 'step' in result && result.step === 'retire_old';
      showDialog(
        isInUse ? 'Old backups not deleted yet' : NOT_CHANGED,
        describeRotationError(result),
      );
    } else if (!backupSettings().codeChanged) {
      // Else another phone has changed the code, too: a notice on the screen asks for that one.
      showDialog(
        'Recovery code changed',
        'Backups under your old code are deleted. Enter the new code on your other devices to keep them syncing.',
      );
    }
  });
}

/** Leaves it at the old code. */
export function cancelChange(): Promise<void> {
  return asCodeChange(async () => {
    const result = await cancelRotation();
    if (result.ok) showDialog('Change cancelled', 'Your recovery code is unchanged.');
    else showDialog('Couldn’t cancel', describeRotationError(result));
  });
}
