import { z } from 'zod';
import type { CalendarEvent } from '../records/calendar-event';
import type { CandidateShift } from '../records/candidate-shift';
import type { Shift } from '../records/shift';
import {
  CalendarAutoAddSettingsSchema,
  DEFAULT_CALENDAR_AUTO_ADD_SETTINGS,
  type CalendarAutoAddSettings,
} from '../records/shift-filter';
import type { InferredField, ShiftInference } from '../records/shift-inference';
import { isAwaitingConfirmation } from '../shifts/confirmation';
import type { Id } from '../values/id';
import { presentFields } from '../values/present-fields';
import { tellsOnlyTimeOff } from './detection/event-words';
import { identityOfEvent, shiftsByIdentity } from './event-links';
import { CALENDAR_POLICY, type AutoAddPolicy } from './policy';
import { CALENDAR_KINDS } from './providers/calendar-kinds';

export const CALENDAR_AUTO_ADD_KEY = 'calendarAutoAdd';
export const CONFIDENCE_DROPPED_REASON = 'Confidence dropped';

/** Tells of an event whether a learned rule calls it a shift. */
export type RuleAnchor = (event: CalendarEvent) => boolean;

const noRuleAnchor: RuleAnchor = () => false;

const OlderPlaceSchema = z.object({ autoAdd: CalendarAutoAddSettingsSchema });

/** Moves the setting of a stored state from among the filter rules to its own place. */
export function migrateCalendarAutoAdd<State extends Record<string, unknown>>(state: State): State {
  const older = OlderPlaceSchema.safeParse(state.filterRules).data?.autoAdd;
  if (!older) return state;

  const { enabled, offerAnswer } = older;
  if (!(CALENDAR_AUTO_ADD_KEY in state)) {
    return { ...state, [CALENDAR_AUTO_ADD_KEY]: presentFields({ enabled, offerAnswer }) };
  }
  const current = CalendarAutoAddSettingsSchema.safeParse(state[CALENDAR_AUTO_ADD_KEY]).data;
  if (!current || current.offerAnswer || !offerAnswer) return state;
  return { ...state, [CALENDAR_AUTO_ADD_KEY]: { enabled: current.enabled, offerAnswer } };
}

/** The inferred fields that need no review; an assignment only together with its hospital. */
export function confidentShiftFields(
  inference: ShiftInference | undefined,
): Pick<Shift, 'type' | 'hospitalId' | 'assignmentId'> {
  const hospitalId = confidentValue(inference?.hospitalId);
  return presentFields({
    type: confidentValue(inference?.type),
    hospitalId,
    assignmentId: hospitalId === undefined ? undefined : confidentValue(inference?.assignmentId),
  });
}

function confidentValue<Value>(field: InferredField<Value> | undefined): Value | undefined {
  return field && !field.needsReview ? field.value : undefined;
}

/** Whether the event comes from a feed that holds nothing but a work schedule. */
export function isSchedulingFeedEvent(candidate: Pick<CandidateShift, 'event'>): boolean {
  return CALENDAR_KINDS[candidate.event.provider].isWorkSchedule;
}

/** The recurring series of which the user accepted an occurrence that is still a shift. */
export function acceptedSeriesKeys(
  candidates: readonly CandidateShift[],
  shifts: readonly Shift[],
): Set<string> {
  const shiftOf = shiftFinder(shifts);
  const keys = new Set<string>();
  for (const candidate of candidates) {
    const key = seriesKey(candidate.event);
    if (key === undefined || candidate.status !== 'accepted') continue;
    const shift = shiftOf(candidate);
    if (shift && !shift.deletedAt && !isAwaitingConfirmation(shift)) keys.add(key);
  }
  return keys;
}

function seriesKey({ provider, recurringEventId }: CalendarEvent): string | undefined {
  return recurringEventId?.trim() ? `${provider}:${recurringEventId}` : undefined;
}

function shiftFinder(
  shifts: readonly Shift[],
): (candidate: Pick<CandidateShift, 'event'>) => Shift | undefined {
  const byIdentity = shiftsByIdentity(shifts);
  return ({ event }) => byIdentity.get(identityOfEvent(event));
}

const ANSWERS_OF_ORGANIZER: readonly unknown[] = [undefined, 'none', 'organizer'];

/**
 * Whether somebody else put the event into the user's calendar, who hasn't accepted it: anybody can
 * invite to a shift at a known hospital.
 */
function isOpenInvitation({ raw }: CalendarEvent): boolean {
  const answer = raw?.responseStatus;
  const isOwn = raw?.organizerSelf === true || ANSWERS_OF_ORGANIZER.includes(answer);
  return !isOwn && answer !== 'accepted';
}

/** Whether something besides the score vouches for a candidate. */
export function hasAutoAddAnchor(
  candidate: CandidateShift,
  acceptedSeries: ReadonlySet<string>,
  policy: AutoAddPolicy = CALENDAR_POLICY.autoAdd,
  ruleAnchor: RuleAnchor = noRuleAnchor,
): boolean {
  const { event, inference } = candidate;
  const isNamed = confidentShiftFields(inference).hospitalId !== undefined;
  if (isNamed && CALENDAR_KINDS[event.provider].tellsInvitations) return true;
  if (policy.anchors.schedulingFeed && isSchedulingFeedEvent(candidate)) return true;
  if (policy.anchors.positiveRules && ruleAnchor(event)) return true;
  const key = seriesKey(event);
  return key !== undefined && acceptedSeries.has(key);
}

