/*
 * Renders the sign-out row and decides what a press leads to. Without a sample to remove it signs
 * out at once; otherwise a dialog asks, and both of its buttons sign out. Each way runs as the
 * busy action `signOut`.
 */
import { hasSampleToRemove, removeSample } from '@/services/demo/leave-demo';
import { signOut } from '@/services/session/sign-out';
import { SectionRow } from '@/ui/components/section-row';
import { showDialog } from '@/ui/feedback/dialog';
import { useBusyAction } from '@/ui/feedback/use-busy-action';

/** Signs out. Who leaves the store-review demo is asked first whether its sample is to go too. */
export function SignOutRow() {
  const { run } = useBusyAction();
  const leave = () => void run('signOut', signOut);
  const removeAndLeave = async () => {
    // Comes first, so a removal that fails leaves the user signed in.
    await removeSample();
    await signOut();
  };

  const signOutOrLeaveReviewDemo = () => {
    if (!hasSampleToRemove()) return leave();
    // "Keep" has the cancel style but still signs out; it spares only the sample.
    showDialog(
      'Leave the demo',
      "Remove the demo's sample shifts and receipts? Your own entries are kept.",
      [
        { text: 'Keep', style: 'cancel', onPress: leave },
        {
          text: 'Remove',
          style: 'destructive',
          onPress: () => void run('signOut', removeAndLeave),
        },
      ],
    );
  };
  return <SectionRow label="Sign out" tone="action" onPress={signOutOrLeaveReviewDemo} />;
}
