/*
 * Shows the brand and below it the ways in that this build offers: the sign-in form, a way on
 * without an account, or both. Two flags from the session service decide that, each on its own.
 * The form's code is loaded on demand, and the Suspense boundary has no fallback and lies around
 * the brand too, so the content appears together once that code has arrived.
 */
import { lazy, Suspense } from 'react';
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Text } from '@/platform/text';
import { accountSignInAvailable, signInFormEnabled } from '@/services/session/build-provider';
import { continueWithoutAccount } from '@/services/session/session';
import { AUTH_UNAVAILABLE_MESSAGE } from '@/services/session/session-texts';
import { Button } from '@/ui/components/button';
import { RoundIcon } from '@/ui/components/round-icon';
import { Screen } from '@/ui/components/screen';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';

// Few builds have it, and forms are much code for the first screen.
const SignInForm = lazy(async () => {
  // React's lazy wants a module with a default export, and this one exports by name, so the
  // component is wrapped. The import starts when the form is first rendered, so a build whose flag
  // is off does not load it from here.
  const { SignInForm: Form } = await import('@/features/sign-in/sign-in-fields');
  return { default: Form };
});

/** The only screen of someone who is signed out. The session that it stores closes it. */
export function SignIn() {
  const { top, bottom } = useSafeAreaInsets();
  return (
    <Screen centered style={{ paddingTop: top + space.lg, paddingBottom: bottom + space.lg }}>
      <Suspense>
        <View style={styles.brand}>
          <RoundIcon name="medkit-outline" />
          <Text accessibilityRole="header" aria-level={1} style={type.title}>
            Velno
          </Text>
          <Text style={styles.line}>Shifts in. Receipts matched. Reimbursed.</Text>
        </View>
        {signInFormEnabled ? <SignInForm /> : null}
        {accountSignInAvailable ? null : (
          <>
            <Text style={styles.line}>{AUTH_UNAVAILABLE_MESSAGE}</Text>
            <Button label="Continue without an account" onPress={continueWithoutAccount} />
          </>
        )}
      </Suspense>
    </Screen>
  );
}

const styles = themedStyles(() => ({
  brand: { alignItems: 'center', gap: space.xs, marginBottom: space.lg },
  line: { ...type.small, fontSize: 15, lineHeight: 21, textAlign: 'center' },
}));
