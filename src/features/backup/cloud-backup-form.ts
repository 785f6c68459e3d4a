import { z } from 'zod';

/** What is typed on the screen of the cloud backup. */
export const cloudBackupFormSchema = z.object({
  /** The last group of a code that is shown, which tells that it was written down. */
  confirmation: z.string(),
  /** The code of another phone, or the one that another phone has changed to. */
  code: z.string(),
});
export type CloudBackupForm = z.infer<typeof cloudBackupFormSchema>;

export const CLOUD_BACKUP_FORM_DEFAULTS: CloudBackupForm = { confirmation: '', code: '' };
