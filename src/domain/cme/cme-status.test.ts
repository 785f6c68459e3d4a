/*
 * Runs the status and wording functions on small licences and courses, with today passed in as a
 * fixed day so that no result depends on the clock. Records from `./test-records` go through
 * `cmeLicenseProgress` or `cmeProgress`, and the outcome goes on to a status or text function
 * together with the same day. One test loops over `CME_RULES` and derives its expectations from
 * each rule. The cases that name a state lean on that state's bundled figures, so editing a rule
 * can change what they should expect.
 */
import { describe, expect, it, test } from 'vitest';
import { addDays } from '../dates/calendar-days';
import { CME_TOPICS } from '../records/cme-activity';
import { cmeLicenseProgress, cmeProgress, type CmeCycleWindow } from './cme-progress';
import type { StateCmeRule } from './cme-rule';
import { CME_RULES, DEA_CME_RULE, stateCmeRule } from './cme-rules';
import { cmeChecklist, cmeLicenseStatus, cmeRequirementStatus } from './cme-status';
import {
  cmeChecklistShare,
  cmeChecklistValue,
  cmeCycleText,
  cmeDueText,
  cmeHoursHeadline,
  cmeHoursPercent,
  cmeLicenseStatusText,
  cmeRuleCaveat,
  cmeRuleCheck,
  cmeTimeLeftText,
} from './cme-texts';
import { activityOf, deaOf, licenseOf } from './test-records';

/**
 * Day 365 of the 729 in `CYCLE`, so about 0.501 of the time is over. Less the slack of 0.25, a
 * requirement needs a share of at least 0.251 to be on track, which is why 13 of 48 h (0.271)
 * passes and 12 of 48 h (0.25) doesn't.
 */
const TODAY = '2025-09-01';
const CYCLE: CmeCycleWindow = {
  from: '2024-09-01',
  to: '2026-08-31',
  anchored: true,
  lengthKnown: true,
};

describe('a requirement', () => {
  // The last rows pin the order of the checks: 47 of 48 h is far ahead of the pace, yet turns late
  // once 90 days or fewer are left, and a negative count after the renewal falls under the same
  // limit.
  it.each([
    ['is done with 0 of 0 h', 0, 0, TODAY, 'done'],
    ['is done with one hour where none are set', 0.5, 'none_set', TODAY, 'done'],
    ['must be asked for while nobody knows its hours', 30, null, TODAY, 'check'],
    ['may trail the time by a quarter', 13, 48, TODAY, 'on_track'],
    ['may trail it by no more', 12, 48, TODAY, 'behind'],
    ['without a number is late only near the renewal', 0, 'none_set', '2026-06-01', 'on_track'],
    ['follows its pace 91 days before the renewal', 47, 48, '2026-06-01', 'on_track'],
    ['is late 90 days before it', 47, 48, '2026-06-02', 'behind'],
    ['is late after it', 47, 48, '2026-09-10', 'behind'],
  ] as const)('%s', (_, done, hours, today, status) => {
    expect(cmeRequirementStatus(done, hours, CYCLE, today)).toBe(status);
  });

  it('is never late without a renewal date', () => {
    // With `to` on today, zero days are left, which would read as "behind" if `anchored` weren't
    // looked at first.
    const open = { ...CYCLE, to: TODAY, anchored: false };
    expect(cmeRequirementStatus(1, 50, open, TODAY)).toBe('no_deadline');
  });
});

