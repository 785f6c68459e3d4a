/*
 * Zod schemas check a questionnaire whose `role` decides which of two sets of questions applies,
 * one for physicians and one for those who hire. Each answer may be left out, so the answers can
 * come in over several requests: `mergeWaitlistQuestionnaire` lays the new ones over those stored,
 * and `waitlistPriorityScore` turns whatever is there into points. Keys that the request, the
 * questionnaire or its answers don't know are refused rather than dropped. Nothing here loads or
 * saves; that is left to the caller.
 */
import { z } from 'zod';
import { UsStateSchema } from '@/domain/places/us-states';
import { BoardStatusSchema, SPECIALTIES } from '@/domain/records/availability-profile';
import { clamp } from '@/domain/values/clamp';
import { isUnique } from '@/domain/values/is-unique';
import { presentFields } from '@/domain/values/present-fields';
import { WAITLIST_ORGANIZATION_MAX_LENGTH, WaitlistResumeSchema } from './waitlist';

// What people on the waitlist may tell about themselves after they joined, and how that ranks them.

export const WAITLIST_QUESTIONNAIRE_VERSION = 1;
export const WAITLIST_PRIORITY_MAX = 100;
export const WAITLIST_MAX_SHIFTS_PER_MONTH = 60;
export const WAITLIST_MAX_OPEN_SHIFTS_PER_MONTH = 10_000;
export const WAITLIST_ANDROID_MODEL_MAX_LENGTH = 80;
/** The largest request that the server takes, in bytes. */
export const WAITLIST_ANSWERS_BODY_LIMIT = 16_384;

/** Those who join in order to hire. */
export const ORG_WAITLIST_ROLES = ['organization', 'hospital', 'agency', 'recruiter'] as const;
export const OrgWaitlistRoleSchema = z.enum(ORG_WAITLIST_ROLES);

/**
 * Built from the profile's own list, so a specialty added there is accepted here too.
 */
export const WAITLIST_SPECIALTIES = [...SPECIALTIES, 'other'] as const;
export const WaitlistSpecialtySchema = z.enum(WAITLIST_SPECIALTIES);

export const LOCUM_STATUSES = ['full_time_locum', 'part_time_locum', 'employed_exploring'] as const;
export const LocumStatusSchema = z.enum(LOCUM_STATUSES);

export const WORK_SOURCES = ['agencies', 'direct', 'both'] as const;
export const WorkSourceSchema = z.enum(WORK_SOURCES);

export const PHYSICIAN_PAIN_POINTS = [
  'receipts',
  'reimbursement',
  'taxes',
  'credentials',
  'finding_shifts',
] as const;
export const PhysicianPainPointSchema = z.enum(PHYSICIAN_PAIN_POINTS);

export const PHONE_PLATFORMS = ['android', 'ios', 'both'] as const;
export const PhonePlatformSchema = z.enum(PHONE_PLATFORMS);

export const FACILITY_TYPES = [
  'community_hospital',
  'academic_center',
  'critical_access',
  'freestanding_ed',
  'urgent_care',
  'staffing_agency',
  'physician_group',
  'other',
] as const;
export const FacilityTypeSchema = z.enum(FACILITY_TYPES);

export const SOURCING_CHANNELS = ['agencies', 'job_boards', 'in_house', 'other'] as const;
export const SourcingChannelSchema = z.enum(SOURCING_CHANNELS);

export const DECISION_ROLES = ['decision_maker', 'recommender', 'evaluator', 'other'] as const;
export const DecisionRoleSchema = z.enum(DECISION_ROLES);

export const HIRING_TIMELINES = ['now', 'within_3_months', 'within_6_months', 'exploring'] as const;
export const HiringTimelineSchema = z.enum(HIRING_TIMELINES);

/** Any of the choices, each at most once: so a list can't be longer than there are choices. */
function someOf<Choice extends string>(choice: z.ZodType<Choice>) {
  return z.array(choice).refine(isUnique, 'must not contain duplicates');
}

// The export has one column for each answer, in the order of these two schemas.

export const PhysicianAnswersV1Schema = z
  .strictObject({
    specialty: WaitlistSpecialtySchema,
    boardStatus: BoardStatusSchema,
    statesLicensed: someOf(UsStateSchema),
    locumStatus: LocumStatusSchema,
    shiftsPerMonth: z.int().min(0).max(WAITLIST_MAX_SHIFTS_PER_MONTH),
    findsWorkVia: WorkSourceSchema,
    painPoints: someOf(PhysicianPainPointSchema),
    phonePlatform: PhonePlatformSchema,
    androidModel: z.string().trim().max(WAITLIST_ANDROID_MODEL_MAX_LENGTH),
    betaTester: z.boolean(),
  })
  .partial();
export type PhysicianAnswersV1 = z.infer<typeof PhysicianAnswersV1Schema>;

export const OrgAnswersV1Schema = z
  .strictObject({
    organization: z.string().trim().max(WAITLIST_ORGANIZATION_MAX_LENGTH),
    facilityType: FacilityTypeSchema,
    statesHiring: someOf(UsStateSchema),
    openShiftsPerMonth: z.int().min(0).max(WAITLIST_MAX_OPEN_SHIFTS_PER_MONTH),
    currentSourcing: someOf(SourcingChannelSchema),
    decisionRole: DecisionRoleSchema,
    timeline: HiringTimelineSchema,
    pilotRecruiterBeta: z.boolean(),
  })
  .partial();