/** Call is paid otherwise than work, and only the review asks which of the two it is. */
function isPerhapsCall({ type }: ShiftInference = {}): boolean {
  return type?.value === 'call' && type.needsReview;
}

/** Whether a candidate is sure enough to become a shift without review. */
export function qualifiesForAutoAdd(
  candidate: CandidateShift,
  acceptedSeries: ReadonlySet<string>,
  policy: AutoAddPolicy = CALENDAR_POLICY.autoAdd,
  ruleAnchor: RuleAnchor = noRuleAnchor,
): boolean {
  const { event, inference, score } = candidate;
  return (
    score >= policy.minScore &&
    !event.allDay &&
    event.status !== 'cancelled' &&
    !inference?.assignmentBlock &&
    !isOpenInvitation(event) &&
    !isPerhapsCall(inference) &&
    !tellsOnlyTimeOff(event.title) &&
    hasAutoAddAnchor(candidate, acceptedSeries, policy, ruleAnchor)
  );
}

/** How many shifts the user accepted just as the app would have added them. */
export function uneditedConfidentAccepts(
  candidates: readonly CandidateShift[],
  shifts: readonly Shift[],
  policy: AutoAddPolicy = CALENDAR_POLICY.autoAdd,
): number {
  const shiftOf = shiftFinder(shifts);
  const noSeries = new Set<string>();
  const accepted = new Set<Id>();
  for (const candidate of candidates) {
    const shift = shiftOf(candidate);
    if (!shift || !isUneditedAccept(candidate, shift)) continue;
    if (qualifiesForAutoAdd(candidate, noSeries, policy)) accepted.add(shift.id);
  }
  return accepted.size;
}

function isUneditedAccept(candidate: CandidateShift, shift: Shift): boolean {
  const proposed = confidentShiftFields(candidate.inference);
  return (
    candidate.status === 'accepted' &&
    !candidate.autoAdded &&
    !shift.deletedAt &&
    shift.origin !== 'calendar_auto' &&
    !isUserEdited(shift) &&
    shift.type === proposed.type &&
    shift.hospitalId === proposed.hospitalId &&
    shift.assignmentId === proposed.assignmentId
  );
}

function isUserEdited(shift: Shift): boolean {
  return shift.userEditedAt !== undefined || Boolean(shift.userEditedFields?.length);
}

/** Whether to offer automatic adding: only once the app has proved right often enough. */
export function autoAddOfferDue(
  situation: {
    settings?: CalendarAutoAddSettings;
    candidates: readonly CandidateShift[];
    shifts: readonly Shift[];
    /** Whether this build has the feature at all. */
    available: boolean;
  },
  policy: AutoAddPolicy = CALENDAR_POLICY.autoAdd,
): boolean {
  const {
    settings = DEFAULT_CALENDAR_AUTO_ADD_SETTINGS,
    candidates,
    shifts,
    available,
  } = situation;
  if (!policy.enabled || !available || settings.enabled || settings.offerAnswer) return false;
  return uneditedConfidentAccepts(candidates, shifts, policy) >= policy.offer.minUneditedAccepts;
}

export function answerAutoAddOffer(
  settings: CalendarAutoAddSettings = DEFAULT_CALENDAR_AUTO_ADD_SETTINGS,
  answer: 'accepted' | 'declined',
): CalendarAutoAddSettings {
  return { ...settings, enabled: answer === 'accepted', offerAnswer: answer };
}

export function autoAddActive(
  settings: CalendarAutoAddSettings = DEFAULT_CALENDAR_AUTO_ADD_SETTINGS,
  available: boolean,
  policy: AutoAddPolicy = CALENDAR_POLICY.autoAdd,
): boolean {
  return policy.enabled && available && settings.enabled;
}

/** Whether a new, low score sends an automatically added shift back to the user. */
export function demotesAutoAddedShift(
  shift: Shift,
  newScore: number,
  policy: AutoAddPolicy = CALENDAR_POLICY.autoAdd,
): boolean {
  return (
    isAwaitingConfirmation(shift) &&
    !shift.deletedAt &&
    !isUserEdited(shift) &&
    newScore < policy.demoteBelow
  );
}

export function isConfidenceDropped({
  status,
  autoAdded,
}: Pick<CandidateShift, 'status' | 'autoAdded'>): boolean {
  return status === 'accepted' && Boolean(autoAdded?.demotedAt) && !autoAdded?.undoneAt;
}

/** The shifts that the calendar marks because a later sync was less sure of them. */
export function confidenceDroppedShiftIds(
  candidates: readonly CandidateShift[],
  shifts: readonly Shift[],
): Set<Id> {
  const dropped = candidates.filter(isConfidenceDropped);
  // Mostly there is none, and ten years of shifts need not be looked through.
  if (dropped.length === 0) return new Set();
  const found = dropped.map(shiftFinder(shifts));
  return new Set(
    found.flatMap((shift) =>
      shift && !shift.deletedAt && isAwaitingConfirmation(shift) ? shift.id : [],
    ),
  );
}
