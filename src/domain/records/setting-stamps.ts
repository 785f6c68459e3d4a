import { z } from 'zod';
import { TimestampSchema } from '../values/timestamp';

/** When each setting was last edited, on whichever phone that was. */
export const SettingStampsSchema = z.record(z.string(), TimestampSchema);
export type SettingStamps = z.infer<typeof SettingStampsSchema>;
