/*
 * Draws a credential as a list row, with its details and, when it has expired or soon will, a
 * badge. Both the text on validity and the badge come from the same status and the same day, which
 * the caller passes in, so they agree with each other.
 */
import { StyleSheet, View } from 'react-native';
import {
  CREDENTIAL_TODAY_DAYS,
  credentialStatus,
  daysUntilExpiry,
  expiryText,
} from '@/domain/credentials/credential-expiry';
import { credentialTitle } from '@/domain/credentials/credential-title';
import { formatDateBeside } from '@/domain/dates/format-dates';
import type { Credential, CredentialType } from '@/domain/records/credential';
import { keepDots, keepTogether } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { Badge } from '@/ui/components/badge';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import type { BadgeMeta } from '@/ui/format/badges';
import type { IconName } from '@/ui/theme/icon-name';
import { type as textStyles } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';

/**
 * The Record over CredentialType makes the type check fail when a new type has no icon here.
 */
const ICONS: Readonly<Record<CredentialType, IconName>> = {
  state_license: 'id-card-outline',
  dea: 'medkit-outline',
  board_cert: 'school-outline',
  acls: 'heart-outline',
  pals: 'heart-outline',
  atls: 'heart-outline',
  bls: 'heart-outline',
  caqh: 'folder-open-outline',
  malpractice_coi: 'shield-checkmark-outline',
  other: 'document-text-outline',
};

type Props = { credential: Credential; today: DateKey; onPress: () => void };

/** A credential in a list: what it is, and how long it is still good for. */
export const CredentialRow = registerListRow(function CredentialRow({
  credential,
  today,
  onPress,
}: Props) {
  const { type, number, agency, issuer } = credential;
  const title = credentialTitle(credential);
  // Missing parts are filtered out, so no stray dots appear. The validity is there for every
  // credential, which means the line is never empty. A malpractice certificate names its agency in
  // place of the issuer.
  const details = [
    number,
    type === 'malpractice_coi' ? agency : issuer,
    validityText(credential, today),
  ]
    .filter(Boolean)
    .join(' · ');
  const badge = badgeOf(credential, today);
  const isLarge = useLargeText();
  // The spoken label leaves the badge out, because the details already say how long the credential
  // is valid.
  return (
    <ListRow
      icon={ICONS[type]}
      title={title}
      footer={
        <View style={[styles.details, isLarge && styles.stacked]}>
          <Text style={[textStyles.small, !isLarge && styles.text]}>{keepDots(details)}</Text>
          {badge ? <Badge {...badge} /> : null}
        </View>
      }
      accessibilityLabel={`${title}, ${details}`}
      onPress={onPress}
    />
  );
});

/**
 * Counts days for a credential that has expired or is about to, and gives the date for one that is
 * current.
 */
function validityText(credential: Credential, today: DateKey): string {
  const { expiresOn } = credential;
  const daysLeft = daysUntilExpiry(credential, today);
  // Testing both values also narrows them, so the lines below can use them as defined.
  if (expiresOn === undefined || daysLeft === undefined) return 'No expiry date';
  if (credentialStatus(credential, today) !== 'current') return keepTogether(expiryText(daysLeft));
  return `Expires ${keepTogether(formatDateBeside(expiresOn, today))}`;
}

/**
 * Gives a badge only where there is something to act on; a current credential has none.
 */
function badgeOf(credential: Credential, today: DateKey): BadgeMeta | undefined {
  // The fallback of 0 only satisfies the type for a credential without an expiry; the number is
  // used in the expiring case alone.
  const daysLeft = daysUntilExpiry(credential, today) ?? 0;
  switch (credentialStatus(credential, today)) {
    case 'expired':
      return { label: 'Expired', tone: 'danger' };
    case 'expiring':
      // The tone rises from info to warn once the days left are down to CREDENTIAL_TODAY_DAYS,
      // that number included.
      return {
        label: `${daysLeft}d left`,
        tone: daysLeft <= CREDENTIAL_TODAY_DAYS ? 'warn' : 'info',
      };
    default:
      return undefined;
  }
}

/**
 * The flex of the text lets it take the width that the badge leaves in a row. It is left off when
 * stacked, since in a column it would act on the height.
 */
const styles = StyleSheet.create({
  details: { flexDirection: 'row', gap: space.sm },
  /** Beside large text, the badge would leave no room for it. */
  stacked: { flexDirection: 'column', gap: space.xs },
  text: { flex: 1 },
});
