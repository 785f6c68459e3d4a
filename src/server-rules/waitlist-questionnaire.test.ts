/*
 * Tests the waitlist questionnaire from merging and scoring through request checks to the
 * administrators' limits and the CSV export. Two small builders wrap answers in a questionnaire,
 * and the two high-scoring samples serve both as scoring cases and as valid requests. The expected
 * points, limits and column titles are written out as literals, so a change to any of them has to
 * be repeated here.
 */
import { expect, test } from 'vitest';
import {
  WAITLIST_CSV_HEADER,
  WaitlistAdminBulkStatusRequestSchema,
  WaitlistAdminExportQuerySchema,
  WaitlistAdminListQuerySchema,
  waitlistCsvRow,
  waitlistToCsv,
  type WaitlistAdminEntry,
} from './waitlist-admin';
import {
  mergeWaitlistQuestionnaire,
  WaitlistAnswersRequestSchema,
  waitlistPriorityScore,
  type OrgAnswersV1,
  type PhysicianAnswersV1,
  type WaitlistQuestionnaire,
} from './waitlist-questionnaire';

const physician = (answers: PhysicianAnswersV1): WaitlistQuestionnaire => ({
  version: 1,
  role: 'physician',
  answers,
});
const hospital = (answers: OrgAnswersV1): WaitlistQuestionnaire => ({
  version: 1,
  role: 'hospital',
  answers,
});

// Within one role the answers merge field by field; between roles nothing is carried over.
test('later answers are laid over the earlier ones of the same role', () => {
  const first = physician({ shiftsPerMonth: 12, betaTester: true, phonePlatform: 'android' });
  // The undefined is there on purpose: a field left blank later must not erase the earlier 12.
  const later = physician({ phonePlatform: 'ios', shiftsPerMonth: undefined });
  const merged = mergeWaitlistQuestionnaire(first, later);
  expect(merged).toEqual(physician({ shiftsPerMonth: 12, betaTester: true, phonePlatform: 'ios' }));
  // Scored after the merge, so answers from both rounds are in it.
  expect(waitlistPriorityScore(merged)).toBe(40);

  // The stored values are none, another kind of role, and a hospital. The hospital matters most:
  // it shares its set of questions with the agency, yet its answers must still be replaced whole.
  const agency = { version: 1, role: 'agency', answers: { timeline: 'now' } } as const;
  for (const stored of [null, first, hospital({ openShiftsPerMonth: 5 })]) {
    expect(mergeWaitlistQuestionnaire(stored, agency)).toEqual(agency);
  }
});

/**
 * Must satisfy the request schema as well as the score, since it is also sent as a valid request
 * below.
 */
const BEST_PHYSICIAN = physician({
  betaTester: true,
  phonePlatform: 'android',
  locumStatus: 'full_time_locum',
  shiftsPerMonth: 12,
  painPoints: ['receipts', 'reimbursement', 'taxes', 'credentials', 'finding_shifts'],
  statesLicensed: ['CA', 'NV', 'OH'],
});
const BEST_HOSPITAL = hospital({
  pilotRecruiterBeta: true,
  timeline: 'now',
  openShiftsPerMonth: 20,
  decisionRole: 'decision_maker',
  statesHiring: ['CA'],
});

// Besides the two samples there are weak and partial answers. The 19 open shifts sit just under
// the 20 of the best hospital, and no shifts, two states and an iPhone together earn nothing.
test.each([
  [BEST_PHYSICIAN, 100],
  [physician({ shiftsPerMonth: 0, statesLicensed: ['CA', 'NV'], phonePlatform: 'ios' }), 0],
  [physician({ shiftsPerMonth: 9, locumStatus: 'part_time_locum', painPoints: ['taxes'] }), 22],
  [BEST_HOSPITAL, 95],
  [hospital({ openShiftsPerMonth: 19, decisionRole: 'evaluator', timeline: 'exploring' }), 14],
  [hospital({ openShiftsPerMonth: 4, statesHiring: [], pilotRecruiterBeta: false }), 5],
])('the answers %j are worth %i points', (questionnaire, points) => {
  expect(waitlistPriorityScore(questionnaire)).toBe(points);
});

/**
 * Takes any object, so that the cases can pass questionnaires that the types would forbid.
 */
const request = (questionnaire: object) => ({ consent: true, questionnaire });

// An undefined message means the request is accepted. A physician's answers under the role of a
// hospital fail on their keys, because the role decides which answers are known. The 52 equal
// states must be refused for repeating, as the first issue reported.
test.each([
  [request(BEST_PHYSICIAN), undefined],
  [request(BEST_HOSPITAL), undefined],
  [{ ...request(BEST_PHYSICIAN), consent: false }, 'Invalid input: expected true'],
  [request({ ...BEST_PHYSICIAN, role: 'hospital' }), 'Unrecognized keys'],
  [request(physician({ statesLicensed: Array(52).fill('CA') })), 'must not contain duplicates'],
  [request(physician({ shiftsPerMonth: 61 })), 'Too big'],
])('a request with answers is checked (%#)', (body, message) => {
  const issue = WaitlistAnswersRequestSchema.safeParse(body).error?.issues[0]?.message;
  // toContain needs a string, so the accepted requests are asserted apart.
  if (message === undefined) expect(issue).toBeUndefined();
  else expect(issue).toContain(message);
});

