import { z } from 'zod';
import { addressTimeZone } from '../../places/hospital-time-zones';
import { isKnownTimeZone } from '../../places/time-zones';
import { UsStateSchema } from '../../places/us-states';
import { AssignmentStatusSchema } from '../../records/assignment';
import { IgnorePatternSchema } from '../../records/ignore-pattern';
import { EventAvailabilityRulesSchema, ShiftFilterRulesSchema } from '../../records/shift-filter';
import { DateKeySchema } from '../../values/date-key';
import { IdSchema, type Id } from '../../values/id';
import { TimestampSchema } from '../../values/timestamp';

/** What detection reads of a hospital. */
export const DetectionHospitalSchema = z.object({
  id: IdSchema,
  name: z.string(),
  location: z.string().optional(),
  state: UsStateSchema.optional(),
  timeZone: z.string().optional(),
});
export type DetectionHospital = z.infer<typeof DetectionHospitalSchema>;

/** What detection reads of an assignment. */
export const DetectionAssignmentSchema = z.object({
  id: IdSchema,
  hospitalId: IdSchema,
  title: z.string(),
  startDate: DateKeySchema,
  endDate: DateKeySchema,
  status: AssignmentStatusSchema,
});
export type DetectionAssignment = z.infer<typeof DetectionAssignmentSchema>;

/** What detection reads of a shift: how a schedule names the places of an assignment. */
const DetectionShiftSchema = z.object({
  title: z.string(),
  location: z.string().optional(),
  assignmentId: IdSchema.optional(),
  hospitalId: IdSchema.optional(),
  deletedAt: TimestampSchema.optional(),
});

/** Everything that detection knows besides the event itself. */
export const DetectionContextSchema = z.object({
  rules: ShiftFilterRulesSchema,
  ignorePatterns: z.array(IgnorePatternSchema),
  knownHospitalNames: z.array(z.string()),
  availabilityRules: EventAvailabilityRulesSchema,
  hospitals: z.array(DetectionHospitalSchema),
  assignments: z.array(DetectionAssignmentSchema),
  shifts: z.array(DetectionShiftSchema).readonly().optional(),
  /** The phone's zone. */
  timeZone: z.string().optional(),
});
export type DetectionContext = z.infer<typeof DetectionContextSchema>;

/** As much of it as says where an event takes place. */
export type PlacingContext = Pick<
  DetectionContext,
  'hospitals' | 'assignments' | 'shifts' | 'timeZone'
>;

/** The zone in which an event is read: that of its hospital, else of its address or of the phone. */
export function zoneAt(
  hospitalId: Id | undefined,
  context: PlacingContext,
  address = '',
): string | undefined {
  const hospital = context.hospitals.find(({ id }) => id === hospitalId);
  return hospital?.timeZone !== undefined && isKnownTimeZone(hospital.timeZone)
    ? hospital.timeZone
    : (addressTimeZone(address) ?? context.timeZone);
}
