import { wordText } from '../text/fold-text';
import { US_STATES, UsStateSchema, type UsState } from './us-states';

const ZIP_CODES = /\d{5}(-\d{4})?/g;

const STATE_AND_ZIP = /\b([a-z]{2})\s+\d{5}(?:-\d{4})?$/i;

// "N.Y.", "D. C." and their like.
const DOTTED_PAIRS = /\b([a-z])\.\s?([a-z])\b\.?/gi;

// "3rd floor, OR" is an operating room, and "Portland, OR" is in Oregon.
const OPERATING_ROOM = /^or$/i;
const IN_A_HOSPITAL = /\b(?:floor|level|wing|tower|building|campus|unit|surgery|anesthesia)\b/i;

const COUNTRY = /^(?:usa?|united states(?: of america)?)$/i;
/** So it stands in an address of several lines that was pasted into one. */
const ZIP_AND_COUNTRY = /(\d{5}(?:-\d{4})?)\s+(?:usa?|united states(?: of america)?)$/i;

const STATES_BY_CODE = new Map<string, UsState>(
  UsStateSchema.options.map((state) => [state, state]),
);

const STATE_NAMES = UsStateSchema.options.map((state) => ({
  state,
  name: US_STATES[state],
  words: wordText(US_STATES[state]),
}));

const STATES_BY_LOWER_CASE_NAME = new Map(
  STATE_NAMES.map(({ state, name }) => [name.toLowerCase(), state]),
);

// Longest first, so that "West Virginia" goes before "Virginia" does.
const STATE_ENDINGS = [
  ...UsStateSchema.options.map((state) => wordText(state)),
  ...STATE_NAMES.map(({ words }) => words),
].sort((a, b) => b.length - a.length);

/** Reads a state's code or name, with or without a ZIP code. */
export function parseUsState(text: string): UsState | undefined {
  const written = text.replace(ZIP_CODES, '').trim();
  return (
    STATES_BY_CODE.get(written.toUpperCase()) ??
    STATES_BY_LOWER_CASE_NAME.get(written.toLowerCase())
  );
}

/** Finds the state in a free-text location such as "Springfield, IL 62701". */
export function stateFromLocation(location?: string): UsState | undefined {
  if (!location) return undefined;
  const text = undotted(location);
  return (
    stateOfCommaParts(text) ?? lastStateCode(text) ?? trailingStateCode(text) ?? lastStateName(text)
  );
}

/**
 * What stands between the commas and line ends of an address. Maps and calendars add the country,
 * as in "Springfield, MO 65804, USA": that says nothing about where a place lies, and is left out.
 */
export function addressParts(address = ''): string[] {
  return address
    .split(/[,\r\n]/)
    .map((part) => part.trim().replace(ZIP_AND_COUNTRY, '$1'))
    .filter((part) => part !== '' && !COUNTRY.test(part.replaceAll('.', '')));
}

/**
 * The state of a text that is written as an address: behind a comma or a line end, or before a ZIP
 * code. Elsewhere "VA" may be a medical center and "OR" an operating room.
 */
export function stateOfAddress(text = ''): UsState | undefined {
  const parts = addressParts(undotted(text));
  const states = parts.map((part, position) => {
    const [, code = ''] = STATE_AND_ZIP.exec(part) ?? [];
    const before = parts[position - 1];
    const isState =
      before !== undefined && !(OPERATING_ROOM.test(part) && IN_A_HOSPITAL.test(before));
    return (isState && parseUsState(part)) || STATES_BY_CODE.get(code.toUpperCase());
  });
  return states.findLast((state) => state !== undefined);
}

/** An address without its state and ZIP code; a text that is no address stays whole. */
export function withoutState(text: string): string {
  const state = stateOfAddress(text);
  if (state === undefined) return text;
  return text
    .split(/[,\r\n]/)
    .filter((part, position) => position === 0 || parseUsState(part) !== state)
    .map((part) => part.replace(STATE_AND_ZIP, ''))
    .join(',');
}

/** The words of a place without the state at its end. */
export function placeWords(text: string): string {
  const words = wordText(undotted(addressParts(text).join(',')));
  const ending = STATE_ENDINGS.find((end) => end.length < words.length && words.endsWith(end));
  return ending ? words.slice(0, 1 - ending.length) : words;
}

/** The words of each part of an address, leaving out the parts that are a state. */
export function placeSegments(text: string): string[] {
  return addressParts(undotted(text))
    .filter((part) => !parseUsState(part))
    .map(placeWords);
}

export function undotted(text: string): string {
  return text.replace(DOTTED_PAIRS, '$1$2');
}

function stateOfCommaParts(text: string): UsState | undefined {
  for (const part of text.split(',').reverse()) {
    const state = parseUsState(part);
    if (state) return state;
  }
  return undefined;
}

function lastStateCode(text: string): UsState | undefined {
  const codes = text.match(/\b[A-Z]{2}\b/g) ?? [];
  return codes.map((code) => STATES_BY_CODE.get(code)).findLast((state) => state !== undefined);
}

// People also type "chicago il".
function trailingStateCode(text: string): UsState | undefined {
  const lastWord = wordText(text).trim().split(' ').at(-1) ?? '';
  return STATES_BY_CODE.get(lastWord.toUpperCase());
}

// Of two names that end at the same place the longer one is meant.
function lastStateName(text: string): UsState | undefined {
  const words = wordText(text);
  let best: { state: UsState; end: number; length: number } | undefined;
  for (const { state, words: name } of STATE_NAMES) {
    const at = words.lastIndexOf(name);
    if (at === -1) continue;
    const end = at + name.length;
    if (!best || end > best.end || (end === best.end && name.length > best.length)) {
      best = { state, end, length: name.length };
    }
  }
  return best?.state;
}
