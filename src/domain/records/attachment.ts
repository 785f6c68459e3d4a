import { z } from 'zod';
import { storedObject } from '../values/stored-object';

/** A photo or document kept with a record, as a sealed file. */
export const AttachmentSchema = storedObject({
  uri: z.string().min(1),
  /** The photo as it was taken, when `uri` holds an edited one. */
  originalUri: z.string().min(1).optional(),
  mimeType: z.enum(['image/jpeg', 'application/pdf']),
});
export type Attachment = z.infer<typeof AttachmentSchema>;
