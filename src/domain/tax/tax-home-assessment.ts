/*
 * Rates how well the user's answers support having a tax home. assessTaxHome gathers the answered
 * questions and the work locations over one year, lets statusOf pick the status, and looks up
 * label and summary by it. Three of the questions are factors that decide the status; the other
 * two can only lower it from strong to at risk. The question list drives everything, so a changed
 * `factor` flag changes the rating as well as the counts.
 */
import type { TaxHomeAnswers, TaxHomeQuestionId } from '../records/tax-home-record';
import { isLocationOverOneYear, type WorkLocationTime } from './one-year-rule';

// Only who has a tax home can be away from it. Publication 463 of the IRS tells by three factors
// whether someone has one.

export type TaxHomeQuestion = {
  id: TaxHomeQuestionId;
  /** One of the three factors. */
  factor: boolean;
  question: string;
  help: string;
  /** What each answer says about the tax home. */
  yes: string;
  /**
   * The field names `yes` and `no` equal the answer values, so an answer serves directly as the
   * key to its explanation.
   */
  no: string;
};

/**
 * Explanations come out in this order, whatever order the user answered in. The thresholds in
 * statusOf assume exactly three entries with `factor: true`.
 */
export const TAX_HOME_QUESTIONS: readonly TaxHomeQuestion[] = [
  {
    id: 'works_near_home',
    factor: true,
    question: 'Do you do some of your work near your main home and sleep there while doing it?',
    help: 'For example, shifts at a hospital within commuting distance, or practice-related work done from home.',
    yes: 'You work in the area of your main home and live there while doing so (factor 1 met).',
    no: 'You do no work near your main home (factor 1 not met).',
  },
  {
    id: 'duplicate_expenses',
    factor: true,
    question: 'Do you keep paying for your main home while you also pay for lodging on assignment?',
    help: 'Rent or mortgage, utilities and upkeep that continue while you are away.',
    yes: 'Your main-home costs are duplicated while you travel (factor 2 met).',
    no: 'Your main-home costs are not duplicated while you travel (factor 2 not met).',
  },
  {
    id: 'kept_home_ties',
    factor: true,
    question: 'Have you kept your home area: family live there or you often stay there?',
    help: 'The IRS asks whether you have abandoned the area of your historical place of lodging.',
    yes: 'You have not abandoned your home area (factor 3 met).',
    no: 'You no longer have family in or often stay in your home area (factor 3 not met).',
  },
  {
    id: 'pays_fair_share',
    factor: false,
    question: 'Do you pay a real share of your main home costs, not a token amount to family?',
    help: 'Living rent-free, or paying family well below market, usually means nothing is duplicated.',
    yes: 'You pay a real share of your main home costs.',
    no: 'Staying rent-free or for a token amount usually means there are no duplicated living costs.',
  },
  {
    id: 'returns_home',
    factor: false,
    question: 'Do you return to your main home between assignments?',
    help: 'Regular returns show it is still where you live.',
    yes: 'You return to your main home between assignments.',
    no: 'Rarely returning home weakens the claim that it is still your main home.',
  },
];

/**
 * From all factors met down to too few; `incomplete` means that a factor has no answer yet,
 * whatever the others say.
 */
export type TaxHomeStatus = 'strong' | 'at_risk' | 'itinerant' | 'incomplete';

export const TAX_HOME_STATUS_LABELS: Readonly<Record<TaxHomeStatus, string>> = {
  strong: 'Strong',
  at_risk: 'At risk',
  itinerant: 'Itinerant',
  incomplete: 'Not assessed',
};

const SUMMARIES: Readonly<Record<TaxHomeStatus, string>> = {
  strong: 'You meet all three IRS factors, so travel away from your tax home is likely deductible.',
  at_risk:
    'Your tax home depends on the facts and circumstances. Keep strong evidence and review it with a tax professional.',
  itinerant:
    'You likely have no tax home: you are treated as itinerant, and travel, lodging and meals are not deductible.',
  incomplete: 'Answer the three core questions to see your tax-home status.',
};

export type TaxHomeAssessment = {
  status: TaxHomeStatus;
  label: string;
  summary: string;
  /**
   * From 0 to 3: a yes to a question that is no factor does not count here.
   */
  factorsMet: number;
  /**
   * Counts answers to all questions, factors or not, so it can exceed `factorsMet` even when every
   * answer is yes.
   */
  answered: number;
  /** How many there are to answer. */
  questions: number;
  explanations: string[];
};

/**
 * Without locations the rating rests on the answers alone.
 */
export function assessTaxHome(
  answers: TaxHomeAnswers,
  locations: readonly WorkLocationTime[] = [],
): TaxHomeAssessment {
  // Drops unanswered questions, which the lookup of explanations below relies on: it takes each
  // remaining question to have an answer.
  const answered = TAX_HOME_QUESTIONS.filter(({ id }) => answers[id]);
  const overOneYear = locations.filter(isLocationOverOneYear);
  // One location over a year is enough; further ones add explanations but do not change the
  // status.
  const status = statusOf(answers, overOneYear.length > 0);
  return {
    status,
    label: TAX_HOME_STATUS_LABELS[status],
    summary: SUMMARIES[status],
    factorsMet: answered.filter(({ id, factor }) => factor && answers[id] === 'yes').length,
    answered: answered.length,
    questions: TAX_HOME_QUESTIONS.length,
    explanations: [
      ...answered.map((question) => question[answers[question.id]!]),
      ...overOneYear.map(
        ({ label }) =>
          `${label} is at or expected past one year, so that location is likely no longer temporary.`,
      ),
    ],
  };
}

/**
 * The order of the checks matters: missing factors first, then too few met, and doubts last. A
 * long stay therefore never turns an itinerant result into at risk.
 */
function statusOf(answers: TaxHomeAnswers, isOverOneYear: boolean): TaxHomeStatus {
  // Keeps undefined for questions without an answer, so that the check for missing factors can
  // find them.
  const answersTo = (factor: boolean) =>
    TAX_HOME_QUESTIONS.filter((question) => question.factor === factor).map(
      ({ id }) => answers[id],
    );
  const factors = answersTo(true);
  if (factors.includes(undefined)) return 'incomplete';
  const met = factors.filter((answer) => answer === 'yes').length;
  // With 0 or 1 factor met, good answers to the other questions do not help.
  if (met < 2) return 'itinerant';
  // Three factors met are still doubtful after a "no" to either other question. Leaving those
  // unanswered does no harm, since only "no" is looked for.
  const isDoubtful = met === 2 || answersTo(false).includes('no') || isOverOneYear;
  return isDoubtful ? 'at_risk' : 'strong';
}
