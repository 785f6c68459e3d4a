/*
 * Declares for each table which deletion rule its rows fall under, and reads SQL migrations to
 * find the tables they leave and the foreign keys that cascade. The list is written by hand and
 * the scanners never read it, so a caller can compare the two. The scanners match patterns in the
 * text instead of parsing SQL, and they keep no state between calls. A table that cascades names
 * its parent, which may cascade in turn: backup_chunks go with backups, and those with users.
 */
import { z } from 'zod';
import { PROFILE_LIFETIME_DAYS } from '@/domain/server/published-profile';

// Every table of the server's database, and what a deletion does to its rows. The two scanners tell
// from the migrations whether the list is complete.

export const TABLE_DELETION_RULES = [
  'deleted_with_account',
  /** The rows go with those of the parent table. */
  'cascade',
  /** The rows are found by the e-mail address in them. */
  'matched_by_confirmed_email',
  /** No row leads to an account, and all go with age. */
  'operational_pruned',
  'business_record_kept',
  /** What is personal goes once the row is processed. */
  'redacted_when_processed',
  'audit_kept',
  /** Only a hash and a time stay. */
  'hashed_marker_kept',
] as const;
/**
 * Built from the tuple above, whose "as const" keeps the literal names. A rule added there is
 * accepted here without another edit.
 */
export const TableDeletionRuleSchema = z.enum(TABLE_DELETION_RULES);

/** What a table holds, and when that goes. */
export const ServerDataTableSchema = z.object({
  rule: TableDeletionRuleSchema,
  /** Only of a table that cascades. */
  parent: z.string().optional(),
  note: z.string(),
});
/**
 * The type lets a parent stand beside any rule. That only cascading tables have one is kept by the
 * helper below and by the tests.
 */
export type ServerDataTable = z.infer<typeof ServerDataTableSchema>;

/**
 * Sets the rule and the parent together, so that an entry made with it cannot have one without the
 * other.
 */
const cascade = (parent: string, note: string): ServerDataTable => ({
  rule: 'cascade',
  parent,
  note,
});

/**
 * Keys are the table names as the migrations leave them, and each parent must itself be a key
 * here. A table that is renamed needs its key changed, and also the parent of each entry that
 * names it.
 */
export const SERVER_DATA_TABLES: Readonly<Record<string, ServerDataTable>> = {
  users: {
    rule: 'deleted_with_account',
    note: 'The anonymous account: token hash, inbox address, senders, forwarding addresses, AI consent.',
  },
  raw_emails: cascade(
    'users',
    'Forwarded emails. "email_drafts" deletes them too, with their stored copies.',
  ),
  drafts: cascade(
    'users',
    'Receipt drafts read from forwarded emails. "email_drafts" deletes them too.',
  ),
  calendar_channels: cascade('users', 'Ids of push channels, without any details of events.'),
  forwarding_verifications: cascade('users', 'Which forwarding addresses are confirmed.'),
  intake_replies: cascade(
    'users',
    'Which forwarded emails were answered with a summary: hashed message keys and times. Pruned after 30 days.',
  ),
  feedback: cascade(
    'users',
    'Feedback messages, with the app version and phone model if the user included them. Pruned after the retention period of feedback.',
  ),
  ai_extraction_cache: cascade(
    'users',
    'Fields read by AI. They also go with "email_drafts", and when the user turns AI off.',
  ),
  backups: cascade(
    'users',
    'Backups that this account uploaded. The whole vault goes with the vault token.',
  ),
  backup_chunks: cascade('backups', 'Pieces of a sealed backup.'),
  backup_blobs: cascade(
    'users',
    'Sealed photos that this account backed up. They also go with "cloud_backups", with the vault token, and when no kept backup lists them.',
  ),
  backup_blob_chunks: cascade('backup_blobs', 'Pieces of a sealed photo.'),
  backup_blob_refs: cascade('backups', 'Which photos a backup lists, by ids that say nothing.'),
  backup_vault_retirements: {
    rule: 'hashed_marker_kept',
    note: 'The SHA-256 of the token of a vault whose recovery code was replaced, and the time. The vault itself is deleted.',
  },
  availability_profiles: cascade(
    'users',
    `The anonymous recruiter profile. "recruiter_profile" deletes it too. Pruned when the phone has not uploaded it anew for ${PROFILE_LIFETIME_DAYS} days.`,
  ),
  availability_profile_states: cascade(
    'availability_profiles',
    'The rows by which a profile is searched.',
  ),
  share_links: cascade(
    'users',
    'Links for accountants: sealed envelopes whose keys never reach the server. Pruned when they expire.',
  ),
  share_link_chunks: cascade('share_links', 'Pieces of a sealed envelope.'),
  share_link_access: cascade(
    'share_links',
    'When a link was opened, and by which family of browsers. No IP address, no full user agent.',
  ),
  ai_usage: {
    rule: 'deleted_with_account',
    note: 'How many AI requests were made on a day. Also pruned daily.',
  },
  rate_limits: {
    rule: 'deleted_with_account',
    note: 'Counters by account id. Those by IP address are pruned within about a day.',
  },
  org_members: {
    rule: 'deleted_with_account',
    note: 'Who belongs to which organization, by sign-in. Device tokens are in users.',
  },
  waitlist: {
    rule: 'matched_by_confirmed_email',
    note: 'Signups by email. Deleted with the account, by "waitlist" and by a processed web request.',
  },
  waitlist_answers: cascade('waitlist', 'What a signup answered in the questionnaire.'),
  inbound_deliveries: {
    rule: 'operational_pruned',
    note: 'Ids of deliveries by the mail provider, so that none counts twice. No link to an account.',
  },
  inbound_deferred: {
    rule: 'operational_pruned',
    note: 'Ids of deliveries that wait for another try. Dropped after 7 days.',
  },
  organizations: {
    rule: 'business_record_kept',
    note: 'The name and domain of an organization that hires.',
  },
  org_verification_queue: {
    rule: 'business_record_kept',
    note: 'Checks of organizations. The email of who submitted one is redacted when that account is deleted.',
  },
  deletion_requests: {
    rule: 'redacted_when_processed',
    note: 'Deletion requests from the web. The email goes when a request is completed or dismissed.',
  },
  deletion_log: {
    rule: 'audit_kept',
    note: 'Receipt id, scope, the SHA-256 of the account id (or of the request id) and the time.',
  },
};

