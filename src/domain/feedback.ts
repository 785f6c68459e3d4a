import { z } from 'zod';
import { IdSchema } from './values/id';
import { presentFields } from './values/present-fields';
import { TimestampSchema } from './values/timestamp';

export const FEEDBACK_MESSAGE_MAX_LENGTH = 4000;
export const FEEDBACK_DEVICE_FIELD_MAX_LENGTH = 100;

export const FeedbackPolicySchema = z.object({ retentionDays: z.int().positive() });
/** How long the server keeps a message. */
export const FEEDBACK_POLICY = FeedbackPolicySchema.parse({ retentionDays: 365 });

const MessageSchema = z
  .string()
  .trim()
  .min(1, 'Write a message first.')
  .max(FEEDBACK_MESSAGE_MAX_LENGTH, `Keep it under ${FEEDBACK_MESSAGE_MAX_LENGTH} characters.`);

const DeviceFieldSchema = z
  .string()
  .transform((text) => text.replace(/\p{Cc}/gu, ' ').trim())
  .pipe(z.string().min(1).max(FEEDBACK_DEVICE_FIELD_MAX_LENGTH));

export const FeedbackFormSchema = z.strictObject({
  message: MessageSchema,
  includeDeviceInfo: z.boolean(),
});
export type FeedbackForm = z.infer<typeof FeedbackFormSchema>;

export const FeedbackRequestSchema = z.strictObject({
  message: MessageSchema,
  appVersion: DeviceFieldSchema.optional(),
  deviceModel: DeviceFieldSchema.optional(),
});
export type FeedbackRequest = z.infer<typeof FeedbackRequestSchema>;

export const FeedbackDeviceInfoSchema = z.object({
  appVersion: z.string().nullable(),
  deviceModel: z.string().nullable(),
});
export type FeedbackDeviceInfo = z.infer<typeof FeedbackDeviceInfoSchema>;

export const FeedbackResponseSchema = z.object({
  status: z.literal('received'),
  id: IdSchema,
  receivedAt: TimestampSchema,
});
export type FeedbackResponse = z.infer<typeof FeedbackResponseSchema>;

export function feedbackFormDefaults(message = ''): FeedbackForm {
  return { message, includeDeviceInfo: true };
}

function deviceField(text: string | null): string | undefined {
  return DeviceFieldSchema.safeParse((text ?? '').slice(0, FEEDBACK_DEVICE_FIELD_MAX_LENGTH)).data;
}

export function feedbackRequestFromForm(
  { message, includeDeviceInfo }: FeedbackForm,
  device: FeedbackDeviceInfo,
): FeedbackRequest {
  if (!includeDeviceInfo) return { message };
  return presentFields({
    message,
    appVersion: deviceField(device.appVersion),
    deviceModel: deviceField(device.deviceModel),
  });
}

export const FEEDBACK_SEND_ERRORS = [
  'offline',
  'network_page',
  'rate_limited',
  'sign_in',
  'unavailable',
  'invalid',
  'failed',
] as const;
export const FeedbackSendErrorSchema = z.enum(FEEDBACK_SEND_ERRORS);
export type FeedbackSendError = z.infer<typeof FeedbackSendErrorSchema>;

const ERRORS_BY_STATUS = new Map<number, FeedbackSendError>([
  [404, 'unavailable'],
  [429, 'rate_limited'],
  [400, 'invalid'],
  [413, 'invalid'],
]);

export function feedbackErrorFromStatus(status: number): FeedbackSendError {
  return ERRORS_BY_STATUS.get(status) ?? 'failed';
}
