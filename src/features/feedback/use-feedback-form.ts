/*
 * Runs the feedback form: restores the stored draft, saves it again while the user types, and
 * sends it. The store's draft is the link between visits, so a send that ends after the screen was
 * left can still clear the text in a newly opened one. Sending saves the draft first and empties
 * it only on success, which every mounted form notices through its store subscription.
 */
import { useNavigation, useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import type { UseFormReturn } from 'react-hook-form';
import {
  feedbackFormDefaults,
  FeedbackFormSchema,
  feedbackRequestFromForm,
  type FeedbackForm,
  type FeedbackSendError,
} from '@/domain/feedback';
import { NETWORK_PAGE_MESSAGE } from '@/domain/server/network-failure';
import { accessibility } from '@/platform/accessibility';
import { clock } from '@/platform/clock';
import { readFeedbackDeviceInfo, sendFeedback } from '@/services/feedback';
import { accountSignInAvailable } from '@/services/session/build-provider';
import { reauthenticateMessage } from '@/services/session/session-texts';
import { useStore } from '@/store/store';
import { showToast } from '@/ui/feedback/toast';
import { useSchemaForm } from '@/ui/forms/use-schema-form';

const DRAFT_DELAY_MS = 500;

/**
 * The switch covers every code without a default, so the declared string return makes the type
 * checker object when a code is added.
 */
export function feedbackErrorMessage(code: FeedbackSendError, accountSignIn: boolean): string {
  switch (code) {
    case 'offline':
      return "You're offline. Your message is kept here; send it again once you're connected.";
    case 'network_page':
      return `${NETWORK_PAGE_MESSAGE} Your message is kept here.`;
    case 'rate_limited':
      return "That's a lot of feedback in a short time. Your message is kept here; try again in an hour.";
    case 'sign_in':
      return reauthenticateMessage(accountSignIn, 'send feedback');
    case 'unavailable':
      return "Feedback can't be sent from this version yet. Your message is kept here.";
    case 'invalid':
      return "The server couldn't accept this message. Shorten it and try again.";
    case 'failed':
      return "Couldn't send your feedback. Your message is kept here; try again.";
  }
}

/** The stored draft follows what is typed, so that neither a failure nor leaving loses it. */
function useStoredDraft(form: UseFormReturn<FeedbackForm>): void {
  useEffect(() => {
    let cancelSave = () => {};
    const save = () => saveDraft(form.getValues('message'));
    const stopWatching = form.subscribe({
      name: 'message',
      formState: { values: true },
      // Each change drops the waiting save and starts a new one, so a burst of typing is written
      // once, 500 ms after its last change.
      callback() {
        cancelSave();
        cancelSave = clock.after(DRAFT_DELAY_MS, save);
      },
    });
    // A message that was sent is gone wherever it still shows, also when the screen was left and
    // opened again while it was on its way.
    const stopFollowing = useStore.subscribe(({ feedbackDraft }, before) => {
      // Reacts only when the draft goes from some text to none; ordinary saves pass by.
      if (feedbackDraft !== '' || before.feedbackDraft === '') return;
      // Text that differs from the cleared draft was typed later and is kept.
      if (form.getValues('message') === before.feedbackDraft) form.reset(feedbackFormDefaults());
    });
    return () => {
      stopWatching();
      stopFollowing();
      cancelSave();
      // Leaving within the delay would lose the last keystrokes, so they are written at once.
      // After a successful send the form was already reset, and this doesn't bring the sent text
      // back.
      save();
    };
  }, [form]);
}

function saveDraft(message: string): void {
  const { feedbackDraft, setFeedbackDraft } = useStore.getState();
  // Skips a write that would change nothing, and so doesn't wake the store's subscribers.
  if (feedbackDraft !== message) setFeedbackDraft(message);
}

export function useFeedbackForm() {
  const [deviceInfo] = useState(readFeedbackDeviceInfo);
  const [sendError, setSendError] = useState<string | null>(null);
  const navigation = useNavigation();
  const router = useRouter();
  const form = useSchemaForm(FeedbackFormSchema, {
    defaultValues: feedbackFormDefaults(useStore.getState().feedbackDraft),
  });
  useStoredDraft(form);

  const send = form.handleSubmit(async (values) => {
    setSendError(null);
    const draft = form.getValues('message');
    // Saved without waiting for the delay: the check after sending compares the store with this
    // exact text.
    saveDraft(draft);
    const sent = await sendFeedback(feedbackRequestFromForm(values, deviceInfo));
    if (!sent.ok) {
      const message = feedbackErrorMessage(sent.error, accountSignInAvailable);
      setSendError(message);
      accessibility.announce(message);
      return;
    }
    // What was written since, on a new visit, stays.
    if (useStore.getState().feedbackDraft === draft) saveDraft('');
    showToast('Thanks, your feedback was sent');
    // Goes back only if this screen is still in front; otherwise a late answer would close
    // whichever one the user has moved on to.
    if (navigation.isFocused() && router.canGoBack()) router.back();
  });

  // The button still takes a second tap before it shows that it is busy.
  const isSending = useRef(false);
  // The flag is set before the first await and released in finally, so a send that throws doesn't
  // block the next try.
  const submit = async () => {
    if (isSending.current) return;
    isSending.current = true;
    await send().finally(() => {
      isSending.current = false;
    });
  };

  return { form, deviceInfo, submit, sending: form.formState.isSubmitting, sendError };
}
