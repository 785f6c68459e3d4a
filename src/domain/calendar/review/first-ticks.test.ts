/*
 * Runs `firstTicks` on small reviews and compares the ids that it ticks. The candidates share one
 * score, 0.5, and sorting is stable, so they are judged in the order in which they are listed.
 */
import { expect, it } from 'vitest';
import type { CandidateShift } from '../../records/candidate-shift';
import { calendarEvent } from '../detection/test-fixtures';
import { candidateToShift } from './candidates';
import { firstTicks } from './first-ticks';

it('ticks no event that tells only of time off', () => {
  const titles = ['Post Call OFF', 'Post-call', 'OFF', 'Weekend off 7a-7p', 'Day off (2)'];
  const work = ['Post call clinic', 'ICU, no call', 'Off-site ED', 'Day', '7a-7p', '7 on / 7 off'];
  const candidates = [...titles, ...work].map((title, day): CandidateShift => {
    // Each title gets a day of its own, March 10 to 20, so that no two events overlap and only the
    // words decide.
    const [start, end] = [13, 23].map((hour) => `2026-03-${day + 10}T${hour}:00:00.000Z`);
    const event = calendarEvent({ externalId: title, title, start, end });
    return { id: title, event, score: 0.5, reasons: [], status: 'pending', discoveredAt: start! };
  });
  // The ids are the titles, so the result reads as the list of work, in its order.
  expect([...firstTicks(candidates, [])]).toEqual(work);
});

function candidateOf(id: string, title: string): CandidateShift {
  const times = { start: '2026-03-10T13:00:00.000Z', end: '2026-03-11T01:00:00.000Z' };
  const event = calendarEvent({ externalId: id, title, ...times });
  return { id, event, score: 0.5, reasons: [], status: 'pending', discoveredAt: times.start };
}

it('ticks no new event of a shift that the user has kept when its first one was called off', () => {
  const calledOff = candidateToShift(candidateOf('first', 'ER day'), '2026-03-01T12:00:00.000Z');
  const kept = {
    ...calledOff,
    sourceState: 'cancelled',
    keptAt: '2026-03-02T12:00:00.000Z',
  } as const;
  const again = [candidateOf('second', 'ER day')];
  // The new event has the title and hours of both shifts. Only `sourceState` and `keptAt` tell
  // `kept` from `calledOff`, and they decide whether the event is ticked.
  expect([...firstTicks(again, [kept])]).toEqual([]);
  expect([...firstTicks(again, [calledOff])]).toEqual(['second']);
});

it('ticks no event at the very hours of a shift at its hospital, whatever it is called by now', () => {
  const hospitalId = { value: 'mercy', confidence: 1, needsReview: false, reason: '' };
  const [worked, renamed] = ['D1', 'Day 7a-7p'].map((title) => ({
    ...candidateOf(title, title),
    inference: { hospitalId },
  }));
  const shift = candidateToShift(worked!, '2026-03-01T12:00:00.000Z');
  expect([...firstTicks([renamed!], [shift])]).toEqual([]);
  // The same hours at another hospital are a different job, so the event is ticked.
  expect([...firstTicks([renamed!], [{ ...shift, hospitalId: 'hillcrest' }])]).toHaveLength(1);
});
