/*
 * Asks before revoking a link, then sends the request and reports the outcome. confirmRevoke only
 * opens the dialog; its destructive button starts revoke as a busy action under the link's token.
 * Without a label the question holds just the consequences.
 */
import { accountSignInAvailable } from '@/services/session/build-provider';
import { revokeShareLink } from '@/services/share-links/share-links';
import { showDialog } from '@/ui/feedback/dialog';
import { showToast } from '@/ui/feedback/toast';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { shareLinkErrorMessage } from './share-link-texts';

const CONSEQUENCES =
  'It stops working right away for anyone who has it, and the shared package is deleted. This cannot be undone.';

/** Asks before it revokes a link, and says afterwards how that went. */
export function useRevoke(onRevoked: (token: string) => void) {
  const { busy, run } = useBusyAction();

  const revoke = async (token: string) => {
    const revoked = await revokeShareLink(token);
    // A failure ends here: onRevoked isn't called, so a list keeps the row and the link's own
    // screen stays open.
    if (!revoked.ok) {
      const message = shareLinkErrorMessage(revoked.error, accountSignInAvailable);
      showDialog("Couldn't revoke the link", message);
      return;
    }
    showToast('Link revoked');
    // Comes only after the server has confirmed, as callers drop the row or leave the screen on
    // it.
    onRevoked(token);
  };

  /** `label` tells which of the links it is. */
  const confirmRevoke = (token: string, label?: string) =>
    showDialog(
      'Revoke this link?',
      [label && `${label}.`, CONSEQUENCES].filter(Boolean).join(' '),
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Revoke',
          style: 'destructive',
          onPress: () => void run(token, () => revoke(token)),
        },
      ],
    );
  return { confirmRevoke, revoking: busy !== null };
}
