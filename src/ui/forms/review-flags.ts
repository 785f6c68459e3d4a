/** How a value that the app filled in by itself is flagged until the user has looked at it. */
export type ReviewEntry = {
  /** The form can't be saved before the user has confirmed or changed the value. */
  readonly mustConfirm?: boolean;
  /** The value is most likely right, and its mark must not outshine those of the doubtful ones. */
  readonly quiet?: boolean;
  /** Changing the value confirms it and keeps the mark; otherwise the mark goes. */
  readonly editConfirms?: boolean;
};

/** The flagged fields of a form, by their names. */
export type ReviewEntries = Readonly<Record<string, ReviewEntry>>;

export type FlagState = {
  readonly entries: ReadonlyMap<string, ReviewEntry>;
  readonly confirmed: ReadonlySet<string>;
};

export function startFlags(entries: ReviewEntries): FlagState {
  return { entries: new Map(Object.entries(entries)), confirmed: new Set() };
}

export function confirmField(state: FlagState, field: string): FlagState {
  if (!state.entries.has(field) || state.confirmed.has(field)) return state;
  return { ...state, confirmed: new Set(state.confirmed).add(field) };
}

function unconfirmed({ confirmed }: FlagState, field: string): ReadonlySet<string> {
  return new Set([...confirmed].filter((name) => name !== field));
}

/** The user has changed the value. */
export function editField(state: FlagState, field: string): FlagState {
  const entry = state.entries.get(field);
  if (!entry) return state;
  if (entry.editConfirms) return confirmField(state, field);
  const entries = new Map(state.entries);
  entries.delete(field);
  return { entries, confirmed: unconfirmed(state, field) };
}

export function flagField(state: FlagState, field: string, entry: ReviewEntry): FlagState {
  return {
    entries: new Map(state.entries).set(field, entry),
    confirmed: unconfirmed(state, field),
  };
}

/** Flags anew; the fields to keep stay as flagged and as confirmed as they were. */
export function resetFlags(
  state: FlagState,
  entries: ReviewEntries,
  keep: readonly string[],
): FlagState {
  const next = new Map(Object.entries(entries));
  for (const field of keep) {
    const entry = state.entries.get(field);
    if (entry) next.set(field, entry);
  }
  return { entries: next, confirmed: new Set(keep.filter((field) => state.confirmed.has(field))) };
}

/** The fields that hold saving back. */
export function pendingFields({ entries, confirmed }: FlagState): string[] {
  return [...entries]
    .filter(([field, entry]) => entry.mustConfirm && !confirmed.has(field))
    .map(([field]) => field);
}