// Expectations come from the figures of each rule, so a new state is covered without a new case.
// The course carries every topic and 200 hours, which leaves its day and its category as the only
// reasons to fall short.
test('in every state, only known hours that were done are "Done"', () => {
  for (const rule of CME_RULES) {
    const { state, licenseTypes, cycleYears, hours, category1Hours, mandates } = rule;
    const statusAfter = (day: string, credits: number, category: 'ama_pra_1' | 'other') => {
      const course = activityOf(day, credits, { category, topics: [...CME_TOPICS] });
      const license = licenseOf({ state, licenseType: licenseTypes[0] });
      return cmeLicenseStatus(cmeLicenseProgress(license, [course], TODAY), TODAY);
    };
    const figures = [cycleYears, hours, category1Hours, ...mandates.map((topic) => topic.hours)];
    // A single null, be it the cycle length or the hours of one topic, keeps the whole licence
    // from "done", however much was logged.
    const isKnown = !figures.includes(null);
    const name = `${state} ${licenseTypes}`;
    expect(statusAfter(TODAY, 200, 'ama_pra_1') === 'done', name).toBe(isKnown);
    // `!hours` holds for 0 but not for "none_set", which still wants some time logged.
    const asksForNothing = isKnown && !hours && mandates.length === 0;
    // A course dated tomorrow must not count yet, so only a state that asks for nothing is done
    // with it.
    expect(statusAfter(addDays(TODAY, 1), 200, 'ama_pra_1') === 'done', name).toBe(asksForNothing);
    // "none_set" is no number and adds no Category 1 row, so other credits are enough there.
    const needsCategory1 = typeof category1Hours === 'number' && category1Hours > 0;
    expect(statusAfter(TODAY, 200, 'other') === 'done', name).toBe(isKnown && !needsCategory1);
  }
});

test('nobody is behind with hours that only later courses can bring', () => {
  // The pace of this topic runs from July 1, 2026, 364 days before the renewal. On September 29
  // the share of time is 90/364 = 0.247, within the slack of 0.25; on October 1 it is 92/364 =
  // 0.253, so zero hours are late. Days before July 1 are clamped to a share of 0.
  const license = licenseOf({ state: 'OK', expiresOn: '2027-06-30' });
  // An hour on pain management every year, so that only courses from July 1, 2026 count.
  const statusOn = (today: string) =>
    cmeChecklist(cmeLicenseProgress(license, [], today), today)[1]?.status;
  const days = ['2025-04-01', '2026-06-30', '2026-09-29', '2026-10-01'];
  expect(days.map(statusOn)).toEqual(['on_track', 'on_track', 'on_track', 'behind']);
});

// The same half hour shows up in two rows, since a course counts towards its category and its
// topic alike. The DEA record adds the federal row, and rows keep the order Category 1 first, then
// topics.
test('the checklist names every requirement but the general hours', () => {
  const [ok] = cmeProgress(
    [licenseOf({ state: 'OK' }), deaOf()],
    [activityOf('2025-09-01', 0.5, { topics: ['pain_management'] })],
    TODAY,
  );
  const rows = cmeChecklist(ok!, TODAY);
  expect(rows.map((row) => [row.key, row.label, row.qualifier, cmeChecklistValue(row)])).toEqual([
    ['category1', 'Category 1', undefined, '0.5/60 h'],
    ['state-pain_management-years', 'Pain management', 'Every year', '0.5/1 h'],
    ['federal-substance_use_disorder-once', 'Substance use treatment', 'DEA · Once', '0/8 h'],
  ]);
  expect(rows.map(cmeChecklistShare)).toEqual([0.5 / 60, 0.5, 0]);
  // Unconfirmed Category 1 hours keep their row, so that the user learns to ask; the row is
  // dropped only for "none_set" or without a rule.
  const [category1] = cmeChecklist(
    cmeLicenseProgress(licenseOf({ state: 'HI' }), [], TODAY),
    TODAY,
  );
  expect(category1).toMatchObject({ label: 'Category 1', hours: { kind: 'unconfirmed' } });
  const others = [{ kind: 'none_set' }, { kind: 'unconfirmed' }] as const;
  expect(others.map((hours) => cmeChecklistValue({ doneHours: 2, hours }))).toEqual([
    '2 h',
    '2 h · check hours',
  ]);
});

