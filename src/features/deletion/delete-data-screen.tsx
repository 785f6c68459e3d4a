/*
 * Lets the user delete one kind of data or the whole account. The hub says which rows to show and
 * whether each is handled in the app or on a web page, and the deletion itself runs outside this
 * screen. Its shared store gives the scope in progress, which disables the controls here, and the
 * last receipt, which is shown until it is dismissed. Rows ask through a dialog, while the account
 * needs a typed word.
 */
import { useEffect } from 'react';
import { Linking, StyleSheet, View } from 'react-native';
import {
  DELETE_ACCOUNT_CONFIRM_DEFAULTS,
  DELETE_ACCOUNT_CONFIRM_WORD,
  deleteAccountConfirmFormSchema,
} from '@/domain/deletion/confirmation';
import type { DeletionHubEntry, DeletionOption } from '@/domain/deletion/deletion-hub';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Callout } from '@/ui/components/callout';
import { Screen } from '@/ui/components/screen';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { confirmDelete, showDialog } from '@/ui/feedback/dialog';
import { showToast } from '@/ui/feedback/toast';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { receiptText, runDeletion, useDeletion } from './run-deletion';
import { DELETION_WEB_PAGE, useDeletionHub } from './use-deletion-hub';

export function DeleteDataScreen() {
  const { account, granular } = useDeletionHub();
  const { last } = useDeletion();
  const dismiss = () => useDeletion.setState({ last: null });
  // Returns dismiss as the cleanup, so leaving the screen clears the receipt and the next visit
  // starts without it. The first render's function will do, since it only writes to the store.
  useEffect(() => dismiss, []);
  return (
    <Screen>
      <Text style={type.body}>
        Delete one kind of data, or your whole account. Each deletion takes effect right away and
        shows a receipt with the time.
      </Text>
      {last ? (
        <Callout tone="success" title="Deleted" body={receiptText(last)} onDismiss={dismiss} />
      ) : null}
      <Section title="Delete one kind of data" footer="Your account and everything else stay.">
        {granular.map((entry) => (
          <DeletionRow key={entry.scope} entry={entry} />
        ))}
      </Section>
      <DeleteAccountSection option={account} />
    </Screen>
  );
}

/**
 * Only the row whose scope is being deleted changes its label, but each row is disabled meanwhile,
 * because one deletion runs at a time.
 */
function DeletionRow({ entry }: { entry: DeletionHubEntry }) {
  const { option, scope, visibility } = entry;
  const { busy } = useDeletion();
  // Any visibility other than 'in_app' leads to the web page, and the row is then toned as an
  // action, because pressing it deletes nothing by itself.
  const isInApp = visibility === 'in_app';
  const ask = () => (isInApp ? askToDelete(entry) : askToOpenPage(option));
  return (
    <SectionRow
      label={busy === scope ? `Deleting ${option.label.toLowerCase()}…` : option.label}
      detail={option.removes}
      tone={isInApp ? 'destructive' : 'action'}
      disabled={busy !== null}
      onPress={ask}
    />
  );
}

/**
 * Both dialogs use this text, so the user reads what goes and, after an empty line, what stays
 * before agreeing to either.
 */
const explain = ({ keeps, removes }: DeletionOption) => `${removes}\n\n${keeps}`;

/**
 * The promise can be dropped because runDeletion shows the receipt or the failure itself.
 */
function askToDelete({ option, scope }: DeletionHubEntry): void {
  confirmDelete(
    `Delete ${option.label.toLowerCase()}?`,
    explain(option),
    () => void runDeletion(scope),
  );
}

/**
 * Opening a link can fail, for instance when nothing on the phone handles it. The catch turns that
 * into a toast; otherwise the press would seem to do nothing.
 */
function askToOpenPage(option: DeletionOption): void {
  const open = () =>
    void Linking.openURL(DELETION_WEB_PAGE).catch(() => showToast('Couldn’t open the page'));
  showDialog(option.label, explain(option), [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Open page', onPress: open },
  ]);
}

/** The typed word is the confirmation: no dialog follows. */
function DeleteAccountSection({ option }: { option: DeletionOption }) {
  // Validation runs on each change, so the button below becomes enabled as soon as the typed word
  // passes the schema, and disabled again when it is altered.
  const { busy } = useDeletion();
  const { control, formState, handleSubmit } = useSchemaForm(deleteAccountConfirmFormSchema, {
    defaultValues: DELETE_ACCOUNT_CONFIRM_DEFAULTS,
    mode: 'onChange',
  });
  // Submitting goes through the form's validation once more, so the account deletion starts only
  // with a word that passes. The field is locked while any deletion runs, not just that of the
  // account.
  return (
    <Section title="Delete everything">
      <View style={styles.account}>
        <View style={styles.part}>
          <Text style={type.label}>What goes</Text>
          <Text style={type.body}>{option.removes}</Text>
        </View>
        <View style={styles.part}>
          <Text style={type.label}>What stays</Text>
          <Text style={type.small}>{option.keeps}</Text>
        </View>
        <Text style={type.small}>
          Exported your data? Open the export first, to be sure that all of it has arrived.
        </Text>
        <FormTextField
          control={control}
          name="confirmation"
          label={`Type ${DELETE_ACCOUNT_CONFIRM_WORD} to confirm`}
          autoCapitalize="characters"
          autoCorrect={false}
          autoComplete="off"
          editable={busy === null}
        />
        <Button
          label={option.label}
          icon="trash-outline"
          variant="danger"
          size="md"
          haptic="destructive"
          disabled={busy !== null || !formState.isValid}
          loading={busy === 'account'}
          onPress={() => void handleSubmit(() => runDeletion('account'))()}
        />
      </View>
    </Section>
  );
}

const styles = StyleSheet.create({
  account: { gap: space.md, padding: space.lg },
  part: { gap: space.xs },
});
