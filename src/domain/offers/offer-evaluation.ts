import { payUnitsForHours } from '../billing/pay';
import { sumCents } from '../money/sums';
import type { UsState } from '../places/us-states';
import { NOT_TAX_ADVICE } from '../printing/disclaimers';
import { offerDays, offerState, type OfferInput } from '../records/offer';
import { irsRateCentsPerMile, mileageRateNotes } from '../tax/mileage';
import { perDiemSummary } from '../tax/per-diem';
import { timesCents, toCents, type Cents } from '../values/cents';
import type { Id } from '../values/id';
import type { ExpenseHistory } from './expense-history';

// What an offer really pays, once the user has paid what it doesn't cover.

export const OFFER_DISCLAIMER = `${NOT_TAX_ADVICE} Out-of-pocket costs are estimates from your offer, your past receipts, GSA per diem and the IRS mileage rate; state income tax is flagged, not deducted.`;

/** In the order in which they are listed. */
export const OFFER_EXPENSE_KINDS = [
  'travel',
  'lodging',
  'rental_car',
  'meals',
  'malpractice',
] as const;
export type OfferExpenseKind = (typeof OFFER_EXPENSE_KINDS)[number];

export const OFFER_EXPENSE_LABELS: Readonly<Record<OfferExpenseKind, string>> = {
  travel: 'Travel',
  lodging: 'Lodging',
  rental_car: 'Rental car',
  meals: 'Meals',
  malpractice: 'Malpractice',
};

/** Where the amount of a cost comes from. */
export const OFFER_COST_SOURCE_LABELS = {
  covered: 'Covered',
  offer: 'Your quote',
  history: 'Your past receipts',
  default: 'Rough default',
  gsa: 'GSA per diem',
  irs: 'IRS mileage rate',
  missing: 'Not entered',
} as const;
export type OfferCostSource = keyof typeof OFFER_COST_SOURCE_LABELS;

type Cost = { cents: Cents; source: OfferCostSource };

export type OfferExpense = Cost & { kind: OfferExpenseKind; label: string };

export type OfferEvaluation = {
  offerId: Id;
  /** For the shifts, without call and stipend. */
  payCents: Cents;
  callCents: Cents;
  stipendCents: Cents;
  grossCents: Cents;
  /** Who drives there has no rental car among them. */
  expenses: OfferExpense[];
  expensesCents: Cents;
  /** May be below 0. */
  netCents: Cents;
  /** Call hours included. */
  workedHours: number;
  awayDays: number;
  grossPerHourCents: Cents;
  netPerHourCents: Cents;
  netPerAwayDayCents: Cents;
  /** Says which year's mileage rate counted, for want of a newer one. */
  rateNotes: string[];
  /** Absent where the state isn't known. It is only pointed out, never deducted. */
  stateTax?: { state: UsState; taxesWages: boolean };
};

/** What counts where neither the offer nor the user's past says more. */
export const DEFAULT_OFFER_COSTS = {
  /** The round trip. */
  airfareCents: 45_000,
  lodgingNightlyCents: 15_000,
  rentalDailyCents: 6_000,
} as const;

// prettier-ignore
export const NO_WAGE_TAX_STATES: readonly UsState[] = [
  'AK', 'FL', 'NV', 'NH', 'SD', 'TN', 'TX', 'WA', 'WY',
];

export function evaluateOffer(
  offer: OfferInput & { id: Id },
  history: ExpenseHistory,
): OfferEvaluation {
  const { rateCents, unit, shiftCount, shiftHours, callHours = 0, stipendCents = 0 } = offer;
  const payCents = timesCents(rateCents, payUnitsForHours(shiftHours, unit) * shiftCount);
  const callCents = timesCents(offer.callRateCents ?? 0, callHours);
  const grossCents = payCents + callCents + stipendCents;
  const expenses = offerExpenses(offer, history);
  const expensesCents = sumCents(expenses.map(({ cents }) => cents));
  const netCents = grossCents - expensesCents;
  const workedHours = shiftCount * shiftHours + callHours;
  const awayDays = offerDays(offer);
  const state = offerState(offer);
  return {
    offerId: offer.id,
    payCents,
    callCents,
    stipendCents,
    grossCents,
    expenses,
    expensesCents,
    netCents,
    workedHours,
    awayDays,
    grossPerHourCents: centsPer(grossCents, workedHours),
    netPerHourCents: centsPer(netCents, workedHours),
    netPerAwayDayCents: centsPer(netCents, awayDays),
    rateNotes: expenses.some(({ source }) => source === 'irs')
      ? mileageRateNotes([offer.startDate])
      : [],
    ...(state && { stateTax: { state, taxesWages: !NO_WAGE_TAX_STATES.includes(state) } }),
  };
}

