import { useRouter } from 'expo-router';
import { View } from 'react-native';
import {
  credentialBadge,
  type CredentialBadgeStatus,
} from '@/domain/credentials/credential-expiry';
import { pathTo } from '@/domain/paths';
import { Icon } from '@/ui/components/icon';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { LEADING_SIZE } from '@/ui/components/row-size';
import type { IconName } from '@/ui/theme/icon-name';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius } from '@/ui/theme/tokens';
import { tones, type Tone } from '@/ui/theme/tones';
import { useUrgentCredentialAlerts } from './use-credentials';

export const CREDENTIAL_BADGE_TONES = {
  expired: 'danger',
  expiring: 'warn',
} as const satisfies Record<CredentialBadgeStatus, Tone>;

const ICONS: Readonly<Record<CredentialBadgeStatus, IconName>> = {
  expired: 'alert-circle-outline',
  expiring: 'time-outline',
};

/** Tells of the credentials that have expired or are about to. Nothing when none are. */
export const CredentialAlertRow = registerListRow(function CredentialAlertRow() {
  const router = useRouter();
  const alerts = useUrgentCredentialAlerts();
  const badge = credentialBadge(alerts);
  const [first] = alerts;
  if (!badge || !first) return null;
  const { status, ...texts } = badge;
  const { fg, bg } = tones[CREDENTIAL_BADGE_TONES[status]];
  const path =
    alerts.length === 1 ? pathTo('credential', first.credential.id) : pathTo('credentials');
  return (
    <ListRow
      {...texts}
      leading={
        <View style={[styles.tile, { backgroundColor: bg }]}>
          <Icon name={ICONS[status]} size={20} color={fg} />
        </View>
      }
      onPress={() => router.push(path)}
    />
  );
});

const styles = themedStyles(() => ({
  tile: {
    width: LEADING_SIZE,
    height: LEADING_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
  },
}));
