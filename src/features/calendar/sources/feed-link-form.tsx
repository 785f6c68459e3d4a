/*
 * Renders a one-field form for a calendar feed link, checks the link against a schema and hands it
 * to the connecting hook. A submit passes validation, hides the link again and then waits for the
 * connection; a success clears the field and calls onDone, while a failure leaves the typed link
 * in place. The form for replacing a link is the same form with fixed texts, and it closes through
 * one callback on success and on cancel alike.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { IcsFeedFormSchema } from '@/domain/calendar/feeds/feed-link';
import { Text } from '@/platform/text';
import { Button, type ButtonVariant } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useConnectCalendar, type ConnectOutcomes } from './use-connect-calendar';

export const FEED_ADD_HINT =
  'Paste the calendar link from QGenda, Amion, ShiftAdmin or another scheduling app. It stays on this phone, and anyone with the link can see your schedule.';

type Props = {
  /** Absent where the form stands below its name. */
  title?: string;
  hint: string;
  submitLabel: string;
  /** Secondary where another way to connect comes first. */
  submitVariant?: ButtonVariant;
  /** The link has connected. */
  onDone?: () => void;
  /**
   * Its presence decides the layout: with it, a cancel button stands beside a submit button that
   * fills its share of the row; without it, the submit button stands alone and cancelLabel is not
   * used.
   */
  onCancel?: () => void;
  cancelLabel?: string;
  outcomes?: ConnectOutcomes;
};

/** Takes the link of a schedule feed. It is as good as a password, so it is hidden at first. */
export function FeedLinkForm({
  title,
  hint,
  submitLabel,
  submitVariant,
  onDone,
  onCancel,
  cancelLabel = 'Cancel',
  outcomes,
}: Props) {
  // The outcomes go to the hook unchanged, so a caller that passes onFailed replaces the hook's
  // general error dialog with its own handling.
  const { connecting, connectFeed } = useConnectCalendar(outcomes);
  const [isShown, setIsShown] = useState(false);
  const { control, handleSubmit, reset } = useSchemaForm(IcsFeedFormSchema, {
    defaultValues: { url: '' },
  });
  const isBusy = connecting !== null;

  const submit = handleSubmit(async ({ url }) => {
    // The keyboard's done key calls submit as well and doesn't know of the disabled button, so a
    // second submit during a connection has to be dropped here.
    if (isBusy) return;
    // Comes before the wait, so that the link is masked while it connects and stays masked if that
    // fails.
    setIsShown(false);
    // False means that the hook has already dealt with the failure, so nothing more is said here.
    // The field keeps its text, and the user can correct it.
    if (!(await connectFeed(url))) return;
    reset();
    onDone?.();
  });

  const submitButton = (
    <Button
      label={submitLabel}
      variant={submitVariant}
      icon="link-outline"
      size="md"
      width={onCancel ? 'fill' : undefined}
      loading={connecting === 'ics'}
      disabled={isBusy}
      onPress={() => void submit()}
    />
  );
  return (
    <View style={styles.form}>
      <View style={styles.texts}>
        {title ? <Text style={type.body}>{title}</Text> : null}
        <Text style={type.small}>{hint}</Text>
      </View>
      <FormTextField
        control={control}
        name="url"
        label="Feed link"
        placeholder="webcal:// or https://"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        keyboardType={isShown ? 'url' : 'default'}
        returnKeyType="done"
        secureTextEntry={!isShown}
        onSubmitEditing={() => void submit()}
      />
      <View style={styles.show}>
        <Button
          label={isShown ? 'Hide link' : 'Show link'}
          icon={isShown ? 'eye-off-outline' : 'eye-outline'}
          variant="link"
          size="sm"
          accessibilityLabel={isShown ? 'Hide the feed link' : 'Show the feed link'}
          onPress={() => setIsShown(!isShown)}
        />
      </View>
      {onCancel ? (
        <ButtonRow>
          <Button
            label={cancelLabel}
            variant="secondary"
            size="md"
            width="fill"
            disabled={isBusy}
            onPress={onCancel}
          />
          {submitButton}
        </ButtonRow>
      ) : (
        submitButton
      )}
    </View>
  );
}

export function ReplaceFeedForm({ onClose }: { onClose: () => void }) {
  return (
    <FeedLinkForm
      title="Replace the feed link"
      hint="Paste the new calendar link. The current one keeps working until the new one connects."
      submitLabel="Replace link"
      onDone={onClose}
      onCancel={onClose}
    />
  );
}

const styles = themedStyles(() => ({
  form: { gap: space.md },
  texts: { gap: 2 },
  show: { alignItems: 'flex-start' },
}));
