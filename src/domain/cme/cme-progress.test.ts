/*
 * Follows a licence from its renewal cycle through the hours that count to the summary line and
 * the reminders. Test records go through cmeProgress or cmeLicenseProgress against the real rule
 * table, so an edit to the rows of the states used here can change the expected numbers. The
 * reminder tests feed the result of cmeProgress into cmeReminders, as both steps are needed to get
 * a message.
 */
import { describe, expect, it, test } from 'vitest';
import type { Credential } from '../records/credential';
import { cmeCycle, cmeLicenseProgress, cmeProgress, cmeProgressText } from './cme-progress';
import { cmeReminders } from './cme-reminders';
import { activityOf, deaOf, licenseOf } from './test-records';

/**
 * Lies inside the default licence's cycle, 2024-09-01 to 2026-08-31, so that a day can be too
 * early, countable or still to come.
 */
const TODAY = '2026-03-10';

describe('the renewal cycle', () => {
  // The start is the end minus the years, plus a day. Three years before 2028-02-29 gives
  // 2025-02-28, hence March 1. A null length falls back to two years.
  it.each([
    ['2026-08-31', 2, '2024-09-01'],
    // There is no February 29 to follow.
    ['2028-02-29', 3, '2025-03-01'],
    ['2028-02-29', 4, '2024-03-01'],
    ['2026-08-31', null, '2024-09-01'],
  ])('that ends on %s after %s years begins on %s', (expiresOn, cycleYears, from) => {
    // toEqual ignores keys that are undefined, so renewedOn needs no mention.
    expect(cmeCycle({ expiresOn }, { cycleYears }, TODAY)).toEqual({
      from,
      to: expiresOn,
      anchored: true,
      lengthKnown: cycleYears !== null,
    });
  });

  // With no rule either, the default of two years applies, and lengthKnown is false.
  it('ends today for a licence without an expiry date', () => {
    expect(cmeCycle({}, undefined, '2026-05-10')).toEqual({
      from: '2024-05-11',
      to: '2026-05-10',
      anchored: false,
      lengthKnown: false,
    });
  });
});

describe('what counts toward a licence', () => {
  it('is what was done in its cycle, newest first', () => {
    const { activities, ...progress } = cmeLicenseProgress(
      licenseOf(),
      [
        activityOf('2024-08-31', 40),
        activityOf('2024-09-01', 0.1),
        activityOf(TODAY, 0.2, { category: 'aoa_1a' }),
        activityOf('2025-01-01', 10, { category: 'aoa_1b' }),
        // Booked, and may still fall through.
        activityOf('2026-03-11', 40),
      ],
      TODAY,
    );
    // The first and last records are each one day outside: August 31 precedes the cycle, and March
    // 11 is after today.
    expect(activities.map(({ completedOn }) => completedOn)).toEqual([
      TODAY,
      '2025-01-01',
      '2024-09-01',
    ]);
    // 0.2 + 0.1 isn't exactly 0.3 in floating point, so the sums must be rounded. The 10 hours of
    // aoa_1b count toward the total but not toward Category 1.
    expect(progress).toMatchObject({
      doneHours: 10.3,
      requiredHours: 50,
      remainingHours: 39.7,
      category1Hours: 0.3,
      requiredCategory1Hours: 50,
    });
  });

  // An activity tagged with two topics gives its full 2 hours to both; they aren't split.
  it('is for a topic what its own span holds, each activity with all its credits', () => {
    const topics = ['hiv_aids', 'end_of_life'] as const;
    const hours = (state: 'CT' | 'MA', days: string[]) =>
      cmeLicenseProgress(
        licenseOf({ state }),
        days.map((day) => activityOf(day, 2, { topics: [...topics] })),
        TODAY,
      ).mandates.find(({ mandate }) => topics.some((topic) => topic === mandate.topic));
    // Every six years, and once in a life.
    expect(hours('CT', ['2020-08-31', '2020-09-01'])).toMatchObject({ doneHours: 2, met: true });
    // A mandate met once has no first day, so 1999 counts, but the course booked for tomorrow
    // doesn't.
    expect(hours('MA', ['1999-01-01', '2026-03-11'])).toMatchObject({ doneHours: 2, met: true });
  });

  it('is nothing for a topic whose hours nobody knows, however many were done', () => {
    const tagged = activityOf('2026-01-01', 20, { topics: ['controlled_substances'] });
    const { mandates, requiredHours } = cmeLicenseProgress(
      licenseOf({ state: 'CO' }),
      [tagged],
      TODAY,
    );
    // Undefined and not 0, since zero would read as a requirement already met.
    expect(requiredHours).toBeUndefined();
    expect(mandates).toMatchObject([{ doneHours: 20, met: undefined }]);
  });
});

