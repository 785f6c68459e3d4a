import { z } from 'zod';
import { TimestampSchema } from '../values/timestamp';

/** When the user last set each part of a setting, by name. */
export const setAtField = { setAt: z.record(z.string(), TimestampSchema).optional() };

/** When each setting was last edited, on whichever phone that was. */
export const SettingStampsSchema = z.record(z.string(), TimestampSchema);
export type SettingStamps = z.infer<typeof SettingStampsSchema>;
