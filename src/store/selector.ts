import type { StoreState } from './state';

/**
 * A value worked out from parts of the state. It is worked out once for all screens, and stays the
 * same object until one of the parts, or an argument, is another: what compares it by identity
 * neither draws nor works anything out again in vain.
 */
export function selector<Key extends keyof StoreState, Args extends readonly unknown[], Value>(
  keys: readonly Key[],
  derive: (parts: Pick<StoreState, Key>, ...args: Args) => Value,
): (state: Pick<StoreState, Key>, ...args: Args) => Value {
  let last: { parts: Pick<StoreState, Key>; args: Args; value: Value } | undefined;
  return (state, ...args) => {
    const isSame =
      last !== undefined &&
      keys.every((key) => last?.parts[key] === state[key]) &&
      args.every((arg, at) => last?.args[at] === arg);
    if (!last || !isSame) {
      const parts = Object.fromEntries(keys.map((key) => [key, state[key]])) as typeof state;
      last = { parts, args, value: derive(parts, ...args) };
    }
    return last.value;
  };
}
