import { z } from 'zod';
import { err, ok, type Result } from '../../values/result';

export const IcsFeedUrlErrorSchema = z.enum(['empty', 'not_https', 'malformed']);
export type IcsFeedUrlError = z.infer<typeof IcsFeedUrlErrorSchema>;

const ERROR_TEXTS: Readonly<Record<IcsFeedUrlError, string>> = {
  empty: 'Paste the calendar link from your scheduling app.',
  not_https: 'Use the secure link that starts with https:// or webcal://.',
  malformed: 'That doesn’t look like a calendar link. Copy it again from your scheduling app.',
};

export function describeIcsFeedUrlError(error: IcsFeedUrlError): string {
  return ERROR_TEXTS[error];
}

const LABEL = '[a-z\\d](?:[a-z\\d-]*[a-z\\d])?';
const LINK = new RegExp(
  `^https://([^/?#@\\s]+@)?((?:${LABEL}\\.)+${LABEL})(?::\\d{1,5})?(?:[/?#]\\S*)?$`,
  'i',
);

/** Gives the one form in which a pasted link is stored and compared. */
export function normalizeIcsFeedUrl(text: string): Result<string, IcsFeedUrlError> {
  const trimmed = text.trim();
  if (trimmed === '') return err('empty');
  const link = trimmed.replace(/^(?:webcals?|https):\/\//i, 'https://');
  if (!link.startsWith('https://')) return err('not_https');
  const [form, login] = LINK.exec(link) ?? [];
  // A link with a name and a password in it would show them to whoever sees the link.
  return form === undefined || login !== undefined ? err('malformed') : ok(link);
}

export function icsFeedHost(link: string): string | undefined {
  return LINK.exec(link)?.[2]?.toLowerCase();
}

/** The field into which the user pastes the link. */
export const IcsFeedFormSchema = z.object({
  url: z.string().superRefine((text, context) => {
    const link = normalizeIcsFeedUrl(text);
    if (!link.ok) context.addIssue({ code: 'custom', message: ERROR_TEXTS[link.error] });
  }),
});
