import { accountantPackageTitle } from '@/domain/reports/accountant-package';
import { shareSheet } from '@/platform/share-sheet';
import { openInFront } from '@/services/in-front';
import { accountSignInAvailable } from '@/services/session/build-provider';
import { createShareLink, type CreatedShareLink } from '@/services/share-links/share-links';
import { sessionTest } from '@/store/still-wanted';
import { showDialog, showLastingDialog } from '@/ui/feedback/dialog';
import { showToast } from '@/ui/feedback/toast';
import { holdEntries } from '@/ui/forms/unsaved-entries';
import { shareDate, shareLinkErrorMessage } from './share-link-texts';

type Choice = Parameters<typeof createShareLink>[0];

/** Resolves once the new link was handed to the share sheet, or the user knows why there is none. */
export async function createAndShare(choice: Choice): Promise<void> {
  const release = holdEntries();
  const isWanted = sessionTest();
  try {
    const created = await createShareLink(choice);
    // Who has signed out meanwhile, or deleted everything, shares nothing any more.
    if (!isWanted()) return;
    if (created.ok) {
      const link = { ...created.value, title: accountantPackageTitle(choice) };
      offerAgain(link, await share(link));
    } else {
      const message = shareLinkErrorMessage(created.error, accountSignInAvailable);
      showDialog("Couldn't create the link", message);
    }
  } finally {
    release();
  }
}

/** A new link with the name of what it opens. */
type NewLink = CreatedShareLink & { title: string };

/** Tells whether the link left the app. A browser may no longer allow it after a long upload. */
async function share({ url, title }: NewLink): Promise<boolean> {
  try {
    const outcome = await openInFront(() => shareSheet.shareText(url, title));
    if (outcome === 'copied') showToast('Link copied');
    return true;
  } catch {
    return false;
  }
}

/** The dialog holds the only copy of the link, so neither it nor the app may go before it closes. */
function offerAgain(link: NewLink, isSent: boolean): void {
  const release = holdEntries();
  const shareAgain = async () => {
    if (!(await share(link))) offerAgain(link, false);
    release();
  };
  const message = isSent
    ? readyMessage(link)
    : `The link hasn't been sent yet. ${readyMessage(link)}`;
  showLastingDialog('Secure link ready', message, [
    { text: isSent ? 'Share again' : 'Share link', onPress: () => void shareAgain() },
    { text: 'Done', style: 'cancel', onPress: release },
  ]);
}

function readyMessage({ title, expiresAt, includesPdf, pdfWasMade }: NewLink): string {
  const missing = pdfWasMade
    ? 'The PDF was too large to include, so the link holds the CSV files.'
    : "The PDF couldn't be made, so the link holds the CSV files.";
  return [
    `Anyone with this link can view the ${title} until ${shareDate(expiresAt)}.`,
    ...(includesPdf ? [] : [missing]),
    "Velno can't show this link again; if it gets lost, revoke it and create a new one.",
  ].join(' ');
}
