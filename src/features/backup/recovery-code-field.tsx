import { FormTextField } from '@/ui/forms/form-text-field';
import type { BackupSteps } from './use-backup-steps';

/** Where a whole code is typed or pasted. */
export function RecoveryCodeField({ steps, label }: { steps: BackupSteps; label: string }) {
  return (
    <FormTextField
      control={steps.control}
      name="code"
      label={label}
      placeholder="XXXX-XXXX-XXXX-XXXX-XXXX-XXXX-XXX"
      autoCapitalize="characters"
      autoComplete="off"
      autoCorrect={false}
    />
  );
}
