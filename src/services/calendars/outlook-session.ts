import { z } from 'zod';
import { KEY_RENAMES } from '@/domain/storage/storage-names';
import { secureItems } from '@/platform/secure-items';
import { deleteSecureKey, secureKeyName } from '@/store/sealed-file/stored-names';

const ACCESSIBILITY = 'afterFirstUnlock';
const { outlookSession } = KEY_RENAMES;

/** What lets the app get new access tokens without the user. */
const OutlookSessionSchema = z.object({
  refreshToken: z.string(),
  scopes: z.array(z.string()),
});
export type OutlookSession = z.infer<typeof OutlookSessionSchema>;

function sessionOf(text: string | null): OutlookSession | null {
  try {
    return OutlookSessionSchema.parse(JSON.parse(text ?? ''));
  } catch {
    return null;
  }
}

/** A damaged session counts as none, so that the user is asked to sign in again. */
export async function readOutlookSession(): Promise<OutlookSession | null> {
  return sessionOf(await secureItems.get(await secureKeyName(outlookSession, ACCESSIBILITY)));
}

export async function writeOutlookSession(session: OutlookSession): Promise<void> {
  const name = await secureKeyName(outlookSession, ACCESSIBILITY);
  await secureItems.set(name, JSON.stringify(session), ACCESSIBILITY);
}

export async function deleteOutlookSession(): Promise<void> {
  await deleteSecureKey(outlookSession);
}
