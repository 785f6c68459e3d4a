/*
 * Puts lists of titles through both inferShift and isOnCall, so that the type suggested for an
 * event and the answer for a shift's title can't drift apart. Each list stands for one outcome:
 * work, call, or call that the user must be asked about.
 */
import { expect, it } from 'vitest';
import { inferShift } from '../calendar/detection/infer-shift';
import { calendarEvent, detectionContext } from '../calendar/detection/test-fixtures';
import { isOnCall } from './one-job';

const typeOf = (title: string) => inferShift(calendarEvent({ title }), detectionContext()).type;

/**
 * “ICU – non‑call” holds an en dash and a non-breaking hyphen, which readTitle turns into plain
 * hyphens; retyped, it would no longer test that.
 */
const WORK = `No Call | non-call | ICU – non‑call | not on call | no overnight call | w/o call
  no ICU call | no call or backup | without home call | pre-call | Post-Call clinic | off call
  post overnight call | call-free | On call: no 7a-7p | ON CALL (NO) | no backup | no_call
  House call visits | Call-in shift | Call-back shift | no nights | no OB/GYN call | excl. call
  no home or in-house call | no nights, weekends or call | Post 24 hr call | On-call room 4`;
/**
 * “No. 1 call” stays call because NO_CALL wants a blank or hyphen right after “no”.
 */
const CALL = `GI call | ONCALL | Call - no backup | On call - no clinic | Call w/o clinic
  After hours call | In-house call | Non-trauma call | No. 1 call | Call no. 2 | 24h call
  Call in Tulsa | On call in ICU | Night call | Call (night) | day/night call | ED (call)
  1st call/2nd call | 1st/backup call | Primary + backup call | Call/Backup
  Gen Surg (call 24h) | Call (ICU)
  ICU/CCU call | Trauma & ACS call | GI rounds, call`;
const UNSURE = `GI rounds + call | Clinic/home call | ICU w/ call | ICU (w/call) | Call & rounds
  Clinic; call 5p | ED (call Amy) | ED [CALL AMY] | Days + call | ICU + night call | Call + ICU
  GI with weekend call | GI w/ ER call | House calls and call | No call Fri, call Sat
  Hospitalist, no call (call 555-0100) | Hospitalist incl. call | Clinic, then call
  Mercy ED: questions? Call 555-555-0100`;
/**
 * A bar or line break ends a title, so none listed here can contain one.
 */
const titles = (list: string) => list.split(/\s*[|\n]\s*/);

it.each(titles(WORK))('“%s” is work', (title) => {
  // With call ruled out, the start time decides the type.
  expect(typeOf(title)).toMatchObject({ value: 'night', reason: 'Starts 7 PM, a night shift' });
  expect(isOnCall({ title })).toBe(false);
});

it.each(titles(CALL))('“%s” is call', (title) => {
  expect(typeOf(title)).toMatchObject({ value: 'call', needsReview: false });
  expect(isOnCall({ title })).toBe(true);
});

it.each(titles(UNSURE))('whether all of “%s” is call, is asked', (title) => {
  expect(typeOf(title)).toEqual({
    value: 'call',
    confidence: 0.6,
    needsReview: true,
    reason: 'Title says “call” beside work: is all of it on call?',
  });
  // Unsure titles don't count as call until the type says so.
  expect(isOnCall({ title })).toBe(false);
  expect(isOnCall({ title, type: 'call' })).toBe(true);
});
