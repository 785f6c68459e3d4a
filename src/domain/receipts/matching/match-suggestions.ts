import { hospitalIdForShift, hospitalOfShift } from '../../assignments/shift-hospital';
import { daysBetween } from '../../dates/calendar-days';
import { findDates, findNextDays } from '../../dates/find-dates';
import { formatDateBeside } from '../../dates/format-dates';
import { addYears } from '../../dates/weeks-and-months';
import { addressParts } from '../../places/locations';
import type { Allocation } from '../../records/allocation';
import type { Assignment } from '../../records/assignment';
import type { Hospital } from '../../records/hospital';
import type { Receipt } from '../../records/receipt';
import type { ReceiptCategory } from '../../records/receipt-category';
import type { Shift } from '../../records/shift';
import { isCalledOff } from '../../shifts/confirmation';
import { shiftsAround, type NearShift } from '../../shifts/shifts-around';
import { compareText } from '../../text/compare-text';
import { containsKeywordForm, keywordForm } from '../../text/keywords';
import { plural } from '../../text/phrases';
import type { DateKey } from '../../values/date-key';
import type { Id } from '../../values/id';
import { once } from '../../values/once';
import { remembered } from '../../values/remembered';
import { sharesByShift } from './shift-shares';

/**
 * The records in which a receipt looks for its shift. Callers keep one such object while its lists
 * stay the same: the history of all merchants is gone through once for each.
 */
export type MatchContext = {
  shifts: readonly Shift[];
  assignments: readonly Assignment[];
  hospitals: readonly Hospital[];
  receipts: readonly Receipt[];
  allocations: readonly Allocation[];
};

export type MatchSuggestion = {
  shiftId: Id;
  /** From 0 to 1, in hundredths. */
  score: number;
  /** Why, in words for the user; at least one. */
  reasons: string[];
};

/** From this score on, a suggestion may be taken with one tap. */
export const ONE_TAP_THRESHOLD = 0.6;

/**
 * The shift that a receipt can be given to with one tap. A refund comes during later work than what
 * it pays back, so its date says too little.
 */
export function oneTapMatch(
  receipt: MatchedReceipt & Pick<Receipt, 'amountCents'>,
  context: MatchContext,
): Id | undefined {
  if (receipt.amountCents <= 0) return undefined;
  const [best] = suggestMatches(receipt, context, 1);
  return best && best.score >= ONE_TAP_THRESHOLD ? best.shiftId : undefined;
}

/** How many days before or after the work an expense still belongs to it. */
const TRAVEL_WINDOW_DAYS: Readonly<Record<ReceiptCategory, number>> = {
  airfare: 3,
  lodging: 2,
  rental_car: 2,
  ground: 1,
  parking: 1,
  fuel: 1,
  meals: 0,
  licensing: 0,
  supplies: 0,
  other: 0,
};

/** Further from the work, no expense belongs to it. */
export const LONGEST_TRAVEL_WINDOW = Math.max(...Object.values(TRAVEL_WINDOW_DAYS));

export function isWithinTravelWindow(
  { date, category }: Pick<Receipt, 'date' | 'category'>,
  from: DateKey,
  to: DateKey,
): boolean {
  const daysOff = Math.max(daysBetween(date, from), daysBetween(to, date));
  return daysOff <= TRAVEL_WINDOW_DAYS[category];
}

type MatchedReceipt = Pick<Receipt, 'id' | 'merchant' | 'date' | 'category'> &
  Partial<Pick<Receipt, 'location' | 'rawText'>>;

/** What is booked ahead. Its receipt also names the days for which it is. */
const BOOKED: readonly ReceiptCategory[] = ['airfare', 'lodging', 'rental_car'];

/** The shifts that the receipt was most likely spent for, the best first. */
export function suggestMatches(
  receipt: MatchedReceipt,
  context: MatchContext,
  limit = 3,
): MatchSuggestion[] {
  const placeText = once(() =>
    keywordForm(`${receipt.merchant} ${receipt.location ?? ''} ${receipt.rawText ?? ''}`),
  );
  const matchesOn = (date: DateKey) => ratedShifts(date, receipt, placeText, context);
  const own = matchesOn(receipt.date);
  const later = laterDays(receipt).map(matchesOn);
  const all = [...own, ...later.flat()];

  // A ticket also prints until when it can be changed, and a hotel's bill until when it is to be
  // paid: such a day alone is no sure sign, and none at all beside a stay that fits. Of several
  // trips to one town, the first is meant.
  const isBookedAhead =
    later.flat().some(isNear) && (receipt.category === 'airfare' || !own.some(isNear));
  const firstTrip = later.find((matches) => matches.some(isSure)) ?? [];
  for (const match of all) {
    const fits = isBookedAhead
      ? isNear(match) && firstTrip.some(({ shift }) => shift === match.shift)
      : own.includes(match);
    if (!fits || isCalledOff(match.shift)) match.points = Math.min(match.points, MOST_UNSURE);
  }

  const best = new Map<Id, Match>();
  const isOff = ({ shift }: Match) => Number(isCalledOff(shift));
  for (const match of all.sort(
    (x, y) => isOff(x) - isOff(y) || y.points - x.points || byNearness(x, y),
  )) {
    if (!best.has(match.shift.id)) best.set(match.shift.id, match);
  }
  return [...best.values()].slice(0, limit).map(({ shift, points, when, place, history }) => ({
    shiftId: shift.id,
    score: points / 100,
    reasons: [when, place, history].filter((reason) => reason !== undefined),
  }));
}

