import { useState, useSyncExternalStore } from 'react';
import { hydrationEscapeOffered } from '@/domain/storage/hydration';
import { Text } from '@/platform/text';
import { hydrationState, subscribeHydration } from '@/store/hydration';
import { Button } from '@/ui/components/button';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { confirmStartFresh, exportEncryptedData, retryHydration } from './stored-data';

export function useHydrationDiagnostics() {
  const state = useSyncExternalStore(subscribeHydration, hydrationState);
  return {
    escapeOffered: hydrationEscapeOffered(state),
    failures: state.failures,
    errorClass: state.errorClass,
  };
}

/** Shown when the stored data takes long to load, or doesn't. */
export function StalledLaunch() {
  const { escapeOffered, failures, errorClass } = useHydrationDiagnostics();
  const [loading, setLoading] = useState(false);

  const exportData = async () => {
    setLoading(true);
    await exportEncryptedData();
    setLoading(false);
  };

  return (
    <Screen centered>
      <EmptyState
        icon="hourglass-outline"
        title="Still opening your data"
        message="This is taking longer than usual. Your shifts and receipts are safe on this device."
        action={{ label: 'Try again', icon: 'refresh', onPress: () => void retryHydration() }}
        secondaryAction={
          escapeOffered
            ? {
                label: 'Export encrypted data',
                icon: 'share-outline',
                loading,
                onPress: () => void exportData(),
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
  diagnostics: { ...type.small, color: colors.faint, textAlign: 'center' },
}));
