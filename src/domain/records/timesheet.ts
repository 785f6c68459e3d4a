import { z } from 'zod';
import { DateKeySchema } from '../values/date-key';
import { FilledTextSchema } from '../values/filled-text';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';
import { DrawnSignatureSchema } from './drawn-signature';
import { TrackedSchema } from './tracked';

export const TIMESHEET_STATUSES = ['draft', 'submitted', 'approved'] as const;

/** How far a timesheet has come. */
export const TimesheetStatusSchema = z.enum(TIMESHEET_STATUSES);
export type TimesheetStatus = z.infer<typeof TimesheetStatusSchema>;

export const TimesheetLineFieldsSchema = storedObject({
  id: IdSchema,
  /** The shift the line was made from. */
  shiftId: IdSchema.optional(),
  /** Nobody typed anything in it: as long as it isn't signed, it says what its shift does. */
  asShift: z.boolean().optional(),
  start: TimestampSchema,
  end: TimestampSchema,
  /** Of the work only its days are known, from midnight to midnight. */
  timesMissing: z.boolean().optional(),
  breakMinutes: z.int().min(0),
  /** Kept apart from the worked hours. */
  callHours: z.number().min(0),
  /** What wasn't worked of it was call, and no break: it counts as both. */
  onCall: z.boolean().optional(),
  notes: FilledTextSchema.optional(),
});

/** One worked stretch of a timesheet, normally one shift, with its actual times. */
export const TimesheetLineSchema = TimesheetLineFieldsSchema.refine(
  ({ start, end }) => Date.parse(end) > Date.parse(start),
  { path: ['end'], error: 'End must be after start.' },
);
export type TimesheetLine = z.infer<typeof TimesheetLineSchema>;

export const TIMESHEET_SIGN_OFF_METHODS = ['typed', 'drawn'] as const;

const signOffFields = {
  /** The approver's printed name. */
  name: FilledTextSchema,
  title: FilledTextSchema.optional(),
  signedAt: TimestampSchema,
  /** The sentence as the approver saw it. */
  statement: z.string().min(1),
};

/** An approval signed by typing a name. */
export const TypedTimesheetSignOffSchema = storedObject({
  method: z.literal('typed'),
  ...signOffFields,
});

/** An approval signed by drawing a signature. */
export const DrawnTimesheetSignOffSchema = storedObject({
  method: z.literal('drawn'),
  ...signOffFields,
  signature: DrawnSignatureSchema,
});

/** The approver's signature under a timesheet. */
export const TimesheetSignOffSchema = z.discriminatedUnion('method', [
  TypedTimesheetSignOffSchema,
  DrawnTimesheetSignOffSchema,
]);
export type TimesheetSignOff = z.infer<typeof TimesheetSignOffSchema>;

const weekFields = {
  assignmentId: IdSchema,
  periodStart: DateKeySchema,
  periodEnd: DateKeySchema,
  lines: z.array(TimesheetLineSchema),
  approverName: FilledTextSchema.optional(),
  approverEmail: z.email().optional(),
  notes: FilledTextSchema.optional(),
};

/** A timesheet as the user fills it in, before it has a status and time stamps. */
export const TimesheetDraftSchema = storedObject({ id: IdSchema.optional(), ...weekFields });
export type TimesheetDraft = z.infer<typeof TimesheetDraftSchema>;

/** What was worked in one pay week of one assignment. */
export const TimesheetSchema = TrackedSchema.extend({
  ...weekFields,
  status: TimesheetStatusSchema,
  submittedAt: TimestampSchema.optional(),
  signOff: TimesheetSignOffSchema.optional(),
}).refine(({ status, signOff }) => status !== 'approved' || signOff !== undefined, {
  path: ['signOff'],
  error: 'An approved timesheet needs a sign-off.',
});
export type Timesheet = z.infer<typeof TimesheetSchema>;
