import { z } from 'zod';
import type { CalendarEvent } from '../../records/calendar-event';
import type { EventAvailabilityRules } from '../../records/shift-filter';
import { containsKeywordForm, keywordForm } from '../../text/keywords';
import { rememberedByText } from '../../values/remembered';
import type { DetectionContext } from './detection-context';
import { matchesIgnorePattern } from './ignore-patterns';
import { keywordsIn } from './keyword-search';

/** Why an event can't be a shift, whatever else speaks for it. */
export const DetectionVetoSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('cancelled') }),
  z.object({ kind: z.literal('calendarNotSelected') }),
  z.object({ kind: z.literal('ignored') }),
  z.object({ kind: z.literal('markedFree') }),
  z.object({ kind: z.literal('excludedKeyword'), keyword: z.string() }),
  z.object({
    kind: z.literal('durationOutOfBounds'),
    hours: z.number(),
    minHours: z.number(),
    maxHours: z.number(),
  }),
]);
export type DetectionVeto = z.infer<typeof DetectionVetoSchema>;

export function skipsAsFree(event: CalendarEvent, rules: EventAvailabilityRules): boolean {
  return rules.skipFreeEvents && event.availability === 'free';
}

// Calendars keep what was called off under such a title, and some feeds give it no other sign. In
// "ED shift, Lee cancelled" it was the colleague who did.
const CALLED_OFF = /^\W*cancell?ed\b|[^\w\s]\s*cancell?ed\W*$/;

const isCalledOffTitle = rememberedByText((title) => CALLED_OFF.test(keywordForm(title)));

/**
 * Whether an event that its calendar still lists says that nobody will work there, or not the user:
 * Google also keeps the invitations that the user declined.
 */
export function saysItIsOff({ raw, title }: Pick<CalendarEvent, 'raw' | 'title'>): boolean {
  return raw?.responseStatus === 'declined' || isCalledOffTitle(title);
}

/** What colleagues are away for: "vacation coverage" is work. */
const ABSENCES = new Set(['cme', 'conference', 'leave', 'pto', 'vacation']);

/** The first reason that rules an event out; the user reads only this one. */
export function vetoOf(
  event: CalendarEvent,
  hours: number,
  { rules, ignorePatterns, availabilityRules }: DetectionContext,
): DetectionVeto | undefined {
  const title = keywordForm(event.title);
  if (event.status === 'cancelled' || saysItIsOff(event)) return { kind: 'cancelled' };
  if (rules.calendarIds.length > 0 && !rules.calendarIds.includes(event.calendarId)) {
    return { kind: 'calendarNotSelected' };
  }
  if (matchesIgnorePattern(event, ignorePatterns)) return { kind: 'ignored' };
  if (skipsAsFree(event, availabilityRules)) return { kind: 'markedFree' };

  const isCovered = (word: string) =>
    ABSENCES.has(keywordForm(word)) && containsKeywordForm(title, `${keywordForm(word)} coverage`);
  const keyword = keywordsIn(title, rules.excludeKeywords).find((word) => !isCovered(word));
  if (keyword !== undefined) return { kind: 'excludedKeyword', keyword };

  const { minDurationHours: minHours, maxDurationHours: maxHours } = rules;
  if (!event.allDay && (hours < minHours || hours > maxHours)) {
    return { kind: 'durationOutOfBounds', hours, minHours, maxHours };
  }
  return undefined;
}
