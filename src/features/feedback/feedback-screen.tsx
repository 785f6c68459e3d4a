/*
 * Lays out the feedback form: a message, a switch for device details, and a send button in the
 * footer. The form hook owns the values, the sending and the error text, so this component only
 * reflects them. A failed send leaves the fields in place, adds a callout and turns the button
 * into a retry.
 */
import { StyleSheet } from 'react-native';
import { FEEDBACK_MESSAGE_MAX_LENGTH, FEEDBACK_POLICY } from '@/domain/feedback';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Callout } from '@/ui/components/callout';
import { Screen } from '@/ui/components/screen';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { type } from '@/ui/theme/text-styles';
import { useFeedbackForm } from './use-feedback-form';

export function FeedbackScreen() {
  // The same device info is shown as the switch's hint and used for the request, so users see the
  // version and model they agree to send. An empty value is filtered out of the hint along with
  // its separator.
  const { form, deviceInfo, submit, sending, sendError } = useFeedbackForm();
  const { appVersion, deviceModel } = deviceInfo;
  return (
    <Screen
      footer={
        <Button
          label={sendError ? 'Try again' : 'Send feedback'}
          icon="send-outline"
          loading={sending}
          onPress={() => void submit()}
        />
      }
    >
      <Text style={type.small}>
        Tell us what worked, what got in the way, and what you expected instead. What you tapped
        helps most.
      </Text>
      <FormTextField
        control={form.control}
        name="message"
        label="Message"
        placeholder="What happened, and what did you expect?"
        multiline
        autoCapitalize="sentences"
        maxLength={FEEDBACK_MESSAGE_MAX_LENGTH}
        editable={!sending}
        style={styles.message}
      />
      <FormSwitch
        control={form.control}
        name="includeDeviceInfo"
        label="Include app version and phone model"
        hint={[appVersion, deviceModel].filter(Boolean).join(' · ')}
      />
      {sendError ? <Callout tone="danger" title="Not sent" body={sendError} /> : null}
      <Text style={type.small}>
        Only this message is sent, with the app version and phone model if you leave them on: no
        shifts, receipts or calendar data. It is kept on our server for up to{' '}
        {FEEDBACK_POLICY.retentionDays} days, and deleted sooner if you delete your account.
      </Text>
    </Screen>
  );
}

/**
 * Gives the field room for several lines before anything is typed.
 */
const styles = StyleSheet.create({ message: { minHeight: 160 } });
