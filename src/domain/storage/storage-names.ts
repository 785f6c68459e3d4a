import { z } from 'zod';

/**
 * The two names of a stored thing that was renamed with the product. New data goes under the
 * current one; the legacy one only finds what was written before.
 */
export const KeyRenameSchema = z.object({ legacy: z.string().min(1), current: z.string().min(1) });
export type KeyRename = Readonly<z.infer<typeof KeyRenameSchema>>;

export const KEY_RENAMES = {
  store: { legacy: 'pellorn-state', current: 'velno-state' },
  storeKey: { legacy: 'pellorn.store.key.v1', current: 'velno.store.key.v1' },
  backupSecret: { legacy: 'pellorn.backup.secret.v1', current: 'velno.backup.secret.v1' },
  outlookSession: { legacy: 'pellorn.outlook.session.v1', current: 'velno.outlook.session.v1' },
} as const satisfies Record<string, KeyRename>;

export const BACKGROUND_SYNC_TASK: KeyRename = {
  legacy: 'pellorn-background-sync',
  current: 'velno-background-sync',
};

// Backups are sealed with these texts. A change of any makes every existing backup unopenable, so
// they keep the product's former name.
export const BACKUP_KEY_CONTEXT = 'pellorn-backup-key-v1';
export const BACKUP_VAULT_CONTEXT = 'pellorn-backup-vault-v1';
export const BACKUP_ASSOCIATED_DATA = 'pellorn-backup-v1';
