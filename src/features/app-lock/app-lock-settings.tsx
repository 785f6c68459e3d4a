/*
 * Shows the switch that turns the app's lock on or off and the choice of how long the app may be
 * left before it locks again. Both read their value from the store and write it back there. The
 * switch first has the phone ask for its owner, with the unlock method that the caller hands in.
 */
import { StyleSheet, View } from 'react-native';
import type { AppLockTimeout } from '@/domain/records/app-lock-timeout';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { SectionRow } from '@/ui/components/section-row';
import { Segmented, type ChoiceOption } from '@/ui/components/segmented';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { authenticate, type UnlockMethod } from './unlock-method';

/** Only the phone's owner turns the lock on or off. */
export function AppLockSetting({ method: { label, available } }: { method: UnlockMethod }) {
  const enabled = useStore((state) => state.appLockEnabled);
  const { busy, run } = useBusyAction();

  const change = async (value: boolean) => {
    const question = value ? `Lock Velno with ${label}` : `Turn off ${label} for Velno`;
    // Without anything that unlocks the phone, nobody could answer.
    if (available && !(await authenticate(question))) return;
    // Reached only after a yes or without a prompt. The switch shows the stored value, so a
    // refused prompt leaves it where it was.
    useStore.getState().setAppLockEnabled(value);
  };

  // On a phone that can't unlock anything, the switch still turns the lock off but not on: with
  // `available` false and `enabled` true it stays usable, and `change` skips the prompt.
  return (
    <SectionRow
      label={`Require ${label}`}
      detail={
        available
          ? `Asks for ${label} when you open Velno or come back to it.`
          : 'Set a device passcode to lock Velno.'
      }
      toggle={{
        value: enabled,
        disabled: busy !== null || (!available && !enabled),
        onValueChange: (value) => void run('setAppLock', () => change(value)),
      }}
    />
  );
}

const TIMEOUTS: readonly ChoiceOption<AppLockTimeout>[] = [
  { value: 'immediately', label: 'Immediately' },
  { value: '1m', label: '1 min' },
  { value: '5m', label: '5 min' },
];

export function AppLockTimeoutSetting() {
  const timeout = useStore((state) => state.appLockTimeout);
  // Hides the global timer function of the same name inside this component.
  const setTimeout = useStore((state) => state.setAppLockTimeout);
  return (
    <View style={styles.setting}>
      <Text style={type.body}>Lock again after leaving</Text>
      <Segmented
        options={TIMEOUTS}
        value={timeout}
        onChange={setTimeout}
        accessibilityLabel="Lock again after leaving"
      />
    </View>
  );
}

const styles = StyleSheet.create({ setting: { gap: space.md, padding: space.lg } });