describe('the licences of a physician', () => {
  const licenses = [
    licenseOf({ id: 'late', expiresOn: '2027-01-31' }),
    licenseOf({ id: 'first', state: 'NY' }),
    licenseOf({ id: 'second' }),
  ];
  // Gives the ids of the licences that carry a federal mandate, in the order of cmeProgress.
  const withTraining = (credentials: Credential[]) =>
    cmeProgress(credentials, [], TODAY)
      .filter(({ mandates }) => mandates.some(({ source }) => source === 'federal'))
      .map(({ license }) => license.id);

  it('stand in the order of their renewals', () => {
    // "first" and "second" end on the same day and keep their input order, as the sort is stable.
    // The DEA registration is no state licence and drops out.
    const ids = cmeProgress([deaOf(), ...licenses], [], TODAY).map(({ license }) => license.id);
    expect(ids).toEqual(['first', 'second', 'late']);
  });

  it('ask for the federal training where there is a DEA registration', () => {
    expect(withTraining(licenses)).toEqual([]);
    // A registration that names a state reaches only the licences of that state; one without a
    // state, as in the next line, reaches them all.
    expect(withTraining([...licenses, deaOf('AK')])).toEqual(['second', 'late']);
    expect(withTraining([...licenses, deaOf()])).toEqual(['first', 'second', 'late']);
    expect(withTraining([...licenses, { ...deaOf(), deletedAt: TODAY }])).toEqual([]);
  });
});

// Alaska wants all 50 hours in Category 1, so 40 of "other" add nothing to 12.5. With Category 1
// credits the 52.5 are capped at 50. New York asks for zero hours, while Indiana's number is
// unknown.
test.each([
  ['AK', 'other', '12.5 h of 50 h this cycle'],
  ['AK', 'ama_pra_1', '50 h of 50 h this cycle'],
  ['NY', 'other', '52.5 h logged · no general hours required'],
  ['IN', 'other', '52.5 h logged'],
] as const)('the summary for %s with 40 h of "%s" reads "%s"', (state, category, text) => {
  // Alaska takes no other category.
  const logged = [activityOf('2026-01-01', 12.5), activityOf('2026-01-02', 40, { category })];
  expect(cmeProgressText(cmeLicenseProgress(licenseOf({ state }), logged, TODAY))).toBe(text);
});

describe('reminders', () => {
  // The default expiry belongs to the whole options object. A caller that passes options without
  // expiresOn gets a licence with no renewal date.
  const remind = (
    state: 'AK' | 'HI' | 'MA' | 'NY' | 'WA',
    logged: Parameters<typeof activityOf>[],
    { cutOff = '2026-01-01', expiresOn }: { cutOff?: string; expiresOn?: string } = {
      expiresOn: '2026-08-31',
    },
  ) => {
    const activities = logged.map((course) => activityOf(...course));
    const credentials = [licenseOf({ state, expiresOn }), deaOf()];
    return cmeReminders(cmeProgress(credentials, activities, TODAY), cutOff);
  };

  it('come half a year, three months and a month before the renewal', () => {
    const reminders = remind('AK', [['2026-01-01', 40]]);
    // Counted back from 2026-08-31 by 180, 90 and 30 days. The first is before TODAY and stays,
    // because only the cut-off decides.
    expect(reminders.map(({ date }) => date)).toEqual(['2026-03-04', '2026-06-02', '2026-08-01']);
    expect(reminders[0]).toEqual({
      key: 'credential:cme:license:180',
      credentialId: 'license',
      date: '2026-03-04',
      daysBefore: 180,
      title: 'State license · AK: 10 h of CME to go',
      body: 'Renews Aug 31, 2026. Log CME in Velno so renewal isn’t blocked.',
      url: '/cme',
    });
  });

  it('say so where the hours are counted over several renewals', () => {
    // 200 hours over four years, less 60. The licence renews every two years, which brings the
    // softer body.
    expect(remind('WA', [['2026-01-01', 60]])[0]).toMatchObject({
      title: 'State license · WA: 140 h of CME to go',
      body: 'These hours may not be due at this renewal.',
    });
    // Some are due once, at the first renewal.
    expect(remind('WA', [['2026-01-01', 200]])[0]).toMatchObject({
      title: expect.stringContaining('CME still needed: Suicide prevention'),
      body: expect.stringContaining('Log CME in Velno'),
    });
  });

  it('ask for no hours of a category whose minimum nobody knows', () => {
    // The 40 hours are complete, and an unknown Category 1 minimum is treated as 0 missing.
    expect(remind('HI', [['2026-01-01', 40, { category: 'ama_pra_2' }]])).toEqual([]);
  });

  it('leave out those whose day has gone by', () => {
    // The 90-day reminder falls on the cut-off itself and is dropped, as the comparison is strict.
    const days = remind('AK', [], { cutOff: '2026-06-02', expiresOn: '2026-08-31' });
    expect(days.map(({ daysBefore }) => daysBefore)).toEqual([30]);
  });

  it('name the hours first, then the topics, then the category', () => {
    const opioids = { topics: ['controlled_substances' as const] };
    const message = (logged: Parameters<typeof activityOf>[]) =>
      remind('AK', logged)[0]?.title.replace('State license · AK: ', '');
    expect(message([['2026-01-01', 50]])).toBe('CME still needed: Opioids & controlled substances');
    // All 50 hours and the opioid topic are done, but only 2 of them are Category 1, which leaves
    // 48.
    expect(
      message([
        ['2026-01-01', 2, opioids],
        ['2026-01-02', 48, { category: 'other' }],
      ]),
    ).toBe('48 h of Category 1 CME to go');
    // Still 50 and not 10: the 40 hours are of a category that can't fill any of Alaska's hours.
    expect(message([['2026-01-02', 40, { category: 'other' }]])).toBe('50 h of CME to go');
    // Only the federal training is missing, which holds up no licence.
    expect(message([['2026-01-01', 50, opioids]])).toBeUndefined();
  });

  it('need a renewal date', () => {
    expect(remind('AK', [], {})).toEqual([]);
  });
});