/**
 * Takes a name bare or in backticks, double quotes or brackets, and captures it without them. It
 * holds exactly one group, on which the numbering of the groups below relies. The backslashes are
 * doubled because this is a string, not a regex literal.
 */
const NAME = '[`"[]?(\\w+)[`"\\]]?';
/**
 * The groups count on through the alternatives: 1 is a created table, 2 a dropped one, 3 and 4 the
 * old and new names of a rename. Another group or another order would shift what createdTables
 * destructures. The "g" is required by matchAll, which throws without it.
 */
const CHANGES = new RegExp(
  [
    `\\bCREATE\\s+TABLE\\s+(?:IF\\s+NOT\\s+EXISTS\\s+)?${NAME}`,
    `\\bDROP\\s+TABLE\\s+(?:IF\\s+EXISTS\\s+)?${NAME}`,
    `\\bALTER\\s+TABLE\\s+${NAME}\\s+RENAME\\s+TO\\s+${NAME}`,
  ].join('|'),
  'gi',
);

/** The tables that there are after these migrations, in the order in which they were created. */
export function createdTables(migrations: string): string[] {
  // Reassigned below, as filter and map return new arrays.
  let tables: string[] = [];
  // Matches come in the order of the text, so the migrations must be joined in the order in which
  // they are applied. One alternative matches at a time, which leaves the groups of the others
  // undefined.
  for (const [, created, dropped, renamed, name] of migrations.matchAll(CHANGES)) {
    // A repeated CREATE TABLE IF NOT EXISTS must not list a table twice.
    if (created && !tables.includes(created)) tables.push(created);
    if (dropped) tables = tables.filter((table) => table !== dropped);
    // The new name takes the place of the old one. Rebuilding a table thus ends well: [a] becomes
    // [a, a_new], dropping a leaves [a_new], and the rename gives [a].
    if (renamed && name) tables = tables.map((table) => (table === renamed ? name : table));
  }
  return tables;
}

/**
 * Unlike the pattern above, this one runs on to the opening parenthesis, so the end of a match is
 * where the column definitions begin.
 */
const TABLE = new RegExp(`\\bCREATE\\s+TABLE\\s+(?:IF\\s+NOT\\s+EXISTS\\s+)?${NAME}\\s*\\(`, 'gi');
/**
 * The delete action must follow the column list directly, though line breaks may stand between.
 * Other actions, such as SET NULL, do not match.
 */
const CASCADE = /\bREFERENCES\s+(\w+)\s*\([^)]*\)\s*ON\s+DELETE\s+CASCADE/gi;

/** Each table whose rows go with those of another, followed by that one. */
export function cascadingTables(migrations: string): [table: string, parent: string][] {
  // A table without a cascading reference adds nothing, and one with two adds two pairs.
  return [...migrations.matchAll(TABLE)].flatMap(({ 0: head, 1: table = '', index }) => {
    // Cuts at the first ");" so that references of later tables are not counted for this one. In
    // "(id TEXT REFERENCES parent(id));" the parenthesis after "id" is followed by another, not by
    // a semicolon, so the body keeps the whole reference.
    const [body = ''] = migrations.slice(index + head.length).split(');', 1);
    // matchAll works on a copy of the expression, so the shared CASCADE carries no position from
    // one table to the next.
    return [...body.matchAll(CASCADE)].map(([, parent = '']): [string, string] => [table, parent]);
  });
}
