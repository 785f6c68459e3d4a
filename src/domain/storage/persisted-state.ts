/*
 * Sorts a stored state into sound values and issues, one key at a time. Each key is looked up as a
 * collection, then as the tombstones, then as a setting, and passes unchecked when it is none of
 * these. The helpers push into one shared issues list and return undefined for a value to be left
 * out. The schema tables are built once for each parser, and the values themselves are never
 * rewritten.
 */
import type { z } from 'zod';
import { isSame } from '../values/is-same';
import { once } from '../values/once';
import { isSnapshotRecord } from '../values/snapshot';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { checkedList, faultOf } from './checked-values';
import type { PersistedStateIssue } from './quarantine';
import {
  PERSISTED_COLLECTION_SCHEMAS,
  PERSISTED_SETTING_SCHEMAS,
  TOMBSTONE_COLLECTIONS,
} from './stored-data';

/** What of a stored state is sound, exactly as it was stored, and what isn't. */
export type ParsedState = {
  state: { [key: string]: unknown };
  issues: PersistedStateIssue[];
};

/**
 * Checked in addition to the collection's own schema, since a tombstone is the whole record plus
 * its time of deletion.
 */
const tombstoneSchema = once(() => storedObject({ deletedAt: TimestampSchema }));

/** A parser like `parsePersistedState`, with other schemas for some collections. */
export function persistedStateParser(
  overrides: { readonly [collection: string]: z.ZodType } = {},
): (stored: unknown, known?: object) => ParsedState {
  const collections = new Map(Object.entries(PERSISTED_COLLECTION_SCHEMAS));
  // The tables hold functions that give a schema, so a ready one is wrapped to match.
  for (const [name, schema] of Object.entries(overrides)) collections.set(name, () => schema);
  const settings = new Map(Object.entries(PERSISTED_SETTING_SCHEMAS));

  function parseTombstones(stored: unknown, issues: PersistedStateIssue[]): unknown {
    if (!isSnapshotRecord(stored)) {
      issues.push({ key: 'deletedRecords', message: 'Expected an object', value: stored });
      return undefined;
    }
    // Lists are replaced and removed below, which must not reach the stored object.
    const deletedRecords = { ...stored };
    for (const [name, value] of Object.entries(stored)) {
      const schema = isTombstoneCollection(name) && collections.get(name);
      if (!schema) continue;
      const key = `deletedRecords.${name}`;
      // The first schema that refuses an element reports it, so a tombstone gets one issue at
      // most.
      const tombstones = checkedList(key, value, [schema, tombstoneSchema], issues);
      // An empty list is still truthy and stays; only a value that was no list loses its key.
      if (tombstones) deletedRecords[name] = tombstones;
      else delete deletedRecords[name];
    }
    return deletedRecords;
  }

  function parseValue(
    key: string,
    value: unknown,
    known: object,
    issues: PersistedStateIssue[],
  ): unknown {
    const elementSchema = collections.get(key);
    if (elementSchema) return checkedList(key, value, [elementSchema], issues);
    if (key === 'deletedRecords') return parseTombstones(value, issues);

    const settingSchema = settings.get(key);
    // Keys without a schema are kept, so data this code doesn't know isn't lost. The comparison
    // with the known state comes before the schema is even asked for.
    if (!settingSchema || isSame(value, Reflect.get(known, key))) return value;
    const message = faultOf(settingSchema(), value);
    if (message === undefined) return value;
    issues.push({ key, message, value });
    return undefined;
  }

  return (stored, known = {}) => {
    if (!isSnapshotRecord(stored)) {
      const message = 'Persisted state is not an object';
      return { state: {}, issues: [{ key: '', message, value: stored }] };
    }
    const state: ParsedState['state'] = {};
    const issues: PersistedStateIssue[] = [];
    for (const [key, value] of Object.entries(stored)) {
      const sound = parseValue(key, value, known, issues);
      // A stored null that its schema allows, such as a session of null, is kept; only undefined
      // means left out.
      if (sound !== undefined) state[key] = sound;
    }
    return { state, issues };
  };
}

/**
 * Checks a stored state record by record, so that one bad record costs no other. A setting that is
 * as in the `known` state is sound: few users change many.
 */
export const parsePersistedState = persistedStateParser();

/**
 * For names outside this list the stored tombstones pass through unchecked.
 */
function isTombstoneCollection(name: string): boolean {
  return TOMBSTONE_COLLECTIONS.some((collection) => collection === name);
}
