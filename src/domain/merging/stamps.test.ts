/*
 * Checks how edits of settings and of the profile get their times, and how those times decide
 * between two phones. The first test pins the text form by which stampSetting notices a change.
 * The next group passes stored stamps through nextEditStamp, stampSetting and stampProfile, and
 * the last joins two snapshots by their stamps. Some joins run again with the sides swapped,
 * because both phones must reach the same result whichever one is current.
 */
import { describe, expect, it, test } from 'vitest';
import { DEFAULT_FILTER_RULES } from '../calendar/default-filter-rules';
import { DEFAULT_AVAILABILITY_PROFILE } from '../records/availability-profile';
import { stableJson } from '../values/stable-json';
import { stampProfile } from './profile-stamp';
import { joinStampedSettings, nextEditStamp, stampSetting } from './setting-stamps';

const NOW = '2026-03-01T12:00:00.000Z';
/**
 * The last time that a JavaScript Date can hold; a millisecond later is no valid date.
 */
const LAST = '+275760-09-13T00:00:00.000Z';
const LATER = '2026-03-01T13:00:00.000Z';

test('stable JSON orders keys, leaves out absent fields and keeps the places of lists', () => {
  expect(stableJson({ b: 1, a: [1, undefined], 'ä"': null, gone: undefined })).toBe(
    '{"a":[1,null],"b":1,"ä\\"":null}',
  );
  // These have no JSON form of their own, yet a comparison still needs a text, so each becomes
  // 'null' instead of undefined.
  expect([undefined, () => 1, Number.NaN].map((value) => stableJson(value))).toEqual(
    Array.from({ length: 3 }, () => 'null'),
  );
});

describe('the stamp of an edit', () => {
  const profile = DEFAULT_AVAILABILITY_PROFILE;
  const afterLater = '2026-03-01T13:00:00.001Z';
  const cases: [string, unknown, unknown, string][] = [
    ['is now when nothing was edited yet', {}, profile, NOW],
    ['follows a stamp of a clock that is ahead', { taxHome: LATER }, profile, afterLater],
    ['follows an edit of this very moment', { taxHome: NOW }, profile, '2026-03-01T12:00:00.001Z'],
    ['follows the profile', {}, { ...profile, editedAt: LATER }, afterLater],
    ['passes over what is no time', { taxHome: 'soon', taxOptions: 7 }, null, NOW],
    ['ends with the last time there is', { taxHome: LAST }, profile, LAST],
  ];
  // The new stamp must beat the stored ones even if this phone's clock is behind: with
  // 13:00:00.000 stored and 12:00 as now, it becomes 13:00:00.001. Entries that don't parse as
  // times leave nothing to beat, which gives now.
  it.each(cases)('%s', (_case, settingStamps, availabilityProfile, stamp) => {
    expect(nextEditStamp({ settingStamps, availabilityProfile }, NOW)).toBe(stamp);
  });

  it('goes to a setting only when its shared part changed', () => {
    const stamps = { taxHome: NOW };
    const rules = { includeKeywords: ['er'], calendarIds: ['a'], autoAdd: { enabled: true } };
    const otherCalendars = { calendarIds: [], includeKeywords: ['er'] };
    // Calendars and autoAdd belong to the phone, so the shared parts match despite the different
    // field order. toBe demands the very same object, not just an equal one.
    expect(stampSetting(stamps, 'filterRules', rules, otherCalendars, LATER)).toBe(stamps);
    expect(
      stampSetting(stamps, 'filterRules', rules, { ...rules, includeKeywords: [] }, LATER),
    ).toEqual({ taxHome: NOW, filterRules: LATER });
  });

  it('goes to the profile only when its content changed', () => {
    const stored = { ...profile, editedAt: NOW };
    // A new visibility leaves the stamp at NOW, while a new specialty below moves it to LATER.
    expect(stampProfile(stored, { ...stored, visibility: 'anonymous' }, LATER)).toEqual({
      ...stored,
      visibility: 'anonymous',
    });
    expect(stampProfile(stored, { ...stored, specialty: 'urgent_care' }, LATER).editedAt).toBe(
      LATER,
    );
    // An editedAt that differs by itself is no edit, so the profile comes back without one.
    expect(stampProfile(profile, { ...profile, editedAt: LATER }, LATER)).toEqual(profile);
  });
});

describe('joining stamped settings', () => {
  it('takes each setting from the side that edited it last', () => {
    const current = {
      taxOptions: { mealMethod: 'actual' },
      billingIdentity: { name: 'Dr. Roe' },
      travelBufferHours: 4,
      reminderTemplate: { subject: 'Mine' },
      settingStamps: { taxOptions: NOW, billingIdentity: NOW, travelBufferHours: LATER },
    };
    const incoming = {
      taxOptions: { mealMethod: 'per_diem' },
      billingIdentity: null,
      travelBufferHours: 9,
      reminderTemplate: { subject: 'Theirs' },
      settingStamps: {
        taxOptions: LATER,
        billingIdentity: LATER,
        travelBufferHours: NOW,
        newSetting: LATER,
      },
    };
    const joined = {
      taxOptions: { mealMethod: 'per_diem' },
      billingIdentity: null,
      travelBufferHours: 4,
      settingStamps: { taxOptions: LATER, billingIdentity: LATER, travelBufferHours: LATER },
    };
    // Null with the later stamp counts as a value and clears the name. The template has no stamp
    // on either side and newSetting has no value, so both drop out, even from the joined stamps.
    expect(joinStampedSettings(current, incoming)).toEqual(joined);
    expect(joinStampedSettings(incoming, current)).toEqual(joined);
    expect(joinStampedSettings({ taxHome: {} }, {})).toEqual({});
  });

  it('decides ties alike on both phones', () => {
    const buffer = (travelBufferHours: number, stamp: string) => ({
      travelBufferHours,
      settingStamps: { travelBufferHours: stamp },
    });
    const one = buffer(4, NOW);
    // The same millisecond as NOW, written differently. The stamps' texts then decide: 'Z' sorts
    // after '.', so this side wins although its value, 1, is the smaller.
    const sameTime = buffer(1, '2026-03-01T12:00:00Z');
    const sameStamp = buffer(9, NOW);
    for (const [a, b, winner] of [
      [one, sameTime, sameTime],
      [one, sameStamp, sameStamp],
    ] as const) {
      expect(joinStampedSettings(a, b)).toEqual(winner);
      expect(joinStampedSettings(b, a)).toEqual(winner);
    }
  });

  it("keeps this phone's own calendars", () => {
    const incoming = {
      filterRules: { includeKeywords: ['er'], calendarIds: ['theirs'], autoAdd: { enabled: true } },
      settingStamps: { filterRules: LATER },
    };
    const current = { filterRules: { includeKeywords: [], calendarIds: ['mine'] } };
    // The unstamped current side loses the keywords but keeps its calendars. The incoming autoAdd
    // is dropped, and as this phone has none, the field stays absent.
    expect(joinStampedSettings(current, incoming).filterRules).toEqual({
      includeKeywords: ['er'],
      calendarIds: ['mine'],
    });
    expect(joinStampedSettings({}, incoming).filterRules).toEqual({
      includeKeywords: ['er'],
      calendarIds: DEFAULT_FILTER_RULES.calendarIds,
    });
  });
});
