/*
 * Serves both adding and changing a CME activity with one form. CmeActivityEditor takes the id
 * from the path, looks the activity up in the store and gives it, with the receipts, to
 * useClosingRecord; the record and the close function that come back go on to ActivityForm. Saving
 * runs through form.submit, then close, then saveActivity. Deleting runs through a confirmation,
 * then close, then remove. Both writes read the store through useStore.getState() and are paired
 * with a refresh of the notifications.
 */
import { Stack } from 'expo-router';
import { CME_CATEGORY_LABELS, CME_TOPIC_LABELS } from '@/domain/cme/cme-labels';
import { pathTo } from '@/domain/paths';
import { CME_CATEGORIES, CME_TOPICS, type CmeActivity } from '@/domain/records/cme-activity';
import type { Receipt } from '@/domain/records/receipt';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { refreshNotificationsAfter } from '@/services/notifications/delivery';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { confirmDelete } from '@/ui/feedback/dialog';
import { deleteUndoably } from '@/ui/feedback/undo';
import { FormChoiceChips, FormMultiChips } from '@/ui/forms/form-choices';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { type } from '@/ui/theme/text-styles';
import { AttachmentField } from '../photos/attachment-field';
import { askAboutDuplicate, PossibleDuplicate } from '../receipts/possible-duplicate';
import type { CmeFormOutput } from './cme-form';
import { useCmeForm } from './use-cme-form';

/**
 * What the form works on, kept together so that the activity and the receipts come from the same
 * moment.
 */
type Subject = {
  /** None for a new one. */
  readonly activity?: CmeActivity;
  /** As they are until the form closes: the receipt that it makes is no duplicate of itself. */
  readonly receipts: readonly Receipt[];
};

/** Logs a course, or changes a logged one. */
export function CmeActivityEditor() {
  const { id = '' } = usePathParams<{ id: string }>();
  const activity = useStore(({ cmeActivities }) => findById(cmeActivities, id));
  const receipts = useStore((state) => state.receipts);
  // The id 'new' passes without an activity and gives an empty form; any other id that finds
  // nothing gives undefined. After a delete the lookup above finds nothing either, so the code
  // below has to read subject and not activity.
  const { record: subject, close } = useClosingRecord<Subject>(
    activity || id === 'new' ? { activity, receipts } : undefined,
    useLeave(pathTo('cme')),
  );
  // Stays below the hooks, since React needs the same hooks to run in every render.
  if (!subject) return <RecordNotFound kind="cmeActivity" />;
  return <ActivityForm {...subject} close={close} />;
}

/**
 * Hands over the delete and the refresh as functions, so deleteUndoably decides when each of them
 * runs. The store is read only when the delete does run.
 */
function remove(activityId: Id): void {
  deleteUndoably(
    'CME activity',
    () => useStore.getState().deleteCmeActivity(activityId),
    () => refreshNotificationsAfter('cmeSaved'),
  );
}

/**
 * Built once on loading; the chips keep the order of CME_CATEGORIES.
 */
const CATEGORIES = CME_CATEGORIES.map((value) => ({ value, label: CME_CATEGORY_LABELS[value] }));
const TOPICS = CME_TOPICS.map((value) => ({ value, label: CME_TOPIC_LABELS[value] }));

/**
 * Whether an activity is given decides the title, the label of the save button and whether
 * deleting is offered.
 */
