/*
 * Defines what administrators may ask of the waitlist and what they get back, and turns entries
 * into CSV. Schemas check the queries, bodies and responses, with page, export and bulk sizes
 * bounded by the constants. The export runs from one list of columns, which yields both the header
 * and each row, so titles and cells stay aligned. Nothing here reads or stores entries; callers
 * bring them.
 */
import { z } from 'zod';
import { toCsv } from '@/domain/printing/csv';
import { isUnique } from '@/domain/values/is-unique';
import { WaitlistRoleSchema } from './waitlist';
import {
  OrgAnswersV1Schema,
  PhysicianAnswersV1Schema,
  WaitlistQuestionnaireSchema,
} from './waitlist-questionnaire';

// How administrators see the waitlist and decide on it.

export const WAITLIST_ID_MAX_LENGTH = 64;
export const WAITLIST_ADMIN_PAGE_DEFAULT = 100;
export const WAITLIST_ADMIN_PAGE_MAX = 500;
export const WAITLIST_EXPORT_MAX_ROWS = 5000;
/**
 * The most ids in one bulk change; a request with one more is refused whole.
 */
export const WAITLIST_STATUS_BULK_MAX = 99;

export const WAITLIST_STATUSES = ['new', 'invited', 'declined'] as const;
export const WaitlistStatusSchema = z.enum(WAITLIST_STATUSES);

export const WaitlistAdminEntrySchema = z.object({
  id: z.string(),
  email: z.string(),
  /** As given at the sign-up. */
  organization: z.string().nullable(),
  role: WaitlistRoleSchema,
  status: WaitlistStatusSchema,
  priorityScore: z.int().nullable(),
  consentVersion: z.string(),
  createdAt: z.string(),
  questionnaire: WaitlistQuestionnaireSchema.nullable(),
  answersConsentVersion: z.string().nullable(),
  answersUpdatedAt: z.string().nullable(),
});
export type WaitlistAdminEntry = z.infer<typeof WaitlistAdminEntrySchema>;

/**
 * Shared by the path and the bulk request, so both refuse an empty id.
 */
const EntryIdSchema = z.string().min(1).max(WAITLIST_ID_MAX_LENGTH);

export const WaitlistEntryParamsSchema = z.object({ id: EntryIdSchema });

/**
 * Strict, and the queries that extend it stay so: an unknown key such as "page" is refused, not
 * ignored.
 */
export const WaitlistAdminFilterSchema = z.strictObject({
  role: WaitlistRoleSchema.optional(),
  status: WaitlistStatusSchema.optional(),
});

/** Queries bring numbers as text. */
const WholeNumberSchema = z.coerce.number().int();

/**
 * A missing limit takes the default before any conversion. Text is converted first and then
 * checked: "500" becomes 500, while "0", "501" and "1.5" fail.
 */
export const WaitlistAdminListQuerySchema = WaitlistAdminFilterSchema.extend({
  limit: WholeNumberSchema.min(1).max(WAITLIST_ADMIN_PAGE_MAX).default(WAITLIST_ADMIN_PAGE_DEFAULT),
  offset: WholeNumberSchema.min(0).default(0),
});

/**
 * Has no offset, so an export cannot be continued: it holds at most this many rows.
 */
export const WaitlistAdminExportQuerySchema = WaitlistAdminFilterSchema.extend({
  limit: WholeNumberSchema.min(1).max(WAITLIST_EXPORT_MAX_ROWS).default(WAITLIST_EXPORT_MAX_ROWS),
});

export const WaitlistAdminListResponseSchema = z.object({
  entries: z.array(WaitlistAdminEntrySchema),
  /** Null on the last page. */
  nextOffset: z.int().nullable(),
});

export const WaitlistAdminStatusRequestSchema = z.strictObject({ status: WaitlistStatusSchema });

export const WaitlistAdminStatusResponseSchema = z.object({
  id: z.string(),
  status: WaitlistStatusSchema,
});

