import { z } from 'zod';

/** Where error reports go. */
export const OstrelTargetSchema = z.object({
  /** A host with an optional port, and nothing after it. */
  endpoint: z.string().regex(/^https:\/\/[^\s/?#]+$/),
  key: z.string().regex(/^[A-Za-z0-9]+:\S+$/),
});
export type OstrelTarget = Readonly<z.infer<typeof OstrelTargetSchema>>;

/** Null unless both texts are there and have the right form. */
export function resolveOstrelTarget(
  endpoint: string | undefined,
  key: string | undefined,
): OstrelTarget | null {
  if (!endpoint || !key) return null;
  const target = { endpoint: endpoint.trim().replace(/\/+$/, ''), key: key.trim() };
  return OstrelTargetSchema.safeParse(target).data ?? null;
}

export const EventLevelSchema = z.enum(['debug', 'info', 'warning', 'error', 'fatal']);
export type EventLevel = z.infer<typeof EventLevelSchema>;

/** A report as the collector takes it. */
export const OstrelEventSchema = z.object({
  message: z.string(),
  level: EventLevelSchema,
  errorType: z.string().optional(),
  stack: z.string().optional(),
  /** Milliseconds since the epoch. */
  timestamp: z.number(),
  environment: z.string().optional(),
  release: z.string().optional(),
  context: z.unknown().optional(),
});
export type OstrelEvent = Readonly<z.infer<typeof OstrelEventSchema>>;

const MAX_MESSAGE = 2_000;
const MAX_TYPE = 200;
const MAX_STACK = 8_192;

/** Longer than any address, so that none is cut in two at the limit and kept. */
const REDACTION_MARGIN = 320;
const EMAIL = /[A-Za-z0-9._%+-]+@[A-Za-z0-9-]+(\.[A-Za-z0-9-]+)*\.[A-Za-z]{2,}/g;

/** A copy of the event without e-mail addresses. */
export function redactEvent(event: OstrelEvent): OstrelEvent {
  return {
    ...event,
    message: redactEmails(event.message, MAX_MESSAGE),
    ...(event.stack !== undefined && { stack: redactEmails(event.stack, MAX_STACK) }),
  };
}

/** A copy of the event within the collector's limits. */
export function truncateEvent(event: OstrelEvent): OstrelEvent {
  return {
    ...event,
    message: event.message.slice(0, MAX_MESSAGE),
    ...(event.errorType !== undefined && { errorType: event.errorType.slice(0, MAX_TYPE) }),
    ...(event.stack !== undefined && { stack: event.stack.slice(0, MAX_STACK) }),
  };
}

/** The body of a post. */
export function buildEnvelopeBody(key: string, events: readonly OstrelEvent[]): string {
  return JSON.stringify({ key, events });
}

function redactEmails(text: string, limit: number): string {
  return text.slice(0, limit + REDACTION_MARGIN).replace(EMAIL, '[redacted email]');
}
