import { z } from 'zod';

/** "metered" networks may cost the user money; so may an "unknown" one, such as a VPN. */
export const NetworkKindSchema = z.enum(['offline', 'unmetered', 'metered', 'unknown']);
export type NetworkKind = z.infer<typeof NetworkKindSchema>;
