import { z } from 'zod';

/** An e-mail address that may be left empty. */
export const emailOrBlank = z.literal('').or(z.email('Enter a valid email address.'));
