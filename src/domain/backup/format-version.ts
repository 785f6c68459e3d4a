import { z } from 'zod';

/** The number of a format of backups and export files, or of the oldest reader that it needs. */
export const FormatVersionSchema = z.int().min(1);
