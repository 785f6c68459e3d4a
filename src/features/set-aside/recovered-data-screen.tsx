/*
 * Lists the stored values that could not be read, each with its place and the reason, and lets the
 * user share them as JSON. The list comes from quarantinedRecords in the store, and this screen
 * only reads it. Sharing runs through useBusyAction, which gives the button its loading state, and
 * a failure is dealt with inside share.
 */
import { View } from 'react-native';
import { MAX_QUARANTINED_RECORDS, type PersistedStateIssue } from '@/domain/storage/quarantine';
import { plural } from '@/domain/text/phrases';
import { messageOf } from '@/domain/values/message-of';
import { Text } from '@/platform/text';
import { reportHandled } from '@/services/error-reports/reporter';
import { exportRecoveredData } from '@/services/exports/export-data';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { showDialog } from '@/ui/feedback/dialog';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';

/** Shares what could not be read, for whoever can still make sense of it. */
async function share(): Promise<void> {
  // Errors have to end here, as the button drops the promise with void and nobody further up would
  // hear of them.
  try {
    await exportRecoveredData();
  } catch (error) {
    // The report and the dialog serve two readers: the one gets the error with its area and
    // operation, the other only its message.
    reportHandled(error, { area: 'dataExport', detail: { operation: 'recoveredData' } });
    showDialog('Share failed', messageOf(error));
  }
}

/** The stored values that the app could not read, and keeps as they are. */
export function RecoveredData() {
  const issues = useStore((state) => state.quarantinedRecords);
  const { busy, run } = useBusyAction();
  // An empty list is the normal case and gets a message of its own, without the share button, as
  // there would be nothing to export. Both hooks stand above this return because their order may
  // not change between renders.
  if (issues.length === 0) {
    return (
      <Screen centered>
        <EmptyState
          icon="shield-checkmark-outline"
          title="Nothing to recover"
          message="Every saved record passed validation when the app started."
        />
      </Screen>
    );
  }
  // The rows are keyed by their position in the list, which is enough for rows that hold no state.
  return (
    <Screen
      footer={
        <Button
          label="Share as JSON"
          icon="share-outline"
          loading={busy === 'share'}
          onPress={() => void run('share', share)}
        />
      }
    >
      <Text style={type.body}>
        {`These values could not be read when the app started, or when they came from a backup or a file. They are kept unchanged (the newest ${MAX_QUARANTINED_RECORDS}) and the app uses defaults in their place.`}
      </Text>
      <Card title={plural(issues.length, 'recovered value')} mode="content">
        {issues.map((issue, at) => (
          <Issue key={at} issue={issue} />
        ))}
      </Card>
    </Screen>
  );
}

/**
 * A value with an index is named with it: key "shifts" and index 3 read "shifts #3". The test is
 * for undefined, so the first of a list still shows "#0". Without an index the key stands alone.
 */
function Issue({ issue: { index, key, message } }: { issue: PersistedStateIssue }) {
  return (
    <View style={styles.issue}>
      <Text selectable style={type.body}>
        {index === undefined ? key : `${key} #${index}`}
      </Text>
      <Text selectable style={type.small}>
        {message}
      </Text>
    </View>
  );
}

const styles = themedStyles(() => ({ issue: { gap: space.xs } }));
