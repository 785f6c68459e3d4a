import { z } from 'zod';

/** A text with something in it. A field without one is absent, never blank. */
export const FilledTextSchema = z.string().trim().min(1);
