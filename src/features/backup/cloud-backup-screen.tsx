import { useHiddenPicture } from '@/ui/hidden-picture';
import { BackupOverview } from './backup-overview';
import { NewCodeStep } from './new-code-step';
import { RotatedCode, SetupCode } from './recovery-code-step';
import { BackupList, RestorePreviewStep } from './restore-steps';
import { useBackupSteps, useStoredCode } from './use-backup-steps';

/** Backs up what the phone holds, and brings it back, with a code that only the user has. */
export function CloudBackupScreen() {
  const steps = useBackupSteps();
  const { step } = steps;
  const stored = useStoredCode(step.name === 'overview');
  // A code stands here when the user leaves for the password manager.
  useHiddenPicture();
  switch (step.name) {
    case 'overview':
      return <BackupOverview steps={steps} stored={stored} />;
    case 'setup':
      return <SetupCode steps={steps} setup={step.setup} />;
    case 'rotated':
      return <RotatedCode steps={steps} code={step.code} />;
    case 'newCode':
      return <NewCodeStep steps={steps} />;
    case 'backups':
      return <BackupList steps={steps} backups={step.backups} code={step.code} />;
    case 'preview':
      return <RestorePreviewStep steps={steps} preview={step.preview} />;
  }
}
