/*
 * Shows a recovery code and holds the user there until its last group has been typed back. First
 * setup and a changed code share one layout and differ in the action that runs on confirmation and
 * in whether the step can be cancelled. The typed text is the confirmation field of the shared
 * form, which show clears when the step ends.
 */
import { useWatch } from 'react-hook-form';
import { confirmsRecoveryCode } from '@/domain/backup/recovery-code';
import { sentence } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { describeBackupError } from '@/services/backup/backup-errors';
import { finishBackupSetup, type BackupSetup } from '@/services/backup/backup-setup';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { Screen } from '@/ui/components/screen';
import { showDialog } from '@/ui/feedback/dialog';
import { FormTextField } from '@/ui/forms/form-text-field';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { useHugeText } from '@/ui/theme/use-text-scale';
import { finishChange } from './change-code-action';
import type { BackupSteps } from './use-backup-steps';

/** Switches backup on, once the user has its code. */
export function SetupCode({ steps, setup }: { steps: BackupSteps; setup: BackupSetup }) {
  // Leaves the step whether or not the first backup worked, because a failure here still means
  // that backup is on. Only the dialog differs.
  const finish = async () => {
    const result = await finishBackupSetup(setup.secret);
    steps.show();
    if (result.ok) {
      const text = 'Your first encrypted backup is saved. Keep your recovery code somewhere safe.';
      showDialog('Cloud backup is on', text);
      return;
    }
    const reason = sentence(describeBackupError(result));
    showDialog('Backup is on, but the first backup failed', `${reason} Try “Back up now” later.`);
  };
  return (
    <CodeStep
      steps={steps}
      code={setup.code}
      action="setup"
      label="I saved it — turn on backup"
      onConfirm={finish}
      isCancellable
    />
  );
}

/** Goes over to the new code, once the user has it. */
export function RotatedCode({ steps, code }: { steps: BackupSteps; code: string }) {
  // There is no Cancel here: this code has already taken the place of the old one, so finishChange
  // is the one way on that the step offers.
  return (
    <CodeStep
      steps={steps}
      code={code}
      action="rotated"
      label="I saved the new code"
      onConfirm={() => finishChange(steps)}
    />
  );
}

/**
 * The action is the key given to start. The confirm button spins only while busy equals that key,
 * not while another action runs.
 */
type Props = {
  steps: BackupSteps;
  code: string;
  action: string;
  label: string;
  onConfirm: () => Promise<void>;
  isCancellable?: boolean;
};

function CodeStep({ steps, code, action, label, onConfirm, isCancellable }: Props) {
  const { busy, control, show, start } = steps;
  const typed = useWatch({ control, name: 'confirmation' });
  // Worked out anew with each change of the field, so editing a correct group into a wrong one
  // disables the button again.
  const isConfirmed = confirmsRecoveryCode(code, typed);
  return (
    <Screen
      footerNote={
        isConfirmed ? undefined : 'Type the last group of the code to confirm you saved it.'
      }
      footer={
        <>
          <Button
            label={label}
            disabled={!isConfirmed}
            loading={busy === action}
            onPress={() => start(action, onConfirm)}
          />
          {isCancellable ? (
            <Button
              label="Cancel"
              variant="ghost"
              disabled={busy !== null}
              onPress={() => show()}
            />
          ) : null}
        </>
      }
    >
      <Card title="Your recovery code">
        <Code code={code} />
        <Text style={type.small}>
          Write it down or keep it in a password manager. It’s the only way to restore your backups
          on a new phone. It’s shown only now, and Velno can’t see or reset it.
        </Text>
      </Card>
      <FormTextField
        control={control}
        name="confirmation"
        label="Last group of the code"
        autoCapitalize="characters"
        autoComplete="off"
        autoCorrect={false}
      />
    </Screen>
  );
}

/** In lines of its own: a phone may else break it within a group, where a digit follows a "-". */
function Code({ code }: { code: string }) {
  const isHuge = useHugeText();
  // Normal text gets two groups a line and huge text one, each keeping its "-". Seven groups, as
  // in the placeholder of the code field, make three lines of two and a last line of one, or seven
  // lines when huge. A code without a match gives null, hence the empty list.
  const lines = code.match(isHuge ? /[^-]+-?/g : /[^-]+-?(?:[^-]+-)?/g) ?? [];
  return (
    <Text
      selectable
      accessibilityLabel={`Recovery code ${[...code].join(' ')}`}
      style={styles.code}
    >
      {lines.join('\n')}
    </Text>
  );
}

const styles = themedStyles(() => ({
  code: { ...type.body, fontFamily: 'monospace', fontSize: 24, fontWeight: '600' },
}));
