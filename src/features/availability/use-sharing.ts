/*
 * Turns the sharing switch into checks, a question and requests. Switching on stores what is still
 * being typed, refuses an unfinished profile, asks, checks again and then shares; switching off
 * sends the removal at once. State is read anew after each request, because the switch may have
 * been used in the meantime.
 */
import { clock } from '@/platform/clock';
import { shareProfile } from '@/services/availability/publish-profile';
import { unpublishProfile } from '@/services/availability/withdraw-profile';
import { useStore } from '@/store/store';
import { useLatestCallback } from '@/ui/components/use-latest-callback';
import { showDialog } from '@/ui/feedback/dialog';
import { showToast } from '@/ui/feedback/toast';
import { saveTypedEntries } from '@/ui/forms/typed-entries';
import { isShared, type ProfileFormState } from './use-profile-form';

/** What the switch does that shows the profile to recruiters. */
export function useSharing({ issues, pending, confirmAll, track }: ProfileFormState) {
  const refuseUnlessReady = (): boolean => {
    // Unconfirmed suggestions come before mistakes in the fields, and of those just the first is
    // shown.
    const problem =
      pending.length > 0
        ? 'Some answers came from your calendar, licenses and past assignments. Confirm or change each one marked Check, then share.'
        : issues[0]?.message;
    if (problem) showDialog('Check your profile', problem);
    return problem === undefined;
  };

  const share = async () => {
    saveTypedEntries();
    confirmAll();
    // The order matters: typed entries and confirmed answers are in the store before the request
    // starts. A failure sets the sync state to idle, since the dialog below already reports it.
    const shared = await track(shareProfile, 'idle');
    if (!shared.ok) {
      const advice = shared.remedy ?? 'Check your connection and try again.';
      showDialog('Couldn’t share yet', `Your profile stays hidden. ${advice}`);
    } else if (isShared()) showToast('Shared anonymously');
  };

  // Another phone may have brought in answers while the question was open.
  const shareIfStillReady = useLatestCallback(() => {
    if (refuseUnlessReady()) void share();
  });

  // Runs after a delay, so it needs the issues and pending answers of the latest draw rather than
  // those from when the switch was tapped.
  const askToShare = useLatestCallback(() => {
    if (!refuseUnlessReady()) return;
    showDialog(
      'Share anonymously?',
      'Recruiters will see only the summary under “What recruiters see”. Your name and contact details stay private until you tap Interested on an offer.',
      [
        { text: 'Not now', style: 'cancel' },
        { text: 'Share', onPress: shareIfStillReady },
      ],
    );
  });

  const hide = async () => {
    const hidden = await unpublishProfile();
    // Switched on again while the request ran: a message about hiding would contradict the switch.
    if (isShared()) return;
    if (!hidden.ok && hidden.remedy) {
      showDialog('Recruiters may still see you', `${hidden.remedy} Velno also goes on trying.`);
      return;
    }
    // Even a successful result gets the second text while a removal is still marked as pending.
    const { deletePending } = useStore.getState().availabilityProfile;
    showToast(
      hidden.ok && !deletePending
        ? 'Hidden from recruiters'
        : 'Hidden. We’ll finish removing it from our server once you’re online.',
    );
  };

  return (isOn: boolean) => {
    if (!isOn) {
      void hide();
      return;
    }
    // A state that is still being typed is part of the answers only after the next draw.
    saveTypedEntries();
    clock.after(0, askToShare);
  };
}
