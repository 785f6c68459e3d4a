/*
 * Adds, edits and deletes one credential, with the id in the path deciding which record is meant.
 * The outer screen looks the record up and owns leaving and deletion, while the editor inside it
 * holds the form. A photographed card can fill fields, and its progress is told by a note under
 * the photo. Saving merges the form into the store first, then refreshes the notifications, then
 * leaves.
 */
import { Stack, useRouter } from 'expo-router';
import { useState } from 'react';
import { ActivityIndicator, View } from 'react-native';
import { cmeProgressText } from '@/domain/cme/cme-progress';
import { CREDENTIAL_TYPE_LABELS } from '@/domain/credentials/credential-title';
import { pathTo } from '@/domain/paths';
import {
  CREDENTIAL_TYPES,
  isStateScoped,
  LICENSE_TYPES,
  type Credential,
} from '@/domain/records/credential';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { refreshNotificationsAfter } from '@/services/notifications/delivery';
import { createId } from '@/store/edits/records';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ListRow } from '@/ui/components/list-row';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { confirmDelete } from '@/ui/feedback/dialog';
import { deleteUndoably } from '@/ui/feedback/undo';
import { FieldError } from '@/ui/forms/field-error';
import { FormReviewProvider } from '@/ui/forms/field-review';
import { FormChoiceChips } from '@/ui/forms/form-choices';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLicenseCmeProgress } from '../cme/use-cme';
import { AttachmentField } from '../photos/attachment-field';
import { useCredentialForm } from './use-credential-form';

const TYPES = CREDENTIAL_TYPES.map((value) => ({ value, label: CREDENTIAL_TYPE_LABELS[value] }));
const LICENSES = LICENSE_TYPES.map((value) => ({ value, label: value }));

/**
 * Keyed by the state of the scan. The undefined text of idle is what makes ScanNote draw nothing
 * before a photo is read.
 */
const SCAN_NOTES = {
  idle: undefined,
  reading: 'Reading the card on this device…',
  read: 'Filled from the photo. Check each highlighted field.',
  nothing: 'Couldn’t read details from the photo. Enter them below.',
} as const;

/** Adds a credential, or changes one. */
export function CredentialScreen() {
  // A path without an id gives an empty string. That isn't 'new', so it can't open the form for
  // adding by accident.
  const { id = '' } = usePathParams<{ id: string }>();
  const leave = useLeave(pathTo('credentials'));
  const stored = useStore(({ credentials }) => findById(credentials, id));
  // From here on the screen draws the record that this hook hands back, not the stored one
  // directly, and deletion goes through its close function.
  const { record: credential, close } = useClosingRecord(stored, leave);
  // Only 'new' may go on without a record; the editor takes a missing credential to mean an
  // addition. The return stands below the hooks because React needs them to run in the same order
  // on every render.
  if (!credential && id !== 'new') return <RecordNotFound kind="credential" />;

  // Defined here but run only through close. The refresh of notifications is handed over together
  // with the deletion, since a deleted credential must not go on reminding.
  const remove = () =>
    deleteUndoably(
      'Credential',
      () => useStore.getState().deleteCredential(id),
      () => refreshNotificationsAfter('credentialSaved'),
    );
  // Nothing is removed until the user confirms: the dialog gets a callback, and only that callback
  // starts the closing and the deletion.
  const askToRemove = () =>
    confirmDelete('Delete credential?', 'Its reminders and attached photo are deleted too.', () =>
      close(remove),
    );
  // For a new credential onDelete is undefined, and so the editor shows no delete button.
  return (
    <CredentialEditor
      credential={credential}
      onSaved={() => leave()}
      onDelete={credential && askToRemove}
    />
  );
}

type EditorProps = {
  credential: Credential | undefined;
  onSaved: () => void;
  onDelete?: () => void;
};

/**
 * Holds the form for both cases. Whether a credential was passed decides the id, the titles and
 * the label of the button.
 */
