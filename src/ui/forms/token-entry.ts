const SEPARATORS = /[,\n]/;

/** Gives what is wrong with an entry, if anything. */
export type ValidateEntry = (entry: string) => string | undefined;

export type TypedTokens = {
  readonly tokens: string[];
  /** What stays in the input. */
  readonly text: string;
  readonly problem: string | undefined;
};

/** Adds what the list lacks, whatever the case; the first spelling stays. */
function withEntries(tokens: readonly string[], entries: readonly string[]): string[] {
  const known = new Set(tokens.map((token) => token.toLowerCase()));
  const added = entries.filter((entry) => {
    const isNew = entry !== '' && !known.has(entry.toLowerCase());
    known.add(entry.toLowerCase());
    return isNew;
  });
  return [...tokens, ...added];
}

/** What a typed or pasted text adds: every entry that ends with a comma or a line break. */
export function typeTokens(
  tokens: readonly string[],
  typed: string,
  validate?: ValidateEntry,
): TypedTokens {
  const pieces = typed.split(SEPARATORS);
  const rest = pieces.pop() ?? '';
  return addEntries(tokens, pieces.map((piece) => piece.trim()).filter(Boolean), rest, validate);
}

/** Ends the entry that is being typed, as a separator would. */
export function commitToken(
  tokens: readonly string[],
  typed: string,
  validate?: ValidateEntry,
): TypedTokens {
  return addEntries(tokens, [typed.trim()].filter(Boolean), '', validate);
}

function addEntries(
  tokens: readonly string[],
  entries: readonly string[],
  rest: string,
  validate: ValidateEntry = () => undefined,
): TypedTokens {
  const rejected = entries.find((entry) => validate(entry));
  return {
    tokens: withEntries(
      tokens,
      entries.filter((entry) => !validate(entry)),
    ),
    text: rejected ?? rest,
    problem: rejected === undefined ? undefined : validate(rejected),
  };
}
