/*
 * Draws a pressable card with the user's name, specialty and email, which opens the profile. The
 * name comes from the billing identity in the store, the email from the session and the specialty
 * from its own hook. Name and email go through `accountHeaderOf`, which puts a label in place of a
 * missing one, so those two lines are never blank.
 */
import { router } from 'expo-router';
import { Pressable, View } from 'react-native';
import { SPECIALTY_LABELS } from '@/domain/availability/profile-texts';
import { pathTo } from '@/domain/paths';
import { Text } from '@/platform/text';
import { useSession } from '@/services/session/session';
import { useStore } from '@/store/store';
import { Icon } from '@/ui/components/icon';
import { useTap } from '@/ui/navigation/use-tap';
import { colors } from '@/ui/theme/colors';
import { pressed as whilePressed, surface } from '@/ui/theme/surfaces';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useOwnSpecialty } from '../availability/specialty';

type Sources = {
  readonly identity: { readonly name: string } | null;
  /** That of the current sign-in. */
  readonly email?: string;
};

const NO_NAME_LABEL = 'Add your name';
const NO_ACCOUNT_LABEL = 'No account yet';

/**
 * Uses `||` and not `??`, since a text of spaces is trimmed to an empty one and must count as
 * missing too. A name of two spaces gives `nameMissing` true and the label "Add your name".
 */
function accountHeaderOf({ identity, email }: Sources) {
  const name = identity?.name.trim();
  return {
    name: name || NO_NAME_LABEL,
    nameMissing: !name,
    email: email?.trim() || NO_ACCOUNT_LABEL,
  };
}

/** Says whose app this is, and leads to their profile. */
export function AccountHeader() {
  const identity = useStore((state) => state.billingIdentity);
  const session = useSession();
  const specialty = useOwnSpecialty();
  // Stays empty without a specialty. The line is then left out, and `filter(Boolean)` drops it
  // from the spoken label, so that no stray comma is read out.
  const specialtyLabel = specialty && SPECIALTY_LABELS[specialty];
  const { name, nameMissing, email } = accountHeaderOf({ identity, email: session?.email });
  const press = useTap(() => router.navigate(pathTo('profile')));
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={[name, specialtyLabel, email].filter(Boolean).join(', ')}
      accessibilityHint="Opens your profile"
      onPress={press}
      style={({ pressed }) => [styles.card, pressed && whilePressed.surface]}
    >
      <View style={styles.texts}>
        <Text style={[type.h2, nameMissing && styles.missing]}>{name}</Text>
        {specialtyLabel ? <Text style={type.small}>{specialtyLabel}</Text> : null}
        <Text style={type.small}>{email}</Text>
      </View>
      <Icon name="chevron-forward" size={18} color={colors.textTertiary} />
    </Pressable>
  );
}

const styles = themedStyles(() => ({
  card: {
    ...surface,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    padding: space.lg,
  },
  texts: { flex: 1, gap: 2 },
  missing: { color: colors.primary },
}));
