/** What the fields of a form tell the form, if it wants to know. */
export type FieldWatch = {
  /** The user has left the field, or has picked something in it. */
  readonly left: (field: string) => void;
  /** Each makes a field hand over what it holds back while that is being typed. */
  readonly finishTyping: Set<() => void>;
};

/** By the control of the form. */
const watches = new WeakMap<object, FieldWatch>();

/** Has the fields of the form tell it from now on. */
export function watchFields(control: object, left: FieldWatch['left']): FieldWatch {
  const watch = { left, finishTyping: new Set<() => void>() };
  watches.set(control, watch);
  return watch;
}

export function fieldWatch(control: object): FieldWatch | undefined {
  return watches.get(control);
}
