/*
 * Defines what may accompany an error report, and cuts everything else away while parsing. A
 * handled failure is described by its area, which selects the fields its detail may have; that
 * description then fits into the wider context with source, screen and versions. Texts are
 * scrubbed by the schemas themselves, so a parsed value is already cleaned up and shortened.
 * Values that don't fit are not repaired: the detail falls back to its area alone, and a wider
 * context is given up whole.
 */
import { z } from 'zod';
import { CALENDAR_KINDS } from '../calendar/providers/calendar-kinds';
import { ERROR_REPORTING_POLICY } from './policy';
import { scrubErrorText, scrubVersionText } from './scrub-text';

export const MOBILE_ERROR_SOURCES = [
  'global',
  'unhandledRejection',
  'errorBoundary',
  'handled',
  'releaseHealth',
  'nativeExit',
  'reportQueue',
] as const;
export type MobileErrorSource = (typeof MOBILE_ERROR_SOURCES)[number];

/**
 * A name added here is accepted by the last member of the union below, with the shared fields
 * only. An area that gets a member of its own must also be excluded there, since a discriminator
 * value may belong to one member only.
 */
export const MOBILE_ERROR_AREAS = [
  'api',
  'appLock',
  'backgroundTask',
  'backup',
  'calendarSync',
  'credentials',
  'dataExport',
  'dataImport',
  'deletion',
  'feedback',
  'hydration',
  'navigation',
  'notifications',
  'ocr',
  'photos',
  'profile',
  'settings',
  'share',
  'storage',
  'ui',
] as const;

/** The part of the app in which a failure was met. */
export const MobileErrorAreaSchema = z.enum(MOBILE_ERROR_AREAS);
export type MobileErrorArea = z.infer<typeof MobileErrorAreaSchema>;

/**
 * Narrower than the collector's levels: debug and fatal are refused for a handled failure.
 */
export const HandledErrorLevelSchema = z.enum(['info', 'warning', 'error']);
export type HandledErrorLevel = z.infer<typeof HandledErrorLevelSchema>;

const { maxLabelLength } = ERROR_REPORTING_POLICY;
/**
 * The scrubbing happens during parsing, so use the parsed output and not the input. A label that
 * goes through handledErrorContext and then through MobileErrorContextSchema is scrubbed twice, so
 * scrubbing must cope with its own output.
 */
const LabelSchema = z.string().transform((text) => scrubErrorText(text, maxLabelLength));
const VersionSchema = z.string().transform((text) => scrubVersionText(text, maxLabelLength));
/**
 * Refuses instead of clamping: a count of 1,000,001 makes the parse fail, and handledErrorContext
 * then drops the other fields of the detail too.
 */
const CountSchema = z.int().min(0).max(1_000_000);

/**
 * Shared by every member of the union. All fields here and in the members are optional, and must
 * stay so: handledErrorContext falls back to parsing the area alone, which would throw if any
 * field were required.
 */
const anyArea = {
  operation: LabelSchema.optional(),
  status: z.int().min(0).max(599).optional(),
  attempts: CountSchema.optional(),
  count: CountSchema.optional(),
};

/** What a handled failure may tell besides the error itself. All other fields are dropped. */
export const HandledErrorContextSchema = z.discriminatedUnion('area', [
  z.object({
    area: z.literal('api'),
    ...anyArea,
    route: LabelSchema.optional(),
    method: LabelSchema.optional(),
    failure: z.enum(['server', 'network', 'timeout', 'invalidResponse']).optional(),
  }),
  z.object({ area: z.literal('backgroundTask'), ...anyArea, task: LabelSchema.optional() }),
  z.object({
    area: z.literal('backup'),
    ...anyArea,
    event: z
      .enum([
        'encrypt',
        'decrypt',
        'upload',
        'download',
        'restore',
        'sync',
        'photos',
        'keyRotation',
        'recoveryCode',
      ])
      .optional(),
  }),
  z.object({
    area: z.literal('calendarSync'),
    ...anyArea,
    provider: z.enum(Object.values(CALENDAR_KINDS).map((kind) => kind.reportedAs)).optional(),
    event: z
      .enum([
        'providerFailure',
        'backoff',
        'paused',
        'massRemovalHold',
        'icsFetch',
        'push',
        'connect',
        'round',
        'settings',
      ])
      .optional(),
  }),
  z.object({
    area: z.literal('hydration'),
    ...anyArea,
    event: z
      .enum([
        'stepTimeout',
        'readFailed',
        'writeFailed',
        'writeGateStall',
        'quarantined',
        'escapeHatch',
        'setAside',
        'restoreFailed',
        'migration',
      ])
      .optional(),
    step: LabelSchema.optional(),
    errorClass: LabelSchema.optional(),
  }),
  z.object({
    area: z.literal('navigation'),
    ...anyArea,
    event: z.enum(['unknownRoute', 'deepLink']).optional(),
    route: LabelSchema.optional(),
  }),
  z.object({
    area: z.literal('ocr'),
    ...anyArea,
    event: z
      .enum(['modelUnavailable', 'recognition', 'retriesExhausted', 'cloudFallback'])
      .optional(),
  }),
  z.object({
    area: MobileErrorAreaSchema.exclude([
      'api',
      'backgroundTask',
      'backup',
      'calendarSync',
      'hydration',
      'navigation',
      'ocr',
    ]),
    ...anyArea,
  }),
]);
export type HandledErrorContext = z.infer<typeof HandledErrorContextSchema>;

/** How a caller reports a failure that it handled. */
export const HandledReportOptionsSchema = z.object({
  area: MobileErrorAreaSchema,
  /** An error when absent. */
  level: HandledErrorLevelSchema.optional(),
  detail: z.record(z.string(), z.unknown()).optional(),
});
export type HandledReportOptions = Readonly<z.infer<typeof HandledReportOptionsSchema>>;

/** The circumstances of a report: nothing else about the phone or the app ever leaves it. */
export const MobileErrorContextSchema = z.object({
  source: z.enum(MOBILE_ERROR_SOURCES),
  fatal: z.boolean(),
  screen: LabelSchema.optional(),
  handled: HandledErrorContextSchema.optional(),
  appVersion: VersionSchema,
  osVersion: VersionSchema,
  deviceModel: VersionSchema,
});
export type MobileErrorContext = z.infer<typeof MobileErrorContextSchema>;

/** Throws for an area that doesn't exist. A detail that doesn't fit its area is left out whole. */
export function handledErrorContext(
  area: MobileErrorArea,
  detail?: HandledReportOptions['detail'],
): HandledErrorContext {
  // The area comes after the spread, so a field of that name in the detail can't replace it. For
  // 'api', a detail of status 503 and an unknown field keeps the status and loses the field; with
  // status 600 only the area is left.
  const whole = HandledErrorContextSchema.safeParse({ ...detail, area });
  return whole.success ? whole.data : HandledErrorContextSchema.parse({ area });
}

/** Only what the schema names, or nothing when the value doesn't fit it. */
export function allowlistedContext<T>(schema: z.ZodType<T>, value: unknown): T | undefined {
  // A misfit in a nested part loses everything: a handled status of 600 gives undefined for the
  // whole context, even if its versions are fine.
  return schema.safeParse(value).data;
}
