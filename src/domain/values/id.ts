import { z } from 'zod';

/** A record's identity. Imports, backups and servers bring ids of any form. */
export const IdSchema = z.string().min(1);
export type Id = z.infer<typeof IdSchema>;

/** An id that can't be mistaken for other text. */
export const BrandedIdSchema = IdSchema.brand<'Id'>();
export type BrandedId = z.infer<typeof BrandedIdSchema>;

export function parseId(value: unknown): BrandedId | null {
  return BrandedIdSchema.safeParse(value).data ?? null;
}

export function prefixedId(prefix: string | undefined, id: string): Id {
  return prefix ? `${prefix}_${id}` : id;
}
