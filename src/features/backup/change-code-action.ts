import { router } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { describeRotationError, rotateRecoveryCode } from '@/services/backup/change-code';
import { showDialog } from '@/ui/feedback/dialog';
import { UNSAVED_CODE } from './backup-texts';
import { useCodeChange, type BackupSteps, type StoredCode } from './use-backup-steps';

/** Changes the recovery code, or finishes a change, and shows the new one. */
export async function changeCode(steps: BackupSteps, { reload }: StoredCode): Promise<void> {
  useCodeChange.setState({ isRunning: true });
  try {
    const result = await rotateRecoveryCode();
    await reload();
    if (!result.ok) {
      showDialog('Recovery code not changed yet', describeRotationError(result));
    } else if (steps.isShown()) {
      steps.show({ name: 'rotated', code: result.code });
    } else {
      // With many photos it takes minutes, and whoever has left must still hear of the new code.
      showDialog(UNSAVED_CODE.title, UNSAVED_CODE.body, [
        { text: 'Later', style: 'cancel' },
        { text: 'Open Cloud backup', onPress: () => router.navigate(pathTo('cloud-backup')) },
      ]);
    }
  } finally {
    useCodeChange.setState({ isRunning: false });
  }
}
