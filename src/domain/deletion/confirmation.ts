import { z } from 'zod';
import { SERVER_DELETION_SCOPES, type DeletionReceipt } from '../server/deletion';

/** What the user can have deleted. "account" is everything, on the server and on the phone. */
export const DATA_DELETION_SCOPES = [
  ...SERVER_DELETION_SCOPES,
  'device_photos',
  'account',
] as const;
export const DataDeletionScopeSchema = z.enum(DATA_DELETION_SCOPES);
export type DataDeletionScope = z.infer<typeof DataDeletionScopeSchema>;

/** Tells the user that something is gone. */
export const DeletionConfirmationSchema = z.object({
  id: z.string().min(1),
  scope: DataDeletionScopeSchema,
  deletedAt: z.string(),
  /** Absent when nobody counted. */
  removed: z.int().min(0).optional(),
  /** Whether the id is that of an entry in the server's log. */
  logged: z.boolean(),
});
export type DeletionConfirmation = Readonly<z.infer<typeof DeletionConfirmationSchema>>;

/** `scope` is what the user asked for, whatever the server calls it. */
export function confirmationOf(
  { deletedAt, id: said, removed }: DeletionReceipt,
  scope: DataDeletionScope,
): DeletionConfirmation {
  // The user reads it within a sentence of the app's, which the server could go on writing.
  const id = said.replace(/[^!-~]+/g, '').slice(0, 64);
  return { id, scope, deletedAt, ...(removed !== undefined && { removed }), logged: true };
}

export const DELETE_ACCOUNT_CONFIRM_WORD = 'DELETE';

/** What the user has to type before everything goes. */
export const deleteAccountConfirmFormSchema = z.object({
  confirmation: z
    .string()
    .trim()
    .refine(
      (text) => text.toUpperCase() === DELETE_ACCOUNT_CONFIRM_WORD,
      `Type ${DELETE_ACCOUNT_CONFIRM_WORD} to confirm.`,
    ),
});
export type DeleteAccountConfirmForm = z.input<typeof deleteAccountConfirmFormSchema>;

export const DELETE_ACCOUNT_CONFIRM_DEFAULTS: DeleteAccountConfirmForm = { confirmation: '' };

export function confirmsAccountDeletion(confirmation: string): boolean {
  return deleteAccountConfirmFormSchema.safeParse({ confirmation }).success;
}