describe('a licence', () => {
  // Builds the progress and its status for one and the same `today`; each entry of `logged` holds
  // the arguments of one `activityOf` call.
  const status = (
    fields: Parameters<typeof licenseOf>[0],
    logged: Parameters<typeof activityOf>[],
    today = TODAY,
  ) => {
    const activities = logged.map((course) => activityOf(...course));
    return cmeLicenseStatus(cmeLicenseProgress(licenseOf(fields), activities, today), today);
  };

  it('is as far as the requirement that the user should hear of first', () => {
    const opioids = { topics: ['controlled_substances' as const] };
    // The general hours are met in the first two cases, but the second lacks the topic, and one
    // late requirement outweighs those that are done. With 49 hours the topic is met and the rest
    // is well ahead of the pace.
    expect(status({}, [['2025-08-01', 50, opioids]])).toBe('done');
    expect(status({}, [['2025-08-01', 50]])).toBe('behind');
    expect(status({}, [['2025-08-01', 49, opioids]])).toBe('on_track');
    expect(status({ state: 'MT' }, [])).toBe('done');
    expect(status({ state: 'IN' }, [['2025-08-01', 90]])).toBe('check');
    // A missing expiry date doesn't settle the status alone: hours that nobody knows give "check"
    // before the date is looked at.
    expect(status({ state: 'CO', expiresOn: undefined }, [])).toBe('check');
    expect(status({ state: 'TX', expiresOn: undefined }, [])).toBe('no_deadline');
  });

  it('is never late with hours that may be due at a later renewal', () => {
    const required = [
      ['2025-08-01', 6, { topics: ['suicide_prevention' as const] }],
      ['2025-08-02', 1, { topics: ['controlled_substances' as const] }],
    ] satisfies Parameters<typeof activityOf>[];
    // General hours that would be "behind" become "check" when the cycle has a `renewedOn`, and
    // the next line shows that this holds even one day before the renewal.
    expect(status({ state: 'WA' }, required)).toBe('check');
    expect(status({ state: 'WA' }, required, '2026-08-30')).toBe('check');
    // Those that are due once are due now, and a new licence has time for them.
    expect(status({ state: 'WA', expiresOn: '2027-08-31' }, [])).toBe('check');
    // Topics that are due once skip that softening, and "behind" comes before "check" in the order
    // of urgency.
    expect(status({ state: 'WA' }, [], '2026-08-30')).toBe('behind');
  });

  it('names what is late where it asks for no hours of its own', () => {
    const late = (state: 'MT' | 'TX') => {
      const license = licenseOf({ state });
      // The DEA registration brings in a federal topic with nothing logged, one day before the
      // renewal, so it is late in both states. Only Texas has general hours to speak of, and so
      // keeps the plain label.
      const progress = cmeLicenseProgress(license, [], '2026-08-30', { deaRegistered: true });
      return cmeLicenseStatusText(progress, '2026-08-30');
    };
    expect(late('MT')).toBe('Behind on 1 topic');
    expect(late('TX')).toBe('Behind');
  });

  it('without a rule has to be asked for', () => {
    const progress = cmeLicenseProgress(licenseOf(), [], TODAY);
    // Taking the rule away from finished progress shows that its absence alone decides, before any
    // hours are compared.
    expect(cmeLicenseStatus({ ...progress, rule: undefined }, TODAY)).toBe('check');
  });
});

/**
 * Of the 76.5 hours, 30 aren't Category 1. If all 75 required hours must be Category 1, none of
 * the 30 count and 46.5 remain; if 60 of 80 must be, at most 20 count, which makes 66.5.
 */
const MIXED = { doneHours: 76.5, category1Hours: 46.5 };

test.each([
  [{ doneHours: 8.2, requiredHours: 20 }, '8.2 of 20 h', 41],
  [{ doneHours: 49.9, requiredHours: 50 }, '49.9 of 50 h', 99],
  [{ doneHours: 60, requiredHours: 50 }, '50 of 50 h', 100],
  // 30 h of other credits, where none and where 30 of the hours may be of another category.
  [{ ...MIXED, requiredHours: 75, requiredCategory1Hours: 75 }, '46.5 of 75 h', 62],
  [{ ...MIXED, requiredHours: 80, requiredCategory1Hours: 60 }, '66.5 of 80 h', 83],
  [{ doneHours: 3, requiredHours: 0 }, '3 h logged · none required', undefined],
  [{ doneHours: 3 }, '3 h logged', undefined],
])('%j reads "%s" and is %s percent', (hours, text, percent) => {
  // The default comes first in the spread, so rows with their own Category 1 hours keep them.
  const progress = { category1Hours: 0, ...hours };
  expect(cmeHoursHeadline(progress)).toBe(text);
  expect(cmeHoursPercent(progress)).toBe(percent);
});

