import { z } from 'zod';
import {
  NotificationCategorySchema,
  NotificationPrioritySchema,
} from '../notifications/notification-categories';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** A notification as the user finds it in the app, for one event or for several of a kind. */
export const InboxItemSchema = storedObject({
  id: z.string().min(1),
  category: NotificationCategorySchema,
  title: z.string().min(1),
  body: z.string(),
  /** The screen that the item opens. */
  url: z.string().min(1),
  /** The keys of the events it covers; none of them is announced again. */
  keys: z.array(z.string()),
  /** Normal when absent. */
  priority: NotificationPrioritySchema.optional(),
  createdAt: TimestampSchema,
  readAt: TimestampSchema.optional(),
  /** When the phone alerts or alerted about it; absent when it never does. */
  alertAt: TimestampSchema.optional(),
});
export type InboxItem = z.infer<typeof InboxItemSchema>;
