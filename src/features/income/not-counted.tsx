/*
 * Tells the user which shifts of a period the income leaves out, with one callout for each reason,
 * and takes them to where it can be settled. The counts come from the summary and decide which
 * callouts appear. A tap doesn't use the summary's counts: it reads the store again and looks up
 * the earliest shift with that reason. Once that shift is settled and the summary recomputed, the
 * next tap leads to the following one.
 */
import { router } from 'expo-router';
import { unansweredWithin, type UnansweredShifts } from '@/domain/billing/counted-shifts';
import type { IncomeSummary } from '@/domain/billing/income-summary';
import type { ShiftPay } from '@/domain/billing/pay';
import { periodShifts } from '@/domain/billing/priced-shifts';
import type { Period } from '@/domain/dates/periods';
import { pathTo } from '@/domain/paths';
import { compareText } from '@/domain/text/compare-text';
import { keepHyphens, plural } from '@/domain/text/phrases';
import { clock } from '@/platform/clock';
import { selectIncomeRecords } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { Callout } from '@/ui/components/callout';
import { openRate, openToAssign } from '../assignments/open-assignment';

/** Wages are no income here, and would wait for an invoice. */
const SET_RATE = keepHyphens('Set a rate on the assignment. Pay that a W-2 reports needs none.');

/** Says which shifts the income leaves out. Each note leads to the first of them, until none is left. */
export function NotCounted({ summary }: { summary: IncomeSummary }) {
  const { period, unpricedShifts, shiftsWithoutHours, unanswered } = summary;
  // Each count has a text of its own for one shift, since the verb and the pronoun change along
  // with the noun: "was cancelled … remove it" against "were cancelled … remove them".
  const { calledOff, unconfirmed, unsigned } = unanswered;
  const { label } = period;
  return (
    <>
      {calledOff > 0 ? (
        <Callout
          tone="info"
          body={
            calledOff === 1
              ? `1 shift in ${label} was cancelled in your calendar and isn’t counted. Keep or remove it.`
              : `${plural(calledOff, 'shift')} in ${label} were cancelled in your calendar and aren’t counted. Keep or remove them.`
          }
          onPress={() => openFirstUnanswered(period, 'calledOff')}
        />
      ) : null}
      {unconfirmed > 0 ? (
        <Callout
          tone="info"
          body={
            unconfirmed === 1
              ? `1 shift in ${label} waits for your confirmation and isn’t counted.`
              : `${plural(unconfirmed, 'shift')} in ${label} wait for your confirmation and aren’t counted.`
          }
          onPress={() => openFirstUnanswered(period, 'unconfirmed')}
        />
      ) : null}
      {unsigned > 0 ? (
        <Callout
          tone="info"
          body={
            unsigned === 1
              ? `1 shift in ${label} is missing from its approved timesheet and isn’t counted. Reopen the timesheet or remove the shift.`
              : `${plural(unsigned, 'shift')} in ${label} are missing from their approved timesheets and aren’t counted. Reopen the timesheets or remove the shifts.`
          }
          onPress={() => openFirstUnanswered(period, 'unsigned')}
        />
      ) : null}
      {unpricedShifts > 0 ? (
        <Callout
          tone="info"
          body={
            unpricedShifts === 1
              ? `1 shift in ${label} has no pay rate and isn’t counted. ${SET_RATE}`
              : `${plural(unpricedShifts, 'shift')} in ${label} have no pay rate and aren’t counted. ${SET_RATE}`
          }
          onPress={() => openFirst(period, ['assignment', 'rate'])}
        />
      ) : null}
      {shiftsWithoutHours > 0 ? (
        <Callout
          tone="info"
          body={
            shiftsWithoutHours === 1
              ? `1 shift in ${label} has no hours and isn’t counted. Enter its times on the shift.`
              : `${plural(shiftsWithoutHours, 'shift')} in ${label} have no hours and aren’t counted. Enter their times on the shifts.`
          }
          onPress={() => openFirst(period, ['hours'])}
        />
      ) : null}
    </>
  );
}

/** Opens the first such shift, whose page asks about it. */
function openFirstUnanswered(period: Period, answer: keyof UnansweredShifts): void {
  // Runs on a tap, outside rendering, so it reads the state directly instead of through a hook.
  // The answer is a key of the grouped result and picks the list that the callout has counted.
  const shifts = unansweredWithin(period, selectIncomeRecords(useStore.getState()))[answer];
  // Sorts a copy, so the list that the domain function returned keeps its order. An empty list
  // leaves the first one undefined, and the tap then does nothing.
  const [first] = [...shifts].sort((a, b) => compareText(a.start, b.start));
  if (first) router.push(pathTo('shift', first.id));
}

/** Opens where the first such shift gets what it lacks. */
function openFirst(period: Period, missing: readonly ShiftPay['lacks'][]): void {
  const records = selectIncomeRecords(useStore.getState());
  // The present moment goes into the split between worked and booked shifts. Both halves are
  // joined again below, so that a shift ahead which lacks something is found as well.
  const { worked, booked } = periodShifts(period, records, clock.now().getTime());
  // The filter drops shifts that lack nothing before it compares reasons. The callout on missing
  // rates asks for two of them, "assignment" and "rate", since either one leaves a shift without a
  // price.
  const [first] = [...worked, ...booked]
    .filter(({ lacks }) => lacks && missing.includes(lacks))
    .sort((a, b) => compareText(a.shift.start, b.shift.start));
  if (!first) return;
  const { shift, assignment, lacks } = first;
  // Picks the page by what is missing. Without hours, the shift itself opens for editing. Without
  // a rate, its assignment opens at the rate. A shift that has no assignment reaches the last
  // branch, where it has to be given one first.
  if (lacks === 'hours') router.push(pathTo('shift', shift.id, 'edit'));
  else if (assignment) openRate(assignment.id);
  else openToAssign(shift);
}
