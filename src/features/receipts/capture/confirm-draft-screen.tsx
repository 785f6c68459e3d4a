/*
 * Lets the user check a draft in the receipt form and then save or discard it. The outer screen
 * follows the draft in the store but holds on to the last one seen, so the form survives the
 * moment its draft is consumed. The inner one builds the form from the draft, refills it when a
 * late reading arrives, and leaves after discarding. Above the form stands a note that depends on
 * how the draft came in and whether its photo is still to be read.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useStore as useZustand } from 'zustand';
import { pathTo } from '@/domain/paths';
import { summarizeEmailIntake } from '@/domain/receipts/email/email-intake-summary';
import { userFields } from '@/domain/receipts/reading/field-review';
import type { StoredDraft } from '@/domain/records/draft';
import { keepTogether } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { photoAt } from '@/services/photos/store-photo';
import { photosBeingTaken } from '@/services/receipts/photos-being-taken';
import { useStore } from '@/store/store';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { Callout } from '@/ui/components/callout';
import { Card } from '@/ui/components/card';
import { Screen } from '@/ui/components/screen';
import { runUndoable } from '@/ui/feedback/undo';
import { NEEDS_RECEIPT_META, UNVERIFIED_SENDER_META } from '@/ui/format/badges';
import { shortDate } from '@/ui/format/dates';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { useSecondaryLines } from '@/ui/theme/use-text-scale';
import { ReceiptForm } from '../form/receipt-form-fields';
import { useReceiptForm } from '../form/use-receipt-form';
import { useSaveReceipt } from '../form/use-save-receipt';

/** Where the user checks what was read of a receipt, and makes it one. */
export function ConfirmDraftScreen() {
  const { draftId } = usePathParams<{ draftId?: string }>();
  const stored = useStore(({ drafts }) => findById(drafts, draftId));
  // The form needs its draft until the screen has closed.
  const [draft, setDraft] = useState(stored);
  // Setting state while rendering makes React render again at once, and then both are equal, so it
  // doesn't loop. When the draft leaves the store, stored is undefined and the last draft stays.
  if (stored && stored !== draft) setDraft(stored);
  if (!draft) return <NoDraft />;
  // The key gives another draft a form of its own. The same draft with newly read fields keeps its
  // form, and with it what the user has typed.
  return <ConfirmDraft key={draft.id} draft={draft} isStored={stored !== undefined} />;
}

/**
 * Shown for an id that matches no draft, and for a draft that went away while its form was still
 * unfinished.
 */
function NoDraft() {
  const leave = useLeave(pathTo('drafts'));
  return (
    <Screen>
      <Text style={type.body}>This draft was already saved or dismissed.</Text>
      <Button label="Back" variant="secondary" onPress={() => leave()} />
    </Screen>
  );
}

