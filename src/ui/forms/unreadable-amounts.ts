import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** The names of fields, by what tells apart the inputs that show them. */
type Names = ReadonlyMap<string, string>;

/*
 * A money field whose text can't be read holds no amount, and to the form it looks like an empty
 * one. Saving it would clear the old amount without a word, so each form knows these fields.
 */
const forms = new WeakMap<object, StoreApi<Names>>();

function namesOf(control: object): StoreApi<Names> {
  let names = forms.get(control);
  if (!names) {
    names = createStore<Names>(() => new Map());
    forms.set(control, names);
  }
  return names;
}

/** Says which field the input leaves unread; none, once its text can be read or it is gone. */
export function noteUnreadableAmount(control: object, input: string, name: string | null): void {
  const store = namesOf(control);
  if ((store.getState().get(input) ?? null) === name) return;
  const names = new Map(store.getState());
  if (name === null) names.delete(input);
  else names.set(input, name);
  store.setState(names, true);
}

export function unreadableAmounts(control: object): string[] {
  return [...namesOf(control).getState().values()];
}

export function useUnreadableAmounts(control: object): Names {
  return useStore(namesOf(control));
}

/**
 * Whether a field, or one within it, is unread: what hides it must stay open, or nobody would know.
 */
export function useIsUnreadable(control: object, name: string): boolean {
  return useStore(namesOf(control), (unread) =>
    [...unread.values()].some((each) => `${each}.`.startsWith(`${name}.`)),
  );
}
