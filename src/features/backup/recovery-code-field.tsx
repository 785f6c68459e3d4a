import { StyleSheet } from 'react-native';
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
      // All of it has to be seen, to be held against a sheet of paper.
      multiline
      style={styles.code}
    />
  );
}

const styles = StyleSheet.create({ code: { minHeight: 64, fontFamily: 'monospace' } });
