import { z } from 'zod';
import { IdSchema } from '../values/id';
import { storedObject } from '../values/stored-object';
import { TimestampSchema } from '../values/timestamp';

/** A point on the map, in degrees. */
export const CoordinatesSchema = storedObject({
  lat: z.number().min(-90).max(90),
  lng: z.number().min(-180).max(180),
});
export type Coordinates = z.infer<typeof CoordinatesSchema>;

/** A car journey that the phone noticed. */
export const DetectedDriveSchema = storedObject({
  id: IdSchema,
  start: TimestampSchema,
  end: TimestampSchema,
  from: CoordinatesSchema,
  to: CoordinatesSchema,
  miles: z.number().min(0),
}).refine(({ start, end }) => Date.parse(end) >= Date.parse(start), {
  path: ['end'],
  error: 'A drive cannot end before it starts',
});
export type DetectedDrive = z.infer<typeof DetectedDriveSchema>;

export const DriveClassificationSchema = z.enum(['business', 'personal']);
export type DriveClassification = z.infer<typeof DriveClassificationSchema>;

/** What the user decided about one drive. */
export const DriveConfirmationSchema = storedObject({
  driveId: IdSchema,
  classification: DriveClassificationSchema,
  confirmedAt: TimestampSchema,
  purpose: z.string().optional(),
  shiftId: IdSchema.optional(),
  assignmentId: IdSchema.optional(),
  /** The user's own names for the ends of the drive. */
  fromLabel: z.string().optional(),
  toLabel: z.string().optional(),
});
export type DriveConfirmation = z.infer<typeof DriveConfirmationSchema>;

/** Where a hospital is, to match drives with it. */
export const DrivePlaceSchema = storedObject({
  hospitalId: IdSchema,
  coordinates: CoordinatesSchema,
  label: z.string().optional(),
});
export type DrivePlace = z.infer<typeof DrivePlaceSchema>;

/** Two cells of a coarse grid, where drives of one route start and where they end. */
export const RouteKeySchema = z.string().regex(/^-?\d+,-?\d+>-?\d+,-?\d+$/);
export type RouteKey = z.infer<typeof RouteKeySchema>;

/** Whether drives of a route are suggested to be what earlier ones were. */
export const RouteRuleChoiceSchema = storedObject({
  routeKey: RouteKeySchema,
  enabled: z.boolean(),
  decidedAt: TimestampSchema,
});
export type RouteRuleChoice = z.infer<typeof RouteRuleChoiceSchema>;
