import { z } from 'zod';
import { DateKeySchema } from '../values/date-key';
import { IdSchema } from '../values/id';
import { TimestampSchema } from '../values/timestamp';
import { NotificationPrioritySchema, type NotificationCategory } from './notification-categories';

const eventOf = <Category extends NotificationCategory, About extends z.ZodRawShape>(
  category: Category,
  about: About,
) =>
  z.object({
    category: z.literal(category),
    /** What the event is about: it is delivered once for each key. */
    key: z.string().min(1),
    title: z.string().min(1),
    body: z.string(),
    /** The screen that it opens. */
    url: z.string().min(1),
    priority: NotificationPrioritySchema,
    /** When to alert; without it, as soon as the user may be disturbed. */
    notBefore: TimestampSchema.optional(),
    /** From when on nobody needs to hear of it. */
    expiresAt: TimestampSchema.optional(),
    /** Its words already count several things: it shares an item with no other event. */
    isGroup: z.literal(true).optional(),
    ...about,
  });

const credentialReminder = { credentialId: IdSchema, daysBefore: z.int() };

/** Something that the user should hear of. */
export const NotificationEventSchema = z.discriminatedUnion('category', [
  eventOf('shift_discovered', { candidateId: IdSchema }),
  eventOf('shift_completed', { shiftId: IdSchema }),
  eventOf('shift_starting', { shiftId: IdSchema }),
  eventOf('receipt_unmatched', { count: z.int().positive() }),
  eventOf('receipt_forwarded', { draftId: IdSchema }),
  eventOf('closeout_ready', { assignmentId: IdSchema, endDate: DateKeySchema }),
  eventOf('timesheet_due', {
    assignmentId: IdSchema,
    /** The first day of the week. */
    periodFrom: DateKeySchema,
    timesheetId: IdSchema.optional(),
  }),
  eventOf('invoice_overdue', { invoiceId: IdSchema, dueOn: DateKeySchema }),
  eventOf('credential_expiring', credentialReminder),
  eventOf('cme_due', credentialReminder),
  eventOf('tax_estimate_due', { dueDate: DateKeySchema }),
  eventOf('retirement_deadline', { deadlineKey: z.string() }),
  eventOf('offer_received', { offerId: IdSchema }),
  eventOf('recruiter_message', { messageId: IdSchema }),
  eventOf('backup_failed', {}),
  eventOf('sync_problem', {
    shiftId: IdSchema.optional(),
    problem: z.enum(['shift_moved', 'shift_cancelled', 'sync_failed']),
  }),
  eventOf('recurring_receipt_due', { draftId: IdSchema }),
]);
export type NotificationEvent = z.infer<typeof NotificationEventSchema>;