function ActivityForm({
  activity,
  receipts,
  close,
}: Subject & { close: (change: () => void) => void }) {
  const form = useCmeForm(activity, receipts);
  const { control, values } = form;

  // The submit yields the changed fields and the full output. The write goes to close as a
  // callback, so it is part of closing and not a step before it.
  const store = () =>
    form.submit((changes, all) => close(() => saveActivity(activity?.id, changes, all)));
  const save = () => {
    // With duplicates, store is handed to the question instead of being called here.
    if (form.duplicates.length === 0) store();
    else {
      askAboutDuplicate(
        'A receipt with the same amount and merchant exists. If it is for this fee, turn off “Add fee to tax expenses”.',
        store,
      );
    }
  };
  // Takes the id as an argument because activity may be undefined in this scope; the delete button
  // is drawn only where there is one.
  const askToDelete = (id: Id) =>
    confirmDelete(
      'Delete CME activity?',
      'Its certificate photo is deleted too. A fee receipt stays in Receipts.',
      () => close(() => remove(id)),
    );

  return (
    <Screen
      footerNote={form.blocker}
      footer={
        <Button
          label={activity ? 'Save' : 'Log CME'}
          disabled={!form.canSave}
          haptic="success"
          onPress={save}
        />
      }
    >
      <Stack.Screen options={{ title: activity ? 'CME activity' : 'Log CME' }} />
      <FormTextField
        control={control}
        name="title"
        label="Course or activity"
        placeholder="Emergency Medicine Board Review"
        autoCapitalize="sentences"
      />
      <FormTextField
        control={control}
        name="provider"
        label="Provider (optional)"
        placeholder="ACEP, AAEM, NEJM Knowledge+…"
        autoCapitalize="words"
      />
      <FormDateField control={control} name="completedOn" label="Completed" />
      <FormTextField
        control={control}
        name="credits"
        label="Credits (hours)"
        placeholder="1.5"
        keyboardType="decimal-pad"
      />
      <FormChoiceChips control={control} name="category" label="Category" options={CATEGORIES} />
      <FormMultiChips
        control={control}
        name="topics"
        label="Mandated topics covered"
        note="Tag state-mandated topics so they count toward each license’s requirement. Each topic gets all credits of the activity, so log a topic that was only part of it separately."
        options={TOPICS}
      />
      <FormMoneyField control={control} name="feeCents" label="Fee (optional)" />
      {form.hasFeeReceipt ? (
        <Text style={type.small}>
          The fee was added to Receipts as a tax-deductible expense. Edit it there.
        </Text>
      ) : null}
      {form.offersFeeReceipt ? (
        <FormSwitch
          control={control}
          name="addFeeReceipt"
          label="Add fee to tax expenses"
          hint="Creates a tax-deductible receipt so it counts on Schedule C."
        />
      ) : null}
      <PossibleDuplicate receipts={form.duplicates} beside={values.completedOn} />
      <AttachmentField
        control={control}
        name="certificate"
        photos={form.photos}
        noun="certificate"
        scanLabel="Scan certificate"
        retakeLabel="Retake certificate"
      />
      <FormTextField
        control={control}
        name="notes"
        label="Notes"
        multiline
        autoCapitalize="sentences"
      />
      {activity ? (
        <Button
          label="Delete activity"
          icon="trash-outline"
          variant="dangerGhost"
          onPress={() => askToDelete(activity.id)}
        />
      ) : null}
    </Screen>
  );
}

/** Lays the changes over the activity as it is stored now. */
function saveActivity(
  id: Id | undefined,
  changes: Partial<CmeFormOutput>,
  all: CmeFormOutput,
): void {
  // Read at the moment of saving, not from the render, so fields that were stored since the form
  // opened and weren't changed in it survive. With a stored title "A" and 1.5 credits, changes of
  // { credits: 2 } save "A" with 2 credits.
  const { cmeActivities, saveCmeActivity } = useStore.getState();
  // A new activity, or one that is no longer stored, has nothing to lay the changes over, so the
  // full output is the base. A key that changes holds as undefined still overwrites the stored
  // value.
  const stored = findById(cmeActivities, id) ?? all;
  // A switch that nobody touched is no change, and still says what to do.
  saveCmeActivity({ ...stored, ...changes, addFeeReceipt: all.addFeeReceipt });
  // Comes after the save, so that the refresh can see the new state of the store.
  refreshNotificationsAfter('cmeSaved');
}
