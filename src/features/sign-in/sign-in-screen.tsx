import { messageOf } from '@/domain/values/message-of';
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Text } from '@/platform/text';
import { accountSignInAvailable, signInFormEnabled } from '@/services/session/build-provider';
import { continueWithoutAccount, signIn } from '@/services/session/session';
import { AUTH_UNAVAILABLE_MESSAGE } from '@/services/session/session-texts';
import { Button } from '@/ui/components/button';
import { Screen } from '@/ui/components/screen';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { SIGN_IN_FORM_DEFAULTS, signInFormSchema } from './sign-in-form';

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
      setError('password', { message: messageOf(error) });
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
