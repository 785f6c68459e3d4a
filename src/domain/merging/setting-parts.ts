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
// Versions of the app without parts carry the times along. They edit a setting as a whole, which its
// stamp tells, but know a time for each exchange rate and one for each year of adjustments. So the
// times of a group of parts name the time of the group that they were noted with: if it has another
// one by now, such a version has set all of the group.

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

/** Of a group: with which time of it the others were noted, and when all without one were set. */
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
  const groups = new Set([...read.groups, ...[...names].flatMap((name) => groupOf(name) ?? [])]);
  const timeOfPart = (name: string) => (isSet(name) ? stamp : read.part(name));
  const setGroups = new Set(['', ...[...names].filter(isSet).map(groupOf)]);
  return withTimes(after, names, timeOfPart, groups, (group) => ({
    at: setGroups.has(group) ? stamp : read.group(group),
    others: read.others(group),
  }));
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
  const groups = new Set([...read.groups, ...readOther.groups]);
  let value = withEmptyMembers(own.value, other.value, parts);
  const isComplete = value === own.value && groups.size === read.groups.length;
  if (taken.size === 0 && isComplete) return own;

  if (taken.has(REST)) value = { ...partsOnly(value, parts), ...objectOf(theirs.get(REST)?.value) };
  const changes = [...taken].flatMap((name) => {
    const { path } = theirs.get(name) ?? mine.get(name) ?? {};
    return name === REST || !path ? [] : [{ path, value: theirs.get(name)?.value }];
  });
  value = withPartsAt(value, changes);
  const latest = (first: Timestamp | undefined, second: Timestamp | undefined) =>
    timeOf(second) > timeOf(first) ? second : first;
  const stamp = justAfter(own.stamp, other.stamp);
  const timeOfPart = (name: string) => (taken.has(name) ? readOther : read).part(name);
  const changedGroups = new Set([...taken].map(groupOf));
  const joined = withTimes(value, names, timeOfPart, groups, (group) => {
    const [at, otherAt] = [read.group(group), readOther.group(group)];
    return {
      at:
        group === '' ? stamp : changedGroups.has(group) ? justAfter(at, otherAt) : (at ?? otherAt),
      others: latest(read.others(group), readOther.others(group)),
    };
  });
  return { value: joined, stamp };
}

type GroupTimes = {
  readonly at: Timestamp | undefined;
  readonly others: Timestamp | undefined;
};

function withTimes(
  value: Snapshot,
  names: ReadonlySet<string>,
  timeOfPart: (name: string) => Timestamp | undefined,
  groups: ReadonlySet<string>,
  timesOfGroup: (group: string) => GroupTimes,
): Snapshot {
  const setAt: Times = {};
  const note = (name: string, time: Timestamp | undefined) => {
    if (time !== undefined) setAt[name] = time;
  };
  for (const name of names) note(name, timeOfPart(name));
  for (const group of groups) {
    const { at, others } = timesOfGroup(group);
    if (group !== '') note(group.trimEnd(), at);
    note(group + NOTED_WITH, at);
    note(group + OTHERS, others);
  }
  return { ...value, setAt };
}

/** Reads the times of a setting's parts. */
function timesIn({ stamp, value }: Edited) {
  const times = objectOf(value.setAt) as Times;
  const group = (name: string) => (name === '' ? stamp : times[name.trimEnd()]);
  const isNoted = (name: string) => times[name + NOTED_WITH] === group(name);
  const others = (name: string) => (isNoted(name) ? times[name + OTHERS] : group(name));
  const names = Object.keys(times);
  const years = names.filter(isYear);
  return {
    names: names.filter((name) => !isMark(name)),
    groups: ['', ...years.map((year) => `${year} `)],
    group,
    others,
    part(name: string): Timestamp | undefined {
      const own = groupOf(name);
      if (own === undefined) return times[name];
      return (isNoted(own) ? times[name] : undefined) ?? others(own);
    },
  };
}

const YEAR_OF_ADJUSTMENTS = /^adjustments \d{4}/;

/** The group of a part, by what its name begins with; none for exchange rates. */
function groupOf(name: string): string | undefined {
  if (/^(usdRates|\d{4}) /.test(name)) return undefined;
  const [year] = YEAR_OF_ADJUSTMENTS.exec(name) ?? [];
  return year ? `${year} ` : '';
}

function isMark(name: string): boolean {
  const last = name.split(' ').at(-1) ?? '';
  return [NOTED_WITH, OTHERS].includes(last) || isYear(name);
}

/** Whether it names all adjustments of a year, not one of them. */
function isYear(name: string): boolean {
  return name.replace(YEAR_OF_ADJUSTMENTS, '') === '';
}

/** The parts that a setting holds, by name. */
function partsIn(setting: Snapshot, parts: SettingParts): Map<string, Part> {
  const found = new Map<string, Part>();
  const find = (value: unknown, path: readonly string[], [next, ...rest]: readonly string[]) => {
    if (value === undefined) return;
    if (next === undefined) found.set(nameOf(path), { path, value });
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

/** The setting with an empty member for each that only the other one has: older versions add them. */
function withEmptyMembers(setting: Snapshot, other: Snapshot, parts: SettingParts): Snapshot {
  const fill = (own: Snapshot, from: Snapshot, [next, ...rest]: readonly string[]): Snapshot => {
    if (next === undefined || rest.length === 0) return own;
    const added = (next === '*' ? Object.keys(from) : [next]).flatMap((name) => {
      const member = from[name];
      if (!isSnapshotRecord(member)) return [];
      const complete = fill(objectOf(own[name]), member, rest);
      return complete === own[name] ? [] : [[name, complete]];
    });
    return added.length === 0 ? own : { ...own, ...Object.fromEntries(added) };
  };
  return parts.reduce((filled, part) => fill(filled, other, part.split('.')), setting);
}

/** Versions without parts call the rate of a year so, too. */
function nameOf(path: readonly string[]): string {
  return path.filter((name) => name !== 'usdRatesByYear').join(' ');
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