function ConfirmDraft({ draft, isStored }: { draft: StoredDraft; isStored: boolean }) {
  const leave = useLeave(pathTo());
  const today = useToday();
  const [showsOriginal, setShowsOriginal] = useState(false);
  // The form starts from the fields as they are now. Later changes of the draft don't reach it
  // through this call but through the effect below.
  const form = useReceiptForm(draft.fields, {
    merchantRules: 'suggest',
    // What comes back may be a private subscription, so the user is asked.
    deduct: draft.autoAdded && 'confirm',
    rawText: draft.rawText,
    photo: photoAt(draft.imageUri, undefined),
  });
  const save = useSaveReceipt(form, {
    source: draft.source,
    draftId: draft.id,
    rawText: draft.rawText,
  });

  // The photo may be read while the form is open. What the user has entered by then stays.
  const shown = useRef(draft.fields);
  // The form is a dependency too, so this may run when only the form has changed. Comparing the
  // fields by reference lets just a new set of them through.
  useEffect(() => {
    if (shown.current === draft.fields) return;
    // Noted even when the form was edited and isn't refilled, so the same fields can't come in
    // later and overwrite something.
    shown.current = draft.fields;
    if (!form.edited) form.refill(draft.fields);
  }, [draft, form]);

  // Gone from the store with the form not done means that something else removed the draft, so
  // there is nothing left to save. After the form's own ending the draft is gone too, but then the
  // form stays until the screen closes.
  if (!isStored && !form.isDone) return <NoDraft />;

  const discard = () => {
    // Finishing comes before the draft is consumed, since a missing draft with an unfinished form
    // would show the note that it is gone. If finish gives false, nothing is discarded and the
    // screen stays.
    if (!form.finish()) return;
    const { consumeDraft, restoreDraft } = useStore.getState();
    runUndoable({
      message: 'Draft discarded',
      apply: () => consumeDraft(draft.id),
      // Puts back the whole draft as it was at the tap. It needs only the store and this object,
      // so it still works after the screen has closed.
      onUndo: () => restoreDraft(draft),
    });
    leave();
  };
  // "Enter manually instead" drops all that was read and keeps only today's date as a field. The
  // original text can still be shown below, as it comes from the draft and not from the form.
  return (
    <Screen
      footer={
        <Button
          label="Save receipt"
          icon="checkmark"
          disabled={!form.canSave}
          haptic={null}
          onPress={save}
        />
      }
      footerNote={form.saveBlocker}
    >
      <WhereFrom draft={draft} />
      <ReceiptForm form={form} />
      <View style={styles.actions}>
        <Button
          label="Enter manually instead"
          variant="secondary"
          size="sm"
          onPress={() => form.reset(userFields({ date: today }))}
        />
        <Button
          label={showsOriginal ? 'Hide original' : 'Show original'}
          variant="ghost"
          size="sm"
          onPress={() => setShowsOriginal(!showsOriginal)}
        />
      </View>
      {showsOriginal ? (
        <Card title="Original text" mode="content">
          <Text selectable style={type.body}>
            {draft.rawText || '(empty)'}
          </Text>
        </Card>
      ) : null}
      <View style={styles.actions}>
        <Button label="Discard draft" variant="danger" size="sm" onPress={discard} />
      </View>
    </Screen>
  );
}

/** What the user has to know of the way on which the draft came. */
function WhereFrom({ draft }: { draft: StoredDraft }) {
  // Selects a yes or no for this draft alone, so other photos starting or ending don't render it
  // again.
  const isBeingRead = useZustand(photosBeingTaken, (ids) => ids.has(draft.id));
  // The order of these checks matters. A reading under way comes before one that waits, and both
  // come before the source, so a draft from an email with an unread photo shows the note on the
  // photo first.
  if (isBeingRead) {
    return (
      <Callout
        icon="scan-outline"
        title="This photo is being read, and the details fill in on their own."
      />
    );
  }
  if (draft.pendingOcr) {
    return (
      <Callout
        icon="cloud-offline-outline"
        title="This photo is read automatically once you’re back online, and the details fill in on their own. Come back to it from Drafts, or enter them yourself now."
      />
    );
  }
  if (draft.source === 'email') return <FromEmail draft={draft} />;
  // What remains is either a draft with nothing special to say or one that was added for a
  // repeating cost.
  if (!draft.autoAdded) return null;
  // The badge asking for a receipt goes as soon as a photo is attached, while the advice to check
  // amount and date stays.
  return (
    <>
      {draft.imageUri ? null : <Badge {...NEEDS_RECEIPT_META} />}
      <Text style={type.small}>
        Added because this cost usually repeats around{' '}
        {keepTogether(shortDate(draft.autoAdded.dueDate))}. Attach the receipt, then check the
        amount and date before saving.
      </Text>
    </>
  );
}

function FromEmail({ draft }: { draft: StoredDraft }) {
  const lines = useSecondaryLines(1);
  // Without intake data all three lines are null and the loop below shows none of them.
  const { read, skipped, receipts } = draft.emailIntake
    ? summarizeEmailIntake(draft.emailIntake)
    : { read: null, skipped: null, receipts: null };
  // The warning needs verified to be exactly false. A draft that carries no such value shows none,
  // so undefined doesn't count as a failed check.
  return (
    <Card mode="content">
      <Text style={type.small} numberOfLines={lines}>
        From {draft.sender ?? 'unknown sender'}
      </Text>
      {draft.subject ? (
        <Text style={type.body} numberOfLines={lines}>
          {draft.subject}
        </Text>
      ) : null}
      {[read, skipped, receipts].map((line) =>
        line ? (
          <Text key={line} style={type.small}>
            {line}
          </Text>
        ) : null,
      )}
      {draft.verified === false ? (
        <>
          <Badge {...UNVERIFIED_SENDER_META} />
          <Text style={type.small}>
            We could not confirm who sent this email. Check every field against the original before
            saving.
          </Text>
        </>
      ) : null}
    </Card>
  );
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm },
});
