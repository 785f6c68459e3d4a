/*
 * Lists the credentials and offers to add, open or export them. Above the list, a header sums up
 * what has expired or soon will, tells whether reminders are on, and starts the export. The
 * header's parts fetch their own data through hooks, so the screen passes them nothing.
 */
import { useRouter } from 'expo-router';
import { View } from 'react-native';
import { CREDENTIAL_ALERT_DAYS } from '@/domain/credentials/credential-expiry';
import { pathTo } from '@/domain/paths';
import { joinAnd, plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { exportCredentialPacket } from '@/services/exports/credential-packet';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { Fab } from '@/ui/components/fab';
import { RecyclingList, RowGap } from '@/ui/components/recycling-list';
import { useFabClearance } from '@/ui/components/use-fab-clearance';
import { useFabHideOnScroll } from '@/ui/components/use-fab-hide-on-scroll';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { AllowAlerts } from '../notifications/allow-alerts';
import { useNotificationPermission } from '../notifications/use-notification-permission';
import { tellOfFilesLeftOut } from '../reports/files-left-out';
import { NamelessPdfNote } from '../reports/nameless-pdf-note';
import { CredentialRow } from './credential-row';
import { useCredentialAlerts, useCredentials } from './use-credentials';

/** All licenses, registrations and certificates, and the packet of them for recruiters. */
export function CredentialsScreen() {
  const router = useRouter();
  // Read once here and handed to each row, so that all rows count from the same day.
  const today = useToday();
  const credentials = useCredentials();
  const { hidden, scrollHandlers } = useFabHideOnScroll(credentials);
  // Padding under the last row, so that it can be scrolled clear of the floating button.
  const paddingBottom = useFabClearance();
  // A recycling list redraws its rows when data or extraData changes. Without the day in
  // extraData, rows would go on showing yesterday's count after midnight. The header is left out
  // of an empty list, where there is nothing to export and the empty state speaks alone.
  return (
    <View style={styles.screen}>
      <RecyclingList
        data={credentials}
        extraData={today}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <CredentialRow
            credential={item}
            today={today}
            onPress={() => router.push(pathTo('credential', item.id))}
          />
        )}
        ItemSeparatorComponent={RowGap}
        ListHeaderComponent={credentials.length > 0 ? <PacketHeader /> : null}
        ListEmptyComponent={
          <EmptyState
            icon="id-card-outline"
            title="No credentials yet"
            message="Add state licenses, DEA, board certification, ACLS/PALS/ATLS/BLS, CAQH and malpractice COIs to get reminded before they expire."
          />
        }
        contentContainerStyle={{ padding: space.lg, paddingBottom }}
        {...scrollHandlers}
      />
      <Fab
        icon="add"
        label="Add credential"
        hidden={hidden}
        onPress={() => router.push(pathTo('credential', 'new'))}
      />
    </View>
  );
}

/**
 * Sums up the credentials and leads to the CME screen or the packet.
 */
function PacketHeader() {
  const router = useRouter();
  const summary = useSummary();
  const { busy, run } = useBusyAction('dataExport');
  // The export is awaited first, and its result then goes to tellOfFilesLeftOut, all inside run,
  // so the button shows as loading until both are done. The void marks that the press handler
  // doesn't wait for the promise.
  return (
    <View style={styles.header}>
      <Card mode="content">
        <Text style={type.body}>{summary}</Text>
        <Reminders />
        <ButtonRow>
          <Button
            label="CME by license"
            variant="secondary"
            size="sm"
            width="fill"
            onPress={() => router.push(pathTo('cme'))}
          />
          <Button
            label="Export packet"
            variant="secondary"
            size="sm"
            width="fill"
            loading={busy !== null}
            onPress={() =>
              void run('credentialPacket', async () =>
                tellOfFilesLeftOut(await exportCredentialPacket()),
              )
            }
          />
        </ButtonRow>
        <Text style={type.small}>
          A zip with a summary PDF, a CSV and every attached card, for recruiters and credentialing.
        </Text>
        <NamelessPdfNote />
      </Card>
    </View>
  );
}

/**
 * Says when reminders go out, or offers to turn them on.
 */
function Reminders() {
  const { status, enable } = useNotificationPermission();
  // Built from the same constant as the alerts' days, so the sentence follows when the days
  // change. It serves as the end of both sentences below.
  const days = `${joinAnd(CREDENTIAL_ALERT_DAYS.map(String))} days before each expiry.`;
  // The button needs a status to choose its label by, so it is left out as long as there is none,
  // while the text is shown either way.
  return (
    <>
      <Text style={type.small}>
        {status === 'on'
          ? `Reminders go out ${days}`
          : `Turn on notifications to get reminders ${days}`}
      </Text>
      {status && status !== 'on' ? (
        <AllowAlerts
          status={status}
          labels={{ ask: 'Turn on reminders', blocked: 'Open Settings' }}
          enable={enable}
        />
      ) : null}
    </>
  );
}

/**
 * Puts the alerts into one line, with the expired ones ahead of those still running out.
 */
function useSummary(): string {
  const alerts = useCredentialAlerts();
  if (alerts.length === 0) return 'Nothing expiring in the next 120 days.';
  // A credential that expires today has 0 days left and counts as expiring, not expired. With -3,
  // 0 and 40 days left, one has expired and two are expiring.
  const expired = alerts.filter(({ daysLeft }) => daysLeft < 0).length;
  const expiring = alerts.length - expired;
  // A count of zero yields false and is filtered out, so the line never speaks of zero credentials
  // and has a dot only between two parts.
  return [
    expired > 0 && `${plural(expired, 'credential')} expired`,
    expiring > 0 && `${plural(expiring, 'credential')} expiring within 120 days`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/**
 * The header brings its own space below, as the list's separators stand only between rows.
 */
const styles = themedStyles(() => ({
  screen: { flex: 1, backgroundColor: colors.bg },
  header: { paddingBottom: space.lg },
}));