/**
 * The offer with the highest net rate, if one is ahead of all others. While one of its own costs is
 * unknown, it may only seem to be.
 */
export function bestOfferId(evaluations: readonly OfferEvaluation[]): Id | undefined {
  const [first, second] = [...evaluations].sort((a, b) => b.netPerHourCents - a.netPerHourCents);
  if (!first || !second || first.netPerHourCents === second.netPerHourCents) return undefined;
  return first.expenses.some(({ source }) => source === 'missing') ? undefined : first.offerId;
}

function centsPer(cents: Cents, count: number): Cents {
  return count > 0 ? toCents(cents / count) : 0;
}

function offerExpenses(offer: OfferInput, history: ExpenseHistory): OfferExpense[] {
  const { covered } = offer;
  const { lodging, rental_car: rental = 0, ground = 0 } = history.dailyCents;
  const rough = DEFAULT_OFFER_COSTS;
  const unlessCovered = (isCovered: boolean, cost: Cost): Cost =>
    isCovered ? { cents: 0, source: 'covered' } : cost;
  const daily = ({ cents, source }: Cost): Cost => ({ cents: cents * offerDays(offer), source });
  const rentalCost = daily(
    estimate(offer.rentalDailyCents, rental + ground, rough.rentalDailyCents),
  );

  const costs: Readonly<Record<OfferExpenseKind, Cost | undefined>> = {
    travel: unlessCovered(covered.travel, travelCost(offer, history)),
    lodging: unlessCovered(
      covered.lodging,
      daily(estimate(offer.lodgingNightlyCents, lodging, rough.lodgingNightlyCents)),
    ),
    rental_car:
      offer.travelMode === 'fly' ? unlessCovered(covered.rentalCar, rentalCost) : undefined,
    meals: mealsCost(offer, history),
    malpractice: unlessCovered(covered.malpractice, estimate(offer.malpracticeCents)),
  };
  return OFFER_EXPENSE_KINDS.flatMap((kind) => {
    const cost = costs[kind];
    return cost ? [{ kind, label: OFFER_EXPENSE_LABELS[kind], ...cost }] : [];
  });
}

/** Whether a past figure is a price of such a thing: one taxi in two weeks is no rental car. */
export function isLikelyPrice(past: Cents, rough: Cents): boolean {
  return 5 * past >= rough;
}

/** What the offer says, even if that is nothing; else what it used to cost; else a rough figure. */
function estimate(quoted?: Cents, past?: Cents, rough: Cents = 0): Cost {
  if (quoted !== undefined) return { cents: quoted, source: 'offer' };
  if (past && isLikelyPrice(past, rough)) return { cents: past, source: 'history' };
  return rough === 0 ? MISSING : { cents: rough, source: 'default' };
}

const MISSING: Cost = { cents: 0, source: 'missing' };

function travelCost(offer: OfferInput, { airfarePerTripCents }: ExpenseHistory): Cost {
  const { travelMode, airfareCents, driveMiles, startDate } = offer;
  if (travelMode === 'fly') {
    return estimate(airfareCents, airfarePerTripCents, DEFAULT_OFFER_COSTS.airfareCents);
  }
  if (!driveMiles) return MISSING;
  return { cents: timesCents(irsRateCentsPerMile(startDate), 2 * driveMiles), source: 'irs' };
}

function mealsCost(offer: OfferInput, { dailyCents }: ExpenseHistory): Cost {
  if (dailyCents.meals) {
    return { cents: dailyCents.meals * offerDays(offer), source: 'history' };
  }
  const allowance = perDiemSummary({ ...offer, perDiem: { enabled: true } }, offer);
  return { cents: allowance?.totalCents ?? 0, source: 'gsa' };
}