/** The days after its own that a booking names, at most a year ahead. */
function laterDays({ category, date, rawText }: MatchedReceipt): DateKey[] {
  if (!rawText || !BOOKED.includes(category)) return [];
  const lastDay = addYears(date, 1);
  // Many tickets leave the year out: "Wed, Jan 7", "07JAN".
  const named = [...findDates(rawText).map(({ value }) => value), ...findNextDays(rawText, date)];
  return [...new Set(named)].filter((day) => day > date && day <= lastDay).sort();
}

/** A shift that fits a day of the receipt, and the reasons in words. */
type Match = NearShift & {
  /** Hundredths of the score, which add up exactly. */
  points: number;
  when: string;
  place?: string;
  history?: string;
};

/** Just too little for one tap. */
const MOST_UNSURE = 100 * ONE_TAP_THRESHOLD - 5;

const isNear = ({ place }: Match) => place !== undefined;
const isSure = (match: Match) => isNear(match) && match.points > MOST_UNSURE;

function ratedShifts(
  date: DateKey,
  receipt: MatchedReceipt,
  placeText: () => string,
  context: MatchContext,
): Match[] {
  const window = TRAVEL_WINDOW_DAYS[receipt.category];
  return shiftsAround(date, window + 1, context.shifts).map(({ shift, days }) => {
    const hospital = hospitalOfShift(shift, context);
    const places = [...placesOf(shift), ...(hospital ? placesOf(hospital) : [])];
    const near = places.find(({ form }) => containsKeywordForm(placeText(), form));
    const isKnown = hospital && wasUsedAt(hospital, receipt, context);
    const when = whenReason(days);
    return {
      shift,
      days,
      points: basePoints(Math.abs(days), window) + (near ? 25 : 0) + (isKnown ? 15 : 0),
      when:
        date === receipt.date
          ? when
          : `${formatDateBeside(date, receipt.date)} is ${when.toLowerCase()}`,
      place: near && `Near ${near.name}`,
      history: isKnown ? `Merchant used at ${hospital.name} before` : undefined,
    };
  });
}

function basePoints(daysOff: number, window: number): number {
  if (daysOff === 0) return 60;
  return daysOff <= window ? 45 - 5 * daysOff : 15;
}

function whenReason(days: number): string {
  if (days === 0) return 'During shift';
  return `${plural(Math.abs(days), 'day')} ${days < 0 ? 'before' : 'after'} shift`;
}

/** The parts of an address or a name by which a receipt can show where it was written. */
const placesOf = remembered((owner: Shift | Hospital) =>
  [owner.location, 'name' in owner ? owner.name : undefined]
    .flatMap((text) => addressParts(text))
    .filter((part) => part.length >= 3)
    .map((name) => ({ name, form: keywordForm(name) })),
);

function wasUsedAt(
  hospital: Hospital,
  { id, merchant }: MatchedReceipt,
  context: MatchContext,
): boolean {
  const receiptIds = merchantHistory(context)(hospital.id).get(merchant.toLowerCase());
  return receiptIds !== undefined && receiptIds.size > (receiptIds.has(id) ? 1 : 0);
}

/** For each merchant, the receipts that shifts at a hospital hold. Only few hospitals are asked. */
const merchantHistory = remembered((context: MatchContext) => {
  const histories = new Map<Id, Map<string, Set<Id>>>();
  return (hospitalId: Id) => {
    let history = histories.get(hospitalId);
    if (!history) {
      history = new Map();
      histories.set(hospitalId, history);
      for (const shift of context.shifts) {
        if (hospitalIdForShift(shift, context.assignments) !== hospitalId) continue;
        for (const { receipt } of sharesByShift(context).get(shift.id) ?? []) {
          const merchant = receipt.merchant.toLowerCase();
          history.set(merchant, (history.get(merchant) ?? new Set()).add(receipt.id));
        }
      }
    }
    return history;
  };
});

function byNearness(a: Match, b: Match): number {
  return (
    Math.abs(a.days) - Math.abs(b.days) ||
    Date.parse(a.shift.start) - Date.parse(b.shift.start) ||
    compareText(a.shift.id, b.shift.id)
  );
}
