import type { Assignment } from '../records/assignment';
import type { CandidateShift } from '../records/candidate-shift';
import type { Hospital } from '../records/hospital';
import type { Shift } from '../records/shift';

// Records for tests that deal with shifts. Local times are those of Chicago, where the tests run.

const CREATED = { createdAt: '2026-01-01T12:00:00.000Z', updatedAt: '2026-01-01T12:00:00.000Z' };

/** The instant of a local time such as "2026-03-05 19:00". */
export function local(time: string): string {
  return new Date(time.replace(' ', 'T')).toISOString();
}

export function shiftOf(
  id: string,
  start: string,
  end: string,
  fields: Partial<Shift> = {},
): Shift {
  const times = { start: local(start), end: local(end) };
  return { id, ...CREATED, title: 'ED shift', ...times, source: 'manual', ...fields };
}

/** A shift made from an all-day event, with the midnights of the place where it was synced. */
export function allDayShiftOf(
  id: string,
  [startDate, endDateExclusive]: [string, string],
  offset: string,
  fields: Partial<Shift> = {},
): Shift {
  const start = `${startDate}T00:00:00${offset}`;
  const end = `${endDateExclusive}T00:00:00${offset}`;
  const sourceDates = { startDate, endDateExclusive };
  return { ...shiftOf(id, start, end), source: 'google', sourceDates, ...fields };
}

export function candidateOf(
  id: string,
  start: string,
  end: string,
  fields: Partial<CandidateShift['event']> = {},
): CandidateShift {
  return {
    id,
    event: {
      provider: 'google',
      externalId: `event-${id}`,
      calendarId: 'work',
      title: 'ED shift',
      start: local(start),
      end: local(end),
      allDay: false,
      status: 'confirmed',
      updated: CREATED.createdAt,
      ...fields,
    },
    score: 0.8,
    reasons: [],
    status: 'pending',
    discoveredAt: CREATED.createdAt,
  };
}

export function hospitalOf(id: string, fields: Partial<Hospital> = {}): Hospital {
  return { id, ...CREATED, name: `Hospital ${id}`, ...fields };
}

export function assignmentOf(id: string, fields: Partial<Assignment> = {}): Assignment {
  return {
    id,
    ...CREATED,
    hospitalId: 'alder',
    title: `Block ${id}`,
    startDate: '2026-03-01',
    endDate: '2026-03-31',
    status: 'active',
    ...fields,
  };
}