function CredentialEditor({ credential, onSaved, onDelete }: EditorProps) {
  const router = useRouter();
  // Undefined for a new credential and for one without CME progress; the row that leads to the CME
  // screen is then left out.
  const cme = useLicenseCmeProgress(credential?.id);
  // The initializer runs once, so the id stays the same over all renders. A second press of the
  // button before the screen closes carries the same id instead of making another.
  const [newId] = useState(() => createId('cred'));
  const form = useCredentialForm(credential);
  const { control, values } = form;

  const save = () =>
    form.submit((changes, all) => {
      const id = credential?.id ?? newId;
      // Read at the moment of saving, not at render, so that the merge starts from the record as
      // it stands now.
      const { credentials, saveCredential } = useStore.getState();
      // Later spreads win: the whole form is the base, the stored record covers it, the user's
      // changes cover that, and the id comes last. If the stored number became B2 while the form
      // still says A1, and the user changed only the notes, B2 stays and the new notes are saved.
      // For a new credential the lookup finds nothing, and spreading undefined adds nothing, so
      // the form's values stand. A key in the changes that holds undefined still overwrites the
      // stored value.
      saveCredential({ ...all, ...findById(credentials, id), ...changes, id });
      // Comes after the write, so the store already holds the new dates when the refresh starts.
      refreshNotificationsAfter('credentialSaved');
      onSaved();
    });

  // The chosen type decides which of the state, license and agency fields are drawn. A hidden
  // field may keep its value in the form; the form's schema drops what the type doesn't have. The
  // state shows its error only once something is typed, so an untouched field isn't marked at
  // once. Fields stand inside the review provider, while the CME row and the delete button, which
  // are no part of the form, stand outside it.
  return (
    <Screen
      footerNote={form.blocker}
      footer={
        <Button
          label={credential ? 'Save' : 'Add credential'}
          disabled={!form.canSave}
          haptic="success"
          onPress={save}
        />
      }
    >
      <Stack.Screen options={{ title: credential ? 'Credential' : 'New credential' }} />
      <FormReviewProvider review={form.review}>
        <View style={styles.card}>
          <AttachmentField
            control={control}
            name="attachment"
            photos={form.photos}
            noun="photo"
            scanLabel="Scan card"
            retakeLabel="Retake"
            reading={form.scan === 'reading'}
            onChange={form.readCard}
          />
          <ScanNote scan={form.scan} />
        </View>
        <FormChoiceChips control={control} name="type" label="Type" options={TYPES} />
        <FormTextField
          control={control}
          name="name"
          label="Name (optional)"
          placeholder={CREDENTIAL_TYPE_LABELS[values.type]}
          autoCapitalize="sentences"
        />
        <FormTextField
          control={control}
          name="number"
          label="Number"
          autoCapitalize="characters"
          autoCorrect={false}
        />
        {isStateScoped(values.type) ? (
          <FormTextField
            control={control}
            name="state"
            label="State"
            placeholder="TX"
            autoCapitalize="characters"
            autoCorrect={false}
            error={values.state.trim() ? form.errorOf('state') : undefined}
          />
        ) : null}
        {values.type === 'state_license' ? (
          <FormChoiceChips
            control={control}
            name="licenseType"
            label="License"
            options={LICENSES}
          />
        ) : null}
        {values.type === 'malpractice_coi' ? (
          <FormTextField
            control={control}
            name="agency"
            label="Agency"
            placeholder="Northstar Staffing, Atlas Locums…"
            autoCapitalize="words"
          />
        ) : null}
        <FormTextField
          control={control}
          name="issuer"
          label="Issuer (optional)"
          placeholder="Texas Medical Board, AHA…"
          autoCapitalize="words"
        />
        <FormDateField control={control} name="issuedOn" label="Issued (optional)" clearable />
        <View style={styles.expiry}>
          <FormDateField control={control} name="expiresOn" label="Expires" clearable />
          <FieldError error={form.errorOf('expiresOn')} />
        </View>
        <FormTextField control={control} name="notes" label="Notes" multiline />
      </FormReviewProvider>
      {cme ? (
        <ListRow
          icon="school-outline"
          title="CME for this license"
          subtitle={cmeProgressText(cme)}
          onPress={() => router.push(pathTo('cme'))}
        />
      ) : null}
      {onDelete ? (
        <Button
          label="Delete credential"
          icon="trash-outline"
          variant="dangerGhost"
          onPress={onDelete}
        />
      ) : null}
    </Screen>
  );
}

/**
 * Tells how the reading of the card went, with a spinner only while it is under way.
 */
function ScanNote({ scan }: { scan: keyof typeof SCAN_NOTES }) {
  const note = SCAN_NOTES[scan];
  if (!note) return null;
  // The polite live region lets Android's screen reader announce a changed note without cutting
  // off what it is saying.
  return (
    <View style={styles.note} accessibilityLiveRegion="polite">
      {scan === 'reading' ? <ActivityIndicator size="small" color={colors.primary} /> : null}
      <Text style={styles.noteText}>{note}</Text>
    </View>
  );
}

/**
 * In a row, React Native text doesn't shrink by itself: without flexShrink a long note would run
 * past the edge beside the spinner.
 */
const styles = themedStyles(() => ({
  card: { gap: space.md },
  note: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  noteText: { ...type.small, flexShrink: 1 },
  expiry: { gap: space.sm },
}));