/**
 * Refuses repeated ids instead of merging them.
 */
export const WaitlistAdminBulkStatusRequestSchema = z.strictObject({
  status: WaitlistStatusSchema,
  ids: z
    .array(EntryIdSchema)
    .min(1)
    .max(WAITLIST_STATUS_BULK_MAX)
    .refine(isUnique, 'must not contain duplicates'),
});

export const WaitlistAdminBulkStatusResponseSchema = z.object({
  status: WaitlistStatusSchema,
  /** How many entries it changed. */
  updated: z.int().min(0),
});

export const WAITLIST_ERROR_CODES = [
  'invalid_token',
  /** The questionnaire is for another role than that of the entry. */
  'role_mismatch',
  'resume_unavailable',
  'unauthorized',
  'not_found',
] as const;
export const WaitlistErrorCodeSchema = z.enum(WAITLIST_ERROR_CODES);

/** A column of the export: its title, and what stands there of an entry. */
type Column = readonly [title: string, cell: (entry: WaitlistAdminEntry) => Cell];
/**
 * Undefined stands for an answer not given, or one that belongs to another role.
 */
type Cell = string | number | boolean | readonly string[] | null | undefined;

/**
 * The order here is the order in the file. Columns of answers come from the keys of their schemas,
 * so a new question gets its column by itself. The organization has one column for both sources:
 * an answer wins over the sign-up, even an empty one, as "??" passes over only null and undefined.
 * It is therefore left out of the "org." columns.
 */
const COLUMNS: readonly Column[] = [
  ['id', ({ id }) => id],
  ['email', ({ email }) => email],
  ['role', ({ role }) => role],
  ['organization', (entry) => hiringAnswers(entry)?.organization ?? entry.organization],
  ['status', ({ status }) => status],
  ['priority_score', ({ priorityScore }) => priorityScore],
  ['consent_version', ({ consentVersion }) => consentVersion],
  ['created_at', ({ createdAt }) => createdAt],
  ['questionnaire_version', ({ questionnaire }) => questionnaire?.version],
  ['answers_consent_version', ({ answersConsentVersion }) => answersConsentVersion],
  ['answers_updated_at', ({ answersUpdatedAt }) => answersUpdatedAt],
  ...PhysicianAnswersV1Schema.keyof().options.map((name): Column => [
    `physician.${name}`,
    (entry) => physicianAnswers(entry)?.[name],
  ]),
  ...OrgAnswersV1Schema.keyof()
    .exclude(['organization'])
    .options.map((name): Column => [`org.${name}`, (entry) => hiringAnswers(entry)?.[name]]),
];

function physicianAnswers({ questionnaire }: WaitlistAdminEntry) {
  return questionnaire?.role === 'physician' ? questionnaire.answers : undefined;
}

/**
 * All roles but physician share one set of answers. The questionnaire is tested first because a
 * missing one would also differ from "physician".
 */
function hiringAnswers({ questionnaire }: WaitlistAdminEntry) {
  return questionnaire && questionnaire.role !== 'physician' ? questionnaire.answers : undefined;
}

export const WAITLIST_CSV_HEADER: readonly string[] = COLUMNS.map(([title]) => title);

export function waitlistCsvRow(entry: WaitlistAdminEntry): string[] {
  return COLUMNS.map(([, cell]) => {
    // With "??" a 0 or false stays and is written as "0" or "false"; only null and undefined leave
    // the cell empty.
    const value = cell(entry) ?? '';
    return Array.isArray(value) ? value.join(';') : String(value);
  });
}

/**
 * Cells go to toCsv as they are, since escaping happens there. Without entries the header still
 * comes out.
 */
export function waitlistToCsv(entries: readonly WaitlistAdminEntry[]): string {
  return toCsv([WAITLIST_CSV_HEADER, ...entries.map(waitlistCsvRow)]);
}
