import { z } from 'zod';
import { storedObject } from '../values/stored-object';

/** An e-mail whose names in braces are filled in from the invoice. */
export const EmailTemplateSchema = storedObject({
  subject: z.string().trim().min(1, 'Add a subject.'),
  body: z.string().trim().min(1, 'Add a message.'),
});
export type EmailTemplate = z.infer<typeof EmailTemplateSchema>;

/** The reminder until the user saves one of their own. */
export const DEFAULT_REMINDER_TEMPLATE: EmailTemplate = {
  subject: 'Payment reminder: invoice {number} is {overdue} overdue',
  body: [
    'Hello {payer} team,',
    '',
    'A friendly reminder that invoice {number} for {amount}, sent {sentDate} and due {dueDate}, ' +
      'is now {overdue} overdue. The balance due is {balance}.',
    '',
    'Please let me know if you need anything to process the payment.',
    '',
    'Thank you,',
    '{doctor}',
  ].join('\n'),
};
