/*
 * Checks the two migration scanners on small made-up SQL, the table list against itself, and the
 * request schemas by what they accept. The scanners get plain text, so no database runs.
 */
import { expect, test } from 'vitest';
import type { z } from 'zod';
import {
  DeletionRequestAdminListQuerySchema,
  DeletionRequestBodySchema,
} from './deletion-requests';
import { cascadingTables, createdTables, SERVER_DATA_TABLES } from './server-tables';

test('follows the tables through the migrations', () => {
  const migrations = `
    CREATE TABLE a (id TEXT);
    create table if not exists \`c\` (id TEXT);
    CREATE TABLE a (id TEXT, other TEXT);
    ALTER TABLE a RENAME COLUMN id TO key;
    ALTER TABLE "a"
      RENAME TO [b];
    DROP TABLE IF EXISTS c;
    DROP TABLE never_there;
    ALTER TABLE never_there RENAME TO d;`;
  // Creating "a" again adds nothing, and RENAME COLUMN is no table rename. Then [a, c] becomes [b,
  // c], and the drop leaves [b]. Changes to names never created do nothing.
  expect(createdTables(migrations)).toEqual(['b']);
});

test('finds which tables go with another', () => {
  const migrations = `
    CREATE TABLE parent (id TEXT);
    CREATE TABLE child (
      parent_id TEXT NOT NULL REFERENCES parent (id)
        ON DELETE CASCADE,
      other_id TEXT REFERENCES other(id) ON DELETE SET NULL
    );
    CREATE TABLE free (id TEXT REFERENCES parent(id));`;
  // SET NULL and a reference without a delete action make no pair.
  expect(cascadingTables(migrations)).toEqual([['child', 'parent']]);
});

test('says of every table that cascades with which it goes', () => {
  for (const [name, { parent, rule }] of Object.entries(SERVER_DATA_TABLES)) {
    expect(parent !== undefined, name).toBe(rule === 'cascade');
    if (parent) expect(SERVER_DATA_TABLES, name).toHaveProperty(parent);
  }
});

/**
 * Each altered case spreads this and changes one field, so a refusal has one cause.
 */
const REQUEST = { email: ' Ann@Clinic.org ', scopes: ['waitlist'], confirm: true };

test.each<[string, z.ZodType, unknown, unknown]>([
  ['a request', DeletionRequestBodySchema, REQUEST, { ...REQUEST, email: 'ann@clinic.org' }],
  ['one for nothing', DeletionRequestBodySchema, { ...REQUEST, scopes: [] }, undefined],
  ['one for backups', DeletionRequestBodySchema, { ...REQUEST, scopes: ['backups'] }, undefined],
  ['one not confirmed', DeletionRequestBodySchema, { ...REQUEST, confirm: false }, undefined],
  ['one with more', DeletionRequestBodySchema, { ...REQUEST, admin: true }, undefined],
  ['a plain list', DeletionRequestAdminListQuerySchema, {}, { status: 'open', limit: 50 }],
  ['a list too long', DeletionRequestAdminListQuerySchema, { limit: '201' }, undefined],
])('%s', (_name, schema, value, read) => {
  // A refused value has no data, so undefined in the last column means refusal.
  expect(schema.safeParse(value).data).toEqual(read);
});
