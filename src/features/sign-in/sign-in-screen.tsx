import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Text } from '@/platform/text';
import {
  accountSignInAvailable,
  AUTH_UNAVAILABLE_MESSAGE,
  continueWithoutAccount,
  signIn,
  signInFormEnabled,
} from '@/services/session';
import { Button, Screen } from '@/ui/components';
import { FormTextField, SIGN_IN_FORM_DEFAULTS, signInFormSchema, useSchemaForm } from '@/ui/forms';
import { space, themedStyles, type } from '@/ui/theme';

/** The only screen of someone who is signed out. The session that it stores closes it. */
export function SignIn() {
  const { top, bottom } = useSafeAreaInsets();
  return (
    <Screen centered style={{ paddingTop: top + space.lg, paddingBottom: bottom + space.lg }}>
      <View style={styles.brand}>
        <Text accessibilityRole="header" style={type.title}>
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
    </Screen>
  );
}

function SignInForm() {
  const { control, handleSubmit, formState, setError } = useSchemaForm(signInFormSchema, {
    defaultValues: SIGN_IN_FORM_DEFAULTS,
  });
  const submit = handleSubmit(async ({ email, password }) => {
    try {
      await signIn(email, password);
    } catch (error) {
      setError('password', { message: error instanceof Error ? error.message : String(error) });
    }
  });

  return (
    <>
      <FormTextField
        control={control}
        name="email"
        label="Email"
        autoCapitalize="none"
        autoComplete="email"
        inputMode="email"
      />
      <FormTextField
        control={control}
        name="password"
        label="Password"
        autoComplete="current-password"
        secureTextEntry
        onSubmitEditing={() => void submit()}
      />
      <Button
        label="Sign in"
        variant={accountSignInAvailable ? 'primary' : 'secondary'}
        loading={formState.isSubmitting}
        onPress={() => void submit()}
      />
    </>
  );
}

const styles = themedStyles(() => ({
  brand: { gap: space.xs, marginBottom: space.lg },
  line: { ...type.small, fontSize: 15, lineHeight: 21 },
}));
