import type { StoreState } from './state';

/** What was worked out for some arguments, and for these followed by others. */
type Kept<Value> = {
  made?: { readonly value: Value };
  following?: Map<unknown, Kept<Value>>;
};

/**
 * A value worked out from parts of the state. It is worked out once for all screens and arguments,
 * and stays the same object until one of the parts is another: what compares it by identity neither
 * draws nor works anything out again in vain. Arguments count as the same by identity too: with an
 * object that is made anew at each draw, a screen would draw without end.
 */
export function selector<Key extends keyof StoreState, Args extends readonly unknown[], Value>(
  keys: readonly Key[],
  derive: (parts: Pick<StoreState, Key>, ...args: Args) => Value,
): (state: Pick<StoreState, Key>, ...args: Args) => Value {
  let parts: Pick<StoreState, Key> | undefined;
  let kept: Kept<Value> = {};
  return (state, ...args) => {
    if (!parts || keys.some((key) => parts?.[key] !== state[key])) {
      parts = Object.fromEntries(keys.map((key) => [key, state[key]])) as typeof state;
      kept = {};
    }
    // Lists ask for thousands of records in turn, so no argument is searched for.
    let own = kept;
    for (const arg of args) {
      own.following ??= new Map();
      let next = own.following.get(arg);
      if (!next) own.following.set(arg, (next = {}));
      own = next;
    }
    own.made ??= { value: derive(parts, ...args) };
    return own.made.value;
  };
}