test('administrators ask for pages, exports and changes within their limits', () => {
  const list = (query: object) => WaitlistAdminListQuerySchema.safeParse(query).data;
  expect(list({})).toEqual({ limit: 100, offset: 0 });
  // The numbers arrive as text and come out as numbers, with the limit exactly at its maximum.
  expect(list({ role: 'agency', limit: '500', offset: '500' })).toEqual({
    role: 'agency',
    limit: 500,
    offset: 500,
  });
  // Each breaks one rule: too small, too large, not whole, and an unknown key.
  for (const odd of [{ limit: '0' }, { limit: '501' }, { limit: '1.5' }, { page: '2' }]) {
    expect(list(odd)).toBeUndefined();
  }
  expect(WaitlistAdminExportQuerySchema.parse({})).toEqual({ limit: 5000 });

  const change = (ids: string[]) =>
    WaitlistAdminBulkStatusRequestSchema.safeParse({ status: 'invited', ids }).error?.issues[0];
  // One id more than a bulk change may hold, so dropping the first leaves exactly the permitted
  // 99.
  const ids = Array.from({ length: 100 }, (_, index) => `entry_${index}`);
  expect(change(ids.slice(1))).toBeUndefined();
  expect(change(ids)).toMatchObject({ code: 'too_big' });
  expect(change(['a', 'a'])).toMatchObject({ message: 'must not contain duplicates' });
});

/**
 * The organization begins with "=" to show how the export treats text that a spreadsheet could
 * take for a formula.
 */
const ENTRY: WaitlistAdminEntry = {
  id: 'entry_1',
  email: 'ann@clinic.example',
  organization: '=Clinic',
  role: 'physician',
  status: 'new',
  priorityScore: null,
  consentVersion: '2026-09-25',
  createdAt: '2026-10-01',
  questionnaire: null,
  answersConsentVersion: null,
  answersUpdatedAt: null,
};

test('the export has a column for every answer', () => {
  // Spelled out in full, so adding, renaming or moving a question fails here until the list is
  // updated.
  expect(WAITLIST_CSV_HEADER.join()).toBe(
    'id,email,role,organization,status,priority_score,consent_version,created_at,' +
      'questionnaire_version,answers_consent_version,answers_updated_at,physician.specialty,' +
      'physician.boardStatus,physician.statesLicensed,physician.locumStatus,' +
      'physician.shiftsPerMonth,physician.findsWorkVia,physician.painPoints,' +
      'physician.phonePlatform,physician.androidModel,physician.betaTester,org.facilityType,' +
      'org.statesHiring,org.openShiftsPerMonth,org.currentSourcing,org.decisionRole,' +
      'org.timeline,org.pilotRecruiterBeta',
  );
  // There are 28 columns and the first 8 end with created_at, so the other 20 are empty and add 20
  // commas. The null score leaves the gap after "new". The apostrophe before "=Clinic" is added by
  // the CSV step.
  expect(waitlistToCsv([ENTRY]).split('\n')).toEqual([
    WAITLIST_CSV_HEADER.join(),
    `entry_1,ann@clinic.example,physician,'=Clinic,new,,2026-09-25,2026-10-01${','.repeat(20)}`,
  ]);
});

// In the first case 0 and false must show up as text. In the second the empty organization hides
// the one from the sign-up, which is why none is expected.
test.each([
  [
    physician({ statesLicensed: ['CA', 'NV'], shiftsPerMonth: 0, betaTester: false }),
    {
      organization: '=Clinic',
      'physician.statesLicensed': 'CA;NV',
      'physician.shiftsPerMonth': '0',
      'physician.betaTester': 'false',
    },
  ],
  [
    hospital({ organization: '', statesHiring: ['OH'], pilotRecruiterBeta: true }),
    { 'org.statesHiring': 'OH', 'org.pilotRecruiterBeta': 'true' },
  ],
])('the answers %j stand under their titles', (questionnaire, expected) => {
  // The entry keeps the role of a physician even with a hospital's answers, as the answer columns
  // go by the role in the questionnaire.
  const row = waitlistCsvRow({ ...ENTRY, questionnaire });
  // Keeps the organization and the titles with a dot, which are the answers, and drops empty
  // cells. Answers under a wrong title would therefore show up as extra keys.
  const answers = WAITLIST_CSV_HEADER.map((title, index) => [title, row[index]]).filter(
    ([title, cell]) => /organization|\./.test(title!) && cell !== '',
  );
  expect(Object.fromEntries(answers)).toEqual(expected);
});
