/*
 * Turns the credentials in the store into a zip with a printed page, a CSV table and the card
 * files. All three come from one list of entries, so the paths in the table are those the cards
 * are stored under.
 */
import {
  credentialPacketEntries,
  credentialPacketTitle,
  credentialPacketToCsv,
  credentialPacketToHtml,
} from '@/domain/credentials/credential-packet';
import { toDateKey } from '@/domain/dates/local-dates';
import { clock } from '@/platform/clock';
import { useStore } from '@/store/store';
import { shareZip } from './share-zip';

/**
 * Shares all credentials with their cards. Resolves once the share sheet has closed, with how many
 * cards were left out.
 */
export async function exportCredentialPacket(): Promise<number> {
  // Read once, so that the title, page and table agree even if midnight passes.
  const today = toDateKey(clock.now());
  const { credentials, billingIdentity } = useStore.getState();
  const entries = credentialPacketEntries(credentials);
  const title = credentialPacketTitle(today);
  return shareZip(title, async (zip) => {
    await zip.addPage(title, credentialPacketToHtml(entries, today, billingIdentity));
    await zip.addCsv('credentials.csv', credentialPacketToCsv(entries, today));
    for (const { credential, attachmentPath } of entries) {
      // A credential without a card stays in the page and the table.
      if (!attachmentPath || !credential.attachment) continue;
      await zip.addPhoto(attachmentPath, credential.attachment.uri, 'readAttachment');
    }
  });
}
