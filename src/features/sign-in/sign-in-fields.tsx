/*
 * Renders the email and password fields and the button that submits them. Input is checked against
 * the schema first, and values that pass go to the sign-in service. A failure there comes back as
 * an error on the password field, while success needs nothing more here.
 */
import { messageOf } from '@/domain/values/message-of';
import { signInOrStartReviewDemo } from '@/services/demo/start-demo';
import { accountSignInAvailable } from '@/services/session/build-provider';
import { Button } from '@/ui/components/button';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { SIGN_IN_FORM_DEFAULTS, signInFormSchema } from './sign-in-form';

export function SignInForm() {
  const { control, handleSubmit, formState, setError } = useSchemaForm(signInFormSchema, {
    defaultValues: SIGN_IN_FORM_DEFAULTS,
  });
  // The keyboard's submit key on the password field and the button both run this. Awaiting the
  // call keeps isSubmitting true until it settles, which drives the button's loading state.
  const submit = handleSubmit(async ({ email, password }) => {
    try {
      await signInOrStartReviewDemo(email, password);
    } catch (error) {
      // Both callers discard the promise with void, so a rejection that was not caught here would
      // reach nobody and the user would see no reason.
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