test.each([
  ['2026-01-15', '2026-01-14', 'Renewal date passed'],
  ['2026-01-15', '2026-01-15', 'Due today'],
  ['2026-01-15', '2026-01-16', '1 day left'],
  ['2026-01-15', '2026-03-14', '58 days left'],
  ['2026-01-15', '2026-03-15', '2 months left'],
  ['2025-10-31', '2026-12-30', '13 months left'],
])('on %s, a renewal on %s has "%s"', (today, renewal, text) => {
  // The rows give today first, while the function takes the renewal first.
  expect(cmeTimeLeftText(renewal, today)).toBe(text);
});

test('the days that count are told for every kind of cycle', () => {
  const text = (fields: Parameters<typeof licenseOf>[0]) => {
    const progress = cmeLicenseProgress(licenseOf(fields), [], TODAY);
    return [cmeDueText(progress.cycle, TODAY), cmeCycleText(progress)];
  };
  expect(text({})).toEqual([
    'Due Aug 31, 2026 · 11 months left',
    'Renewal cycle Sep 1, 2024 – Aug 31, 2026.',
  ]);
  expect(text({ state: 'KS' })[1]).toBe(
    'Renewal cycle Sep 1, 2024 – Aug 31, 2026; cycle length not confirmed.',
  );
  // Without an expiry date the window ends today and includes both of its ends, hence the start on
  // September 2 and not on September 1.
  expect(text({ expiresOn: undefined })).toEqual([
    'Add the license’s expiry date to see when CME is due',
    'Counting the last 2 years (Sep 2, 2023 – Sep 1, 2025).',
  ]);
  expect(text({ state: 'AL', expiresOn: undefined })[1]).toBe(
    'Counting the last year (Sep 2, 2024 – Sep 1, 2025).',
  );
});

describe('how far a rule can be trusted', () => {
  const board = { kind: 'state', board: 'Colorado Medical Board' } as const;
  const dea = { kind: 'federal', authority: DEA_CME_RULE.authority } as const;
  // Starts from a verified rule without a date, so a case adds only what it is about; `caveat({})`
  // is itself the case of the unknown date.
  const caveat = (rule: Partial<StateCmeRule>, today = '2027-09-26') =>
    cmeRuleCaveat({ verified: true, ...rule }, board, today);

  it('is said of one that nobody has checked, which links nowhere', () => {
    const rule = stateCmeRule('CO')!;
    expect(cmeRuleCheck(rule, TODAY).text).toBe('Not yet checked against the source');
    // The bundling date belongs to the version of the rules and not to `today`, so it may lie
    // after it.
    expect(cmeRuleCaveat(rule, board, TODAY)).toEqual({
      checked: false,
      sourceLabel: 'Source: Colorado Medical Board',
      text: 'VERIFY: Colorado Medical Board rules as bundled on Sep 26, 2026, not yet checked. Confirm with your board before relying on them.',
      sourceUrl: undefined,
    });
    // A version that yields no date must leave out the "as bundled on" part and still read as a
    // sentence.
    expect(cmeRuleCaveat(rule, board, TODAY, 'next').text).toContain('rules, not yet checked.');
  });

  it('is said of one that was checked, for a year', () => {
    expect(cmeRuleCaveat(DEA_CME_RULE, dea, '2027-09-26')).toMatchObject({
      checked: true,
      sourceLabel: 'Source: Drug Enforcement Administration · checked Sep 2026',
      text: 'Verify with the DEA before renewing.',
    });
    // One day past the anniversary of the check is enough to lose `checked`.
    const later = caveat({ verifiedAt: '2026-09-26' }, addDays('2027-09-26', 1));
    expect(later).toMatchObject({
      checked: false,
      text: 'VERIFY: Colorado Medical Board rules, last checked Sep 2026, over a year ago. Confirm with your board before relying on them.',
    });
    expect(caveat({}).text).toContain('rules, check date unknown.');
  });
});
