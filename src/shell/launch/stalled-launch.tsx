/*
 * Offers ways on while the stored data isn't open. The screen follows the hydration state, so
 * failure counts and the further choices change without a press. Trying again is there from the
 * start; export and starting fresh appear once the domain rule offers the escape. Both retry and
 * export run through one busy action, whose key tells which button shows its spinner.
 */
import { useSyncExternalStore } from 'react';
import { hydrationEscapeOffered } from '@/domain/storage/hydration';
import { clock } from '@/platform/clock';
import { Text } from '@/platform/text';
import { hydrationState, subscribeHydration } from '@/store/hydration';
import { Button } from '@/ui/components/button';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { confirmStartFresh, exportEncryptedData, retryHydration } from './stored-data';

export function useHydrationDiagnostics() {
  // Redraws on each change that the store announces, so the three values below come from one and
  // the same state.
  const state = useSyncExternalStore(subscribeHydration, hydrationState);
  return {
    escapeOffered: hydrationEscapeOffered(state),
    failures: state.failures,
    errorClass: state.errorClass,
  };
}

/** A try can fail within a moment, and would leave the user to wonder whether they had pressed. */
const LEAST_VISIBLE_MS = 600;

function retryVisibly(): Promise<unknown> {
  // Runs beside the retry, not after it: a try that fails after 50 ms keeps the spinner for 600
  // ms, one that takes 2,000 ms gets nothing added. Only a try that resolves, even to false, is
  // held so long, as a rejection ends `Promise.all` at once.
  const seen = new Promise<void>((resolve) => clock.after(LEAST_VISIBLE_MS, resolve));
  return Promise.all([retryHydration(), seen]);
}

/** Shown when the stored data takes long to load, or doesn't. */
export function StalledLaunch() {
  const { escapeOffered, failures, errorClass } = useHydrationDiagnostics();
  const { busy, run } = useBusyAction();

  return (
    <Screen centered>
      <EmptyState
        icon="hourglass-outline"
        title="Still opening your data"
        titleLevel={1}
        message="This is taking longer than usual. Your shifts and receipts are safe on this device."
        action={{
          label: 'Try again',
          icon: 'refresh',
          loading: busy === 'retry',
          // The result isn't read here: success and failure both arrive through the hydration
          // state.
          onPress: () => void run('retry', retryVisibly),
        }}
        secondaryAction={
          escapeOffered
            ? {
                label: 'Export encrypted data',
                icon: 'share-outline',
                loading: busy === 'export',
                onPress: () => void run('export', exportEncryptedData),
              }
            : undefined
        }
      >
        {escapeOffered ? (
          <>
            <Button
              label="Start fresh"
              icon="refresh-circle-outline"
              variant="ghost"
              size="sm"
              onPress={confirmStartFresh}
            />
            <Text style={styles.diagnostics}>
              {`Tried ${failures} times · last error: ${errorClass ?? 'unknown'}`}
            </Text>
          </>
        ) : null}
      </EmptyState>
    </Screen>
  );
}

const styles = themedStyles(() => ({
  diagnostics: { ...type.small, color: colors.textTertiary, textAlign: 'center' },
}));
