import { z } from 'zod';

/** An e-mail address that may be left empty. */
export const EmailOrBlankSchema = z.union(
  [z.literal(''), z.email()],
  'Enter a valid email address.',
);
