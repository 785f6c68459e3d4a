/*
 * Sums up the urgent credential alerts in a single warning row. The badge made from the alerts
 * supplies a status, which picks icon and tone, and the texts, which go to the row as props.
 */
import { useRouter } from 'expo-router';
import {
  credentialBadge,
  type CredentialBadgeStatus,
} from '@/domain/credentials/credential-expiry';
import { pathTo } from '@/domain/paths';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { ToneTile } from '@/ui/components/tone-tile';
import type { IconName } from '@/ui/theme/icon-name';
import type { Tone } from '@/ui/theme/tones';
import { useUrgentCredentialAlerts } from './use-credentials';

const CREDENTIAL_BADGE_TONES = {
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
  // Testing first as well lets the code below read its credential without another check.
  if (!badge || !first) return null;
  const { status, ...texts } = badge;
  // A single alert opens that credential itself; two or more open the list, where all of them can
  // be seen.
  const path =
    alerts.length === 1 ? pathTo('credential', first.credential.id) : pathTo('credentials');
  return (
    <ListRow
      {...texts}
      leading={<ToneTile icon={ICONS[status]} tone={CREDENTIAL_BADGE_TONES[status]} />}
      onPress={() => router.push(path)}
    />
  );
});
