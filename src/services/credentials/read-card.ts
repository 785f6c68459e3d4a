import {
  parseCredentialText,
  type CredentialSuggestion,
} from '@/domain/credentials/credential-text';
import { toDateKey } from '@/domain/dates/local-dates';
import { clock } from '@/platform/clock';
import { deviceRecognizer, type TextRecognizer } from '../receipts/read-receipt';

/** Reads the stored photo of a card. Only the device itself does: a card goes to no server. */
export async function credentialSuggestionFromPhoto(
  photoUri: string,
  recognizer: TextRecognizer = deviceRecognizer,
): Promise<CredentialSuggestion> {
  const { text } = await recognizer.recognize(photoUri);
  return parseCredentialText(text, toDateKey(clock.now()));
}