export type OrgAnswersV1 = z.infer<typeof OrgAnswersV1Schema>;

/**
 * `role` picks the branch before anything else is checked. The four hiring roles share the second
 * one, so a recruiter who sends `boardStatus` is refused, as is a physician who sends `timeline`.
 * The literal `version` also refuses answers to any other version of the questions.
 */
export const WaitlistQuestionnaireSchema = z.discriminatedUnion('role', [
  z.strictObject({
    version: z.literal(WAITLIST_QUESTIONNAIRE_VERSION),
    role: z.literal('physician'),
    answers: PhysicianAnswersV1Schema,
  }),
  z.strictObject({
    version: z.literal(WAITLIST_QUESTIONNAIRE_VERSION),
    role: OrgWaitlistRoleSchema,
    answers: OrgAnswersV1Schema,
  }),
]);
export type WaitlistQuestionnaire = z.infer<typeof WaitlistQuestionnaireSchema>;

export const WaitlistAnswersRequestSchema = z.strictObject({
  consent: z.literal(true),
  questionnaire: WaitlistQuestionnaireSchema,
});

/**
 * Unlike the request, this isn't strict: a key that a reader doesn't know is dropped and fails
 * nothing.
 */
export const WaitlistAnswersResponseSchema = z.object({
  status: z.literal('saved'),
  entry: WaitlistResumeSchema,
});

/** Later answers replace earlier ones, and leave the others as they are. */
export function mergeWaitlistQuestionnaire(
  stored: WaitlistQuestionnaire | null,
  next: WaitlistQuestionnaire,
): WaitlistQuestionnaire {
  // Another version or role asks other questions, and the answers to the old ones say nothing more.
  if (stored?.version !== next.version || stored.role !== next.role) return next;
  // With nothing stored, the check above has already returned, as `undefined` differs from any
  // version. A change from hospital to recruiter also returns there, although both answer the same
  // questions. The merge is shallow, so a list is replaced as a whole: `['TX', 'AZ']` followed by
  // `['NM']` leaves `['NM']`.
  const answers = { ...stored.answers, ...presentFields(next.answers) };
  // Spreading loses the tie between the role and its kind of answers, hence the cast. It holds
  // because both sides were just found to have the same role.
  return { ...next, answers } as WaitlistQuestionnaire;
}

/** How soon someone should be invited, from 0 to `WAITLIST_PRIORITY_MAX`. */
export function waitlistPriorityScore({ role, answers }: WaitlistQuestionnaire): number {
  const points = role === 'physician' ? physicianPoints(answers) : hiringPoints(answers);
  // Physicians reach at most 30 + 25 + 20 + 10 + 10 + 5 = 100 points, those who hire 95. Were a
  // weight raised, the clamp could cut off the best physicians and make them tie.
  return clamp(points, 0, WAITLIST_PRIORITY_MAX);
}

/**
 * The tables are indexed by the answer's type, so a choice added to the enum without points here
 * fails the type check.
 */
const PLATFORM_POINTS = { android: 25, both: 25, ios: 0 };
const LOCUM_POINTS = { full_time_locum: 20, part_time_locum: 15, employed_exploring: 5 };

/**
 * What wasn't answered counts 0. A beta tester with an Android phone, part-time, with 4 shifts,
 * two pain points and two states gets 30 + 25 + 15 + 5 + 4 + 0 = 79.
 */
function physicianPoints(answers: PhysicianAnswersV1): number {
  const { phonePlatform, locumStatus, painPoints = [], statesLicensed = [] } = answers;
  return (
    (answers.betaTester ? 30 : 0) +
    (phonePlatform ? PLATFORM_POINTS[phonePlatform] : 0) +
    (locumStatus ? LOCUM_POINTS[locumStatus] : 0) +
    steppedPoints(answers.shiftsPerMonth, [
      [10, 10],
      [1, 5],
    ]) +
    Math.min(2 * painPoints.length, 10) +
    (statesLicensed.length >= 3 ? 5 : 0)
  );
}

const TIMELINE_POINTS = { now: 25, within_3_months: 15, within_6_months: 5, exploring: 0 };
const DECISION_POINTS = { decision_maker: 15, recommender: 8, evaluator: 4, other: 0 };

/**
 * Hiring within 3 months with 6 open shifts, a recommender and one state, but no beta, gives 0 +
 * 15 + 10 + 8 + 5 = 38.
 */
function hiringPoints(answers: OrgAnswersV1): number {
  const { timeline, decisionRole, statesHiring = [] } = answers;
  return (
    (answers.pilotRecruiterBeta ? 30 : 0) +
    (timeline ? TIMELINE_POINTS[timeline] : 0) +
    steppedPoints(answers.openShiftsPerMonth, [
      [20, 20],
      [5, 10],
      [1, 5],
    ]) +
    (decisionRole ? DECISION_POINTS[decisionRole] : 0) +
    (statesHiring.length > 0 ? 5 : 0)
  );
}

/** The points of the first step that the value reaches. */
function steppedPoints(
  value: number | undefined = 0,
  steps: readonly (readonly [least: number, points: number])[],
): number {
  // Steps have to be listed from the highest threshold down, because the first match wins: with
  // `[1, 5]` ahead of `[10, 10]`, 12 shifts would get 5 points instead of 10. A missing value
  // counts as 0, which reaches none of the steps used here.
  return steps.find(([least]) => value >= least)?.[1] ?? 0;
}
