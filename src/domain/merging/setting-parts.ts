import { appendTo } from '../values/append-to';
import { isSame } from '../values/is-same';
import { isSnapshotRecord, objectOf, type Snapshot } from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import type { Timestamp } from '../values/timestamp';
import { compareTimes, justAfter, timeOf } from './edit-times';

// As the parts of a record, those of a setting have times of their own: a field that is set on one
// phone must not take back another that was set on a second one. The setting holds them in `setAt`,
// by the names of the parts.
//
// Versions of the app without parts carry the times along, but edit a setting as a whole. So the times
// name the edit that they were noted with: if the setting's stamp is another one by now, such a version
// has set all of it.

/** What is set apart from each other in a setting, as paths; "*" is any name. */
export type SettingParts = readonly string[];

/** The same for a setting of one kind: a misspelt path would be no part of it. */
export type PartsOf<Setting> = readonly PathIn<Setting>[];
type PathIn<Value> = Value extends object
  ? {
      [Name in keyof Value & string]-?: Step<Name> | `${Step<Name>}.${PathIn<Value[Name]>}`;
    }[keyof Value & string]
  : never;
type Step<Name extends string> = '*' | (string extends Name ? never : Name);

/** A setting with the stamp of its last edit, if it has any. */
export type Edited = { readonly value: Snapshot; readonly stamp?: Timestamp | undefined };

type Times = { [name: string]: Timestamp };
type Part = { readonly path: readonly string[]; readonly value: unknown };

/** What no part names: a setting's other fields are set together. */
const REST = 'rest';

/** Which edit the times were noted with, and when all parts without a time were set. */
const NOTED_WITH = 'of';
const OTHERS = '*';

/** The setting after an edit, with the time of each part that it sets or clears. */
export function withSetTimes(
  parts: SettingParts,
  before: Edited,
  after: Snapshot,
  stamp: Timestamp,
): Snapshot {
  const [known, set] = [partsIn(before.value, parts), partsIn(after, parts)];
  const isSet = (name: string) => !isSame(known.get(name)?.value, set.get(name)?.value);
  const read = timesIn(before);
  const names = new Set([...known.keys(), ...set.keys(), ...read.names]);
  const timeOfPart = (name: string) => (isSet(name) ? stamp : read.part(name));
  return withTimes(after, names, timeOfPart, { stamp, others: read.others });
}

/**
 * A setting with what was set later in another version of it; the very same without any. Joined, it
 * counts as the newest of all: phones that know no parts take it as it is.
 */
export function withLaterSet(parts: SettingParts, own: Edited, other: Edited): Edited {
  const [mine, theirs] = [partsIn(own.value, parts), partsIn(other.value, parts)];
  const [read, readOther] = [timesIn(own), timesIn(other)];
  const names = new Set([...mine.keys(), ...theirs.keys(), ...read.names, ...readOther.names]);
  const taken = new Set(
    [...names].filter((name) => {
      const order = compareTimes(timeOf(readOther.part(name)), timeOf(read.part(name)));
      const [value, otherValue] = [mine.get(name)?.value, theirs.get(name)?.value];
      if (order !== 0) return order > 0;
      if (value === undefined || otherValue === undefined) return otherValue !== undefined;
      // Of two that were set at one moment, all phones take the same one.
      return read.part(name) !== undefined && stableJson(otherValue) > stableJson(value);
    }),
  );
  if (taken.size === 0) return own;

  const changes = [...taken].flatMap((name) => {
    const { path } = theirs.get(name) ?? mine.get(name) ?? {};
    return name === REST || !path ? [] : [{ path, value: theirs.get(name)?.value }];
  });
  const kept = taken.has(REST)
    ? { ...partsOnly(own.value, parts), ...objectOf(theirs.get(REST)?.value) }
    : own.value;
  const stamp = justAfter(own.stamp, other.stamp);
  const timeOfPart = (name: string) => (taken.has(name) ? readOther : read).part(name);
  const isLater = timeOf(readOther.others) > timeOf(read.others);
  const others = (isLater ? readOther : read).others;
  const value = withTimes(withPartsAt(kept, changes), names, timeOfPart, { stamp, others });
  return { value, stamp };
}

function withTimes(
  value: Snapshot,
  names: ReadonlySet<string>,
  timeOfPart: (name: string) => Timestamp | undefined,
  { others, stamp }: Readonly<Record<'others' | 'stamp', Timestamp | undefined>>,
): Snapshot {
  const times = new Map([...names].map((name) => [name, timeOfPart(name)]));
  times.set(NOTED_WITH, stamp).set(OTHERS, others);
  return { ...value, setAt: Object.fromEntries([...times].filter(([, time]) => time)) };
}

/** Reads the times of a setting's parts. */
function timesIn({ stamp, value }: Edited) {
  const { [NOTED_WITH]: notedWith, [OTHERS]: rest, ...times } = objectOf(value.setAt) as Times;
  const isNoted = notedWith === stamp;
  const others = isNoted ? rest : stamp;
  return {
    names: Object.keys(times),
    others,
    part: (name: string) => (isNoted ? times[name] : undefined) ?? others,
  };
}

/** The parts that a setting holds, by name. */
function partsIn(setting: Snapshot, parts: SettingParts): Map<string, Part> {
  const found = new Map<string, Part>();
  const find = (value: unknown, path: readonly string[], [next, ...rest]: readonly string[]) => {
    if (value === undefined) return;
    if (next === undefined) found.set(path.join(' '), { path, value });
    else if (next !== '*') find(objectOf(value)[next], [...path, next], rest);
    else if (isSnapshotRecord(value)) {
      for (const name of Object.keys(value)) find(value[name], [...path, name], rest);
    }
  };
  for (const part of parts) find(setting, [], part.split('.'));
  const named = new Set(Object.keys(partsOnly(setting, parts)));
  const others = Object.entries(setting).filter(([field]) => !named.has(field));
  if (others.length > 0) found.set(REST, { path: [], value: Object.fromEntries(others) });
  return found;
}

function partsOnly(setting: Snapshot, parts: SettingParts): Snapshot {
  const heads = new Set(['setAt', ...parts.map((part) => part.split('.')[0])]);
  return Object.fromEntries(Object.entries(setting).filter(([field]) => heads.has(field)));
}

/** Sets all of these at once, as a file can bring any number. What has no value is cleared. */
function withPartsAt(value: unknown, parts: readonly Part[]): Snapshot {
  const members = new Map(Object.entries(objectOf(value)));
  const inner = new Map<string, Part[]>();
  for (const { path, value: set } of parts) {
    const [name = '', ...rest] = path;
    if (rest.length > 0) appendTo(inner, name, { path: rest, value: set });
    else if (set === undefined) members.delete(name);
    else members.set(name, set);
  }
  for (const [name, own] of inner) members.set(name, withPartsAt(members.get(name), own));
  return Object.fromEntries(members);
}
