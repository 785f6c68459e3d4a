/**
 * Makes a thing once for each list or record and hands out the same one while that lives. Detection
 * asks the same lists about thousands of events. They are never changed in place, so what was made
 * of one stays true.
 */
export function remembered<Source extends object, Made>(
  make: (source: Source) => Made,
): (source: Source) => Made {
  const made = new WeakMap<Source, { value: Made }>();
  return (source) => {
    let entry = made.get(source);
    if (!entry) {
      entry = { value: make(source) };
      made.set(source, entry);
    }
    return entry.value;
  };
}

/** Thousands of lines name some hundreds of merchants. */
const REMEMBERED_TEXTS = 10_000;

/** The same for what is made of a text. */
export function rememberedByText<Made>(make: (text: string) => Made): (text: string) => Made {
  const made = new Map<string, { value: Made }>();
  return (text) => {
    let entry = made.get(text);
    if (!entry) {
      entry = { value: make(text) };
      if (made.size >= REMEMBERED_TEXTS) made.clear();
      made.set(text, entry);
    }
    return entry.value;
  };
}
