import { z } from 'zod';

/** The days that a link may last. */
export const SHARE_TTL_CHOICES = ['7', '30', '90'] as const;
const ShareTtlChoiceSchema = z.enum(SHARE_TTL_CHOICES);

export const shareLinkFormSchema = z.object({ ttlDays: ShareTtlChoiceSchema.transform(Number) });

export const shareLinkFormDefaults: z.input<typeof shareLinkFormSchema> = { ttlDays: '30' };
