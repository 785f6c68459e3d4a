/*
 * Carries a value from a legacy name to the current one so that a failure at any step leaves it
 * readable under at least one of them. `runKeyMigration` reads both names, lets `planKeyMigration`
 * decide, and hands a needed copy to `copyAndVerify`. Store calls go through `attempt`, which
 * turns a rejection into a text for the result.
 */
import type { KeyRename } from '@/domain/storage/storage-names';
import { messageOf } from '@/domain/values/message-of';

/** Texts under names, wherever they lie. `read` gives null when nothing is stored. */
export interface ValueStore {
  read(name: string): Promise<string | null>;
  write(name: string, value: string): Promise<void>;
  remove(name: string): Promise<void>;
}

export type KeyMigrationPlan =
  | { readonly kind: 'use-current'; readonly deleteLegacy: boolean }
  | { readonly kind: 'fresh' }
  | { readonly kind: 'copy'; readonly value: string };

/**
 * `name` is where the caller finds the value, or should store a first one. "unavailable" has no
 * name, because it isn't known where the value lies.
 */
export type KeyMigrationResult =
  | { readonly status: 'fresh'; readonly name: string }
  | { readonly status: 'current' | 'migrated'; readonly name: string; readonly error?: string }
  | { readonly status: 'kept-legacy'; readonly name: string; readonly error: string }
  | { readonly status: 'unavailable'; readonly error: string };

export function planKeyMigration(current: string | null, legacy: string | null): KeyMigrationPlan {
  // Any text counts as a value, even an empty one. With "a" under both names the legacy one may
  // go; with "b" and "a" both stay, as the legacy value exists nowhere else.
  if (current !== null) return { kind: 'use-current', deleteLegacy: current === legacy };
  return legacy === null ? { kind: 'fresh' } : { kind: 'copy', value: legacy };
}

export function isCopyVerified(expected: string, readBack: string | null): boolean {
  return readBack === expected;
}

/** What went wrong, or the value. */
async function attempt<T>(
  what: string,
  run: () => Promise<T>,
): Promise<{ readonly value: T } | { readonly error: string }> {
  try {
    // The value is wrapped so that a null that was read stays distinct from a failure. Without
    // `await`, a rejection would escape this catch.
    return { value: await run() };
  } catch (error) {
    return { error: `${what} failed: ${messageOf(error)}` };
  }
}

/**
 * Copies the value to the current name. The legacy one goes only when the copy reads back whole.
 */
async function copyAndVerify(
  store: ValueStore,
  { legacy, current }: KeyRename,
  value: string,
): Promise<KeyMigrationResult> {
  const keepLegacy = (error: string) => ({ status: 'kept-legacy', name: legacy, error }) as const;

  // The value is read a second time before anything is written: if the two reads differ, neither
  // can be relied on as the one to copy.
  const confirmed = await attempt('confirm read', () => store.read(legacy));
  if ('error' in confirmed) return keepLegacy(confirmed.error);
  if (!isCopyVerified(value, confirmed.value)) {
    return keepLegacy('legacy value read back differently');
  }

  const copied = await attempt('copy', async () => {
    await store.write(current, value);
    return store.read(current);
  });
  if ('error' in copied || !isCopyVerified(value, copied.value)) {
    // A bad copy must not stay: the next run would find a value under the current name and use it
    // instead of the legacy one. If this removal fails, that isn't reported.
    await attempt('removal', () => store.remove(current));
    return keepLegacy('error' in copied ? copied.error : 'copy did not read back intact');
  }

  // A failure here does no harm to the value. Both names then hold the same text, and the next run
  // plans "use-current" with `deleteLegacy`.
  const removed = await attempt('legacy delete', () => store.remove(legacy));
  return { status: 'migrated', name: current, ...('error' in removed && { error: removed.error }) };
}

/** Carries a value from its former name over to its current one. Never rejects. */
export async function runKeyMigration(
  store: ValueStore,
  rename: KeyRename,
): Promise<KeyMigrationResult> {
  const { legacy, current } = rename;
  const stored = await attempt(`read ${current}`, () => store.read(current));
  if ('error' in stored) return { status: 'unavailable', error: stored.error };

  const former = await attempt(`read ${legacy}`, () => store.read(legacy));
  if ('error' in former) {
    // With nothing under the current name, "fresh" would be wrong, since the unread legacy name
    // may hold the value.
    return stored.value === null
      ? { status: 'unavailable', error: former.error }
      : { status: 'current', name: current, error: former.error };
  }

  const plan = planKeyMigration(stored.value, former.value);
  switch (plan.kind) {
    case 'fresh':
      return { status: 'fresh', name: current };
    case 'use-current':
      if (plan.deleteLegacy) await attempt('legacy delete', () => store.remove(legacy));
      return { status: 'current', name: current };
    case 'copy':
      return copyAndVerify(store, rename, plan.value);
  }
}
