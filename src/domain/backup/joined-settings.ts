import type { StoredUsdRates } from '../money/rate-book';
import type { TaxSummaryOptions } from '../records/tax-settings';
import { isSame } from '../values/is-same';
import { objectOf, recordsOf, withMembers, type Snapshot } from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import type { Timestamp } from '../values/timestamp';
import { timeOf } from './edit-times';
import { joinedLists } from './joined-records';

// As with records, a setting that was edited last must not take along what was added inside it on
// another phone. What the user clears therefore stays as an empty entry: a missing one comes back.

/** Joins the photos of each kind of evidence, less those that the user removed on either side. */
export function joinedTaxHomeRecords(staying: unknown, other: unknown): unknown {
  const evidence = joinedMembers(
    objectOf(staying).evidence,
    objectOf(other).evidence,
    (item = {}, otherItem = {}) => {
      const removed = new Set([...listedIn(item), ...listedIn(otherItem)]);
      const attachments = joinedLists(
        recordsOf(objectOf(item), 'attachments'),
        recordsOf(objectOf(otherItem), 'attachments'),
        {
          isRemoved: ({ id }) => removed.has(id),
          join: (photo) => photo,
          orderOf: ({ addedAt, id }) => `${String(addedAt)} ${String(id)}`,
        },
      );
      return withMembers(objectOf(item), {
        attachments,
        onFile: objectOf(item).onFile ?? objectOf(otherItem).onFile,
        ...(removed.size > 0 && { removedIds: [...removed].sort() }),
      });
    },
  );
  return withMembers(objectOf(staying), { evidence });
}

function listedIn(item: unknown): unknown[] {
  const { removedIds } = objectOf(item);
  return Array.isArray(removedIds) ? removedIds : [];
}

/** Joins the exchange rates and the years of adjustments: each is as it was set last. */
export function joinedTaxOptions(staying: unknown, other: unknown): unknown {
  const [own, added] = [objectOf(staying), objectOf(other)];
  const [ownTimes, addedTimes] = [objectOf(own.setAt), objectOf(added.setAt)];
  const setLast =
    (group: string): MemberJoin =>
    (entry, addedEntry, name) => {
      const [time, addedTime] = [ownTimes, addedTimes].map((times) => times[`${group} ${name}`]);
      // Of two that were set at one moment, all phones take the same one.
      const isLater =
        time !== undefined && time === addedTime
          ? stableJson(addedEntry) > stableJson(entry)
          : timeOf(addedTime) > timeOf(time);
      return isLater ? (addedEntry ?? entry) : (entry ?? addedEntry);
    };
  return withMembers(own, {
    usdRates: joinedMembers(own.usdRates, added.usdRates, setLast('usdRates')),
    usdRatesByYear: joinedMembers(own.usdRatesByYear, added.usdRatesByYear, (rates, others, year) =>
      joinedMembers(rates, others, setLast(year)),
    ),
    adjustments: joinedMembers(own.adjustments, added.adjustments, setLast('adjustments')),
    setAt: joinedMembers(own.setAt, added.setAt, (time, otherTime) =>
      timeOf(otherTime) > timeOf(time) ? otherTime : time,
    ),
  });
}

/**
 * The tax options after a change made now: with an empty entry for each rate or year that it clears,
 * and with the time of what it sets.
 */
export function withSetEntries(
  before: TaxSummaryOptions,
  after: TaxSummaryOptions,
  now: Timestamp,
): TaxSummaryOptions {
  const none = (rates: StoredUsdRates = {}) =>
    Object.fromEntries(Object.keys(rates).map((code) => [code, 0]));
  const years = Object.entries(before.usdRatesByYear ?? {});
  const adjusted = Object.keys(before.adjustments ?? {});
  const cleared = {
    usdRates: none(before.usdRates),
    usdRatesByYear: Object.fromEntries(years.map(([year, rates]) => [year, none(rates)])),
    adjustments: Object.fromEntries(adjusted.map((year) => [year, {}])),
  };
  const held = Object.entries(cleared).filter(([, entries]) => Object.keys(entries).length > 0);
  const complete = joinedTaxOptions(after, Object.fromEntries(held)) as TaxSummaryOptions;

  const known = new Map(entriesOf(before));
  const set = entriesOf(complete).filter(([name, entry]) => !isSame(known.get(name), entry));
  if (set.length === 0) return complete;
  const times = Object.fromEntries(set.map(([name]) => [name, now]));
  return { ...complete, setAt: { ...complete.setAt, ...times } };
}

/** The rates and adjustments by the names under which their times are kept. */
function entriesOf(options: TaxSummaryOptions): [string, unknown][] {
  const { adjustments = {}, usdRates = {}, usdRatesByYear = {} } = options;
  return Object.entries({ ...usdRatesByYear, usdRates, adjustments }).flatMap(([group, entries]) =>
    Object.entries(entries).map(([name, entry]): [string, unknown] => [`${group} ${name}`, entry]),
  );
}

/** Of what two phones have learned, that of more lessons. */
export function joinedLearning(staying: unknown, other: unknown): unknown {
  const stepsOf = (learning: unknown) => Number(objectOf(learning).steps ?? 0);
  const order = stepsOf(staying) - stepsOf(other);
  return order > 0 || (order === 0 && stableJson(staying) >= stableJson(other)) ? staying : other;
}

type MemberJoin = (member: unknown, other: unknown, name: string) => unknown;

/** The members of both objects. Nothing where neither side has any. */
function joinedMembers(staying: unknown, other: unknown, join: MemberJoin): Snapshot | undefined {
  if (staying === undefined && other === undefined) return undefined;
  const [own, added] = [objectOf(staying), objectOf(other)];
  const names = new Set([...Object.keys(own), ...Object.keys(added)]);
  return Object.fromEntries([...names].map((name) => [name, join(own[name], added[name], name)]));
}
