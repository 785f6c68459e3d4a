/*
 * Holds the CME requirements of each state and of a DEA registration, and finds the one for a
 * licence. Rows are written with small builders: each, once and every make topic mandates, while
 * known and checked turn a row's positional values into a full rule, unverified or verified.
 * stateCmeRule then searches the finished table by state and licence type. The progress code reads
 * the result, so a null here travels on as "not known" and never as zero. The rows are built once,
 * when the module loads, and shared by all callers.
 */
import type { UsState } from '../places/us-states';
import type { CmeTopic } from '../records/cme-activity';
import { DEFAULT_LICENSE_TYPE, type LicenseType } from '../records/credential';
import type { DateKey } from '../values/date-key';
import { isValidDateKey } from '../values/valid-date-key';
import type { CmeMandate, CmeMinimumHours, FederalCmeRule, StateCmeRule } from './cme-rule';

// What each state asks for. No code of the first screen may load this table.

/** The day on which the table was last gone through, and a serial. */
export const CME_RULES_VERSION = '2026-09-26.10';

/** The day that a version names; none when it names none. */
export function cmeRulesVersionDate(version: string): DateKey | undefined {
  // Only the day is captured; the serial is optional, but a dot needs digits after it. "
  // 2026-09-26.10 " gives "2026-09-26", while "2026-09-26." doesn't match and gives undefined.
  const day = /^(\d{4}-\d{2}-\d{2})(?:\.\d+)?$/.exec(version.trim())?.[1];
  // The pattern checks the shape alone and would let 2026-02-30 through, so the calendar has the
  // last word.
  return day && isValidDateKey(day) ? day : undefined;
}

/**
 * Due anew in each cycle, and counted from the cycle's first day. The hours take three forms: a
 * number must be reached, 'none_set' is met by anything above zero, and null leaves it open
 * whether the mandate is met. The cycle is that of the hours, not of the renewal: for an MD in
 * Washington it spans four years, though the licence renews every two.
 */
const each = (topic: CmeTopic, hours: CmeMandate['hours']): CmeMandate => ({
  topic,
  hours,
  recurrence: { kind: 'cycle' },
});
/**
 * Has no first day, so an activity from any earlier time counts, even one from long before the
 * licence's cycle. Once met, it stays met as long as the activities remain on record.
 */
const once = (topic: CmeTopic, hours: CmeMandate['hours']): CmeMandate => ({
  topic,
  hours,
  recurrence: { kind: 'once' },
});
/**
 * The years are counted back from the end of the cycle, not from today. Six years for a licence
 * that ends on 2026-08-31 begin on 2020-09-01. The span may be longer than the cycle, as in
 * Alabama with two years against one, or shorter, as for MDs in Oklahoma with one against three.
 * It must be a whole number of at least 1, which the schema checks and this type doesn't.
 */
const every = (years: number, topic: CmeTopic, hours: CmeMandate['hours']): CmeMandate => ({
  topic,
  hours,
  recurrence: { kind: 'years', years },
});

/**
 * Read by position: the names are only labels, and swapping two numbers still compiles. [2, 50,
 * 20] means 50 hours in two years, at least 20 of them Category 1. Null is for what isn't known.
 * Only the last place takes 'none_set', for a board that names no Category 1 minimum; a state
 * without general hours has 0 in the middle.
 */
type Totals = readonly [
  cycleYears: number | null,
  hours: number | null,
  category1Hours: CmeMinimumHours,
];

/**
 * The index is the number of years, and "no" fills place 0 to keep the others aligned. Four is the
 * longest cycle that now reaches this list; a row with renewalYears and a longer cycle needs more
 * words, or the note would read "undefined".
 */
const COUNTS = ['no', 'one', 'two', 'three', 'four'];

/** For licences that run out before their hours are due. */
function countedOver(cycleYears: number, renewalYears: number): string {
  // One year needs its own form, to read "every year" and not "every one years".
  const renewal = renewalYears === 1 ? 'year' : `${COUNTS[renewalYears]} years`;
  // For Washington's MDs, with 4 and 2, it says that licenses renew every two years, but these
  // hours are counted over four.
  return `Licenses renew every ${renewal}, but these hours are counted over ${COUNTS[cycleYears]}. They aren’t due at every renewal.`;
}

/**
 * A rule as it is generally known, which nobody has checked. What isn't known for sure is null, and
 * never a guess: who relied on it would find out when the renewal fails.
 */
function known(
  state: UsState,
  licenseTypes: LicenseType[],
  board: string,
  [cycleYears, hours, category1Hours]: Totals,
  mandates: CmeMandate[] = [],
  renewalYears?: number,
): StateCmeRule {
  // renewalYears is undefined for rows that leave it out. cmeCycle then sets no renewedOn, and the
  // reminders take it that the hours are due at the renewal.
  const totals = { cycleYears, renewalYears, hours, category1Hours };
  // The note is made from the same two numbers as the rule, so the text can't drift from them. It
  // needs both: with an unknown cycle there is nothing to compare. Nothing checks that the renewal
  // is the shorter of the two, so give renewalYears only where it is.
  const notes = cycleYears && renewalYears ? [countedOver(cycleYears, renewalYears)] : [];
  // verifiedAt is left out on purpose of the type's pairing: a rule has a day exactly when it is
  // verified. Without one, isCmeRuleStale returns true on any day.
  return { state, licenseTypes, board, ...totals, mandates, notes, verified: false };
}

/** A rule that was held against what the board publishes, on that day. */
function checked(verifiedAt: DateKey, ...row: Parameters<typeof known>): StateCmeRule {
  // The spread has to come first, since known sets verified to false. The row takes the same
  // arguments as known, so a rule that has been checked needs only the other builder and the day
  // in front.
  return { ...known(...row), verified: true, verifiedAt };
}

/**
 * For a rule of which not even the totals are known. The cycle is then reckoned with the default
 * of two years and marked as of unknown length, and the summary shows just the hours logged. With
 * no mandates beside it, nothing counts as missing and no reminder comes. That differs from [2, 0,
 * 'none_set'], which says that no general hours are asked for.
 */
const UNKNOWN: Totals = [null, null, null];

/**
 * These three arrays are shared by all rows that name them, not copied. Changing one in place
 * would change the coverage of many states at once.
 */
const MD: LicenseType[] = ['MD'];
const DO: LicenseType[] = ['DO'];
/**
 * For a state where one row answers for both types. MD stands first because the table's test
 * expects the types in that order; where the two differ in board or numbers, the state has a row
 * for each instead.
 */
const BOTH: LicenseType[] = ['MD', 'DO'];

/** In the order of the states, each with its rule for MDs first. */
// prettier-ignore
export const CME_RULES: readonly StateCmeRule[] = [
  checked('2026-09-26', 'AK', MD, 'Alaska State Medical Board', [2, 50, 50], [
    each('controlled_substances', 2),
  ]),
  checked('2026-09-26', 'AK', DO, 'Alaska State Medical Board', [2, 50, 'none_set'], [
    each('controlled_substances', 2),
  ]),
  checked('2026-09-26', 'AL', BOTH, 'Alabama Board of Medical Examiners', [1, 25, 25], [
    every(2, 'controlled_substances', 2),
  ]),
  known('AR', BOTH, 'Arkansas State Medical Board', [1, 20, 10], [
    each('controlled_substances', 1),
  ]),
  known('AZ', MD, 'Arizona Medical Board', [2, 40, null], [each('controlled_substances', 3)]),
  known(
    'AZ',
    DO,
    'Arizona Board of Osteopathic Examiners in Medicine and Surgery',
    [2, 40, null],
    [each('controlled_substances', 3)],
  ),
  known('CA', MD, 'Medical Board of California', [2, 50, 50], [once('pain_management', 12)]),
  known('CA', DO, 'Osteopathic Medical Board of California', [2, 50, null], [
    once('pain_management', null),
  ]),
  known('CO', BOTH, 'Colorado Medical Board', [2, null, null], [
    each('controlled_substances', null),
  ]),
  checked(
    '2026-09-26',
    'CT',
    BOTH,
    'Connecticut Medical Examining Board (Department of Public Health)',
    [2, 50, 'none_set'],
    [
      every(6, 'hiv_aids', 1),
      every(6, 'patient_safety', 1),
      every(6, 'domestic_violence', 1),
      every(6, 'cultural_competency', 1),
    ],
  ),
  known('DC', MD, 'District of Columbia Board of Medicine', [2, 50, 50], [
    each('cultural_competency', 2),
  ]),
  known('DC', DO, 'District of Columbia Board of Medicine', [2, 50, null], [
    each('cultural_competency', 2),
  ]),
  known('DE', BOTH, 'Delaware Board of Medical Licensure and Discipline', [2, 40, 40], [
    each('controlled_substances', 2),
  ]),
  known('FL', MD, 'Florida Board of Medicine', [2, 40, 40], [
    each('medical_errors', 2),
    each('controlled_substances', 2),
    every(6, 'domestic_violence', 2),
    once('hiv_aids', 1),
    once('human_trafficking', null),
  ]),
  known('FL', DO, 'Florida Board of Osteopathic Medicine', [2, 40, 20], [
    each('medical_errors', 2),
    each('controlled_substances', 2),
    each('ethics', null),
    every(6, 'domestic_violence', 2),
    once('hiv_aids', 1),
    once('human_trafficking', null),
  ]),
  known('GA', BOTH, 'Georgia Composite Medical Board', [2, 40, 40], [
    once('controlled_substances', 3),
  ]),
  known('HI', BOTH, 'Hawaii Medical Board', [2, 40, null]),
  known('IA', BOTH, 'Iowa Board of Medicine', [2, 40, 40], [
    every(5, 'pain_management', 2),
    every(5, 'end_of_life', 2),
    every(3, 'child_abuse', null),
  ]),
  known('ID', BOTH, 'Idaho State Board of Medicine', [2, 40, 40]),
  known('IL', BOTH, 'Illinois Department of Financial and Professional Regulation', [3, 150, 60], [
    each('controlled_substances', 3),
    each('implicit_bias', 1),
    each('dementia', null),
  ]),
  known('IN', BOTH, 'Medical Licensing Board of Indiana', [2, null, null]),
  known('KS', BOTH, 'Kansas State Board of Healing Arts', [null, 50, 20], [
    each('pain_management', 1),
  ]),
  known(
    'KY',
    BOTH,
    'Kentucky Board of Medical Licensure',
    [3, 60, 30],
    [each('controlled_substances', 4.5), once('domestic_violence', null)],
    1,
  ),
  known('LA', BOTH, 'Louisiana State Board of Medical Examiners', [1, 20, 20], [
    once('controlled_substances', 3),
  ]),
  checked(
    '2026-09-26',
    'MA',
    BOTH,
    'Massachusetts Board of Registration in Medicine',
    [2, 50, 'none_set'],
    [
      each('patient_safety', 10),
      each('controlled_substances', 3),
      once('end_of_life', 2),
      once('implicit_bias', 2),
      once('dementia', 1),
      once('domestic_violence', 'none_set'),
      once('child_abuse', 'none_set'),
    ],
  ),
  known('MD', MD, 'Maryland Board of Physicians', [2, 50, 50], [
    once('implicit_bias', null),
    once('controlled_substances', 2),
  ]),
  known('MD', DO, 'Maryland Board of Physicians', [2, 50, null], [
    once('implicit_bias', null),
    once('controlled_substances', 2),
  ]),
  known('ME', MD, 'Maine Board of Licensure in Medicine', [2, 40, null], [
    each('controlled_substances', 3),
  ]),
  known('ME', DO, 'Maine Board of Osteopathic Licensure', [2, 100, null], [
    each('controlled_substances', 3),
  ]),
  known('MI', MD, 'Michigan Board of Medicine', [3, 150, 75], [
    each('ethics', 1),
    each('pain_management', 3),
    each('implicit_bias', 3),
    once('human_trafficking', 'none_set'),
  ]),
  known('MI', DO, 'Michigan Board of Osteopathic Medicine and Surgery', [3, 150, null], [
    each('ethics', null),
    each('pain_management', 3),
    each('implicit_bias', 3),
    once('human_trafficking', 'none_set'),
  ]),
  known(
    'MN',
    BOTH,
    'Minnesota Board of Medical Practice',
    [3, 75, 75],
    [once('controlled_substances', null)],
    1,
  ),
  known('MO', BOTH, 'Missouri Board of Registration for the Healing Arts', [2, 50, null]),
  known(
    'MS',
    BOTH,
    'Mississippi State Board of Medical Licensure',
    [2, 40, 40],
    [each('controlled_substances', 5)],
    1,
  ),
  known('MT', BOTH, 'Montana Board of Medical Examiners', [2, 0, 'none_set']),
  known(
    'NC',
    MD,
    'North Carolina Medical Board',
    [3, 60, 60],
    [each('controlled_substances', 3)],
    1,
  ),
  known(
    'NC',
    DO,
    'North Carolina Medical Board',
    [3, 60, null],
    [each('controlled_substances', 3)],
    1,
  ),
  known('ND', BOTH, 'North Dakota Board of Medicine', UNKNOWN),
  known('NE', BOTH, 'Nebraska Board of Medicine and Surgery', [2, 50, 50], [
    each('controlled_substances', 3),
  ]),
  known('NH', BOTH, 'New Hampshire Board of Medicine', [2, 100, 40], [
    each('controlled_substances', 3),
  ]),
  known('NJ', BOTH, 'New Jersey State Board of Medical Examiners', [2, 100, 40], [
    each('end_of_life', 2),
    each('controlled_substances', 1),
    once('cultural_competency', null),
  ]),
  known('NM', BOTH, 'New Mexico Medical Board', [3, 75, 75], [each('pain_management', 5)]),
  known('NV', MD, 'Nevada State Board of Medical Examiners', [2, 40, 40], [
    each('ethics', 2),
    each('controlled_substances', 2),
    every(4, 'suicide_prevention', 2),
    once('bioterrorism', 4),
    once('sbirt', null),
  ]),
  known('NV', DO, 'Nevada State Board of Osteopathic Medicine', UNKNOWN),
  checked('2026-09-26', 'NY', BOTH, 'NYSED Office of the Professions', [2, 0, 'none_set'], [
    every(4, 'infection_control', 'none_set'),
    once('child_abuse', 2),
    every(3, 'controlled_substances', 3),
  ]),
  known('OH', BOTH, 'State Medical Board of Ohio', [2, 50, null], [each('ethics', 1)]),
  checked(
    '2026-09-26',
    'OK',
    MD,
    'Oklahoma State Board of Medical Licensure and Supervision',
    [3, 60, 60],
    [every(1, 'pain_management', 1)],
    1,
  ),
  checked('2026-09-26', 'OK', DO, 'Oklahoma State Board of Osteopathic Examiners', [1, 16, 16], [
    each('controlled_substances', 1),
  ]),
  known('OR', BOTH, 'Oregon Medical Board', [2, 60, 60], [
    each('cultural_competency', null),
    each('pain_management', null),
  ]),
  known('PA', MD, 'Pennsylvania State Board of Medicine', [2, 100, 20], [
    each('patient_safety', 12),
    each('child_abuse', 2),
    each('controlled_substances', 2),
  ]),
  known('PA', DO, 'Pennsylvania State Board of Osteopathic Medicine', [2, 100, 20], [
    each('patient_safety', 12),
    each('child_abuse', 2),
    each('controlled_substances', 2),
  ]),
  known('RI', BOTH, 'Rhode Island Board of Medical Licensure and Discipline', [2, 40, 40], [
    once('controlled_substances', null),
  ]),
  known('SC', BOTH, 'South Carolina Board of Medical Examiners', [2, 40, 40], [
    each('controlled_substances', 2),
  ]),
  known('SD', BOTH, 'South Dakota Board of Medical and Osteopathic Examiners', [2, 0, 'none_set']),
  known('TN', MD, 'Tennessee Board of Medical Examiners', [2, 40, 40], [
    each('controlled_substances', 2),
  ]),
  known('TN', DO, 'Tennessee Board of Osteopathic Examination', [2, 40, null], [
    each('controlled_substances', 2),
  ]),
  known('TX', BOTH, 'Texas Medical Board', [2, 48, 24], [
    each('ethics', 2),
    each('human_trafficking', 'none_set'),
    each('controlled_substances', null),
  ]),
  checked(
    '2026-09-26',
    'UT',
    MD,
    'Utah Division of Professional Licensing (Physicians Licensing Board)',
    [2, 40, 34],
    [
      each('controlled_substances', 3.5),
      once('sbirt', 3.5),
      each('suicide_prevention', 'none_set'),
    ],
  ),
  known('UT', DO, 'Utah Division of Professional Licensing', [2, 40, null], [
    each('controlled_substances', 3.5),
    once('sbirt', null),
    each('suicide_prevention', null),
  ]),
  known('VA', BOTH, 'Virginia Board of Medicine', [2, 60, 30], [
    each('controlled_substances', null),
  ]),
  known('VT', MD, 'Vermont Board of Medical Practice', [2, 30, 30], [
    each('controlled_substances', 2),
    each('end_of_life', 1),
  ]),
  known('VT', DO, 'Vermont Board of Osteopathic Physicians', [2, 30, null], [
    each('controlled_substances', 2),
  ]),
  checked(
    '2026-09-26',
    'WA',
    MD,
    'Washington Medical Commission',
    [4, 200, 'none_set'],
    [once('suicide_prevention', 6), each('health_equity', 2), once('controlled_substances', 1)],
    2,
  ),
  checked(
    '2026-09-26',
    'WA',
    DO,
    'Washington Board of Osteopathic Medicine and Surgery',
    [3, 150, 60],
    [
      once('suicide_prevention', 6),
      every(4, 'health_equity', 2),
      once('controlled_substances', 1),
    ],
  ),
  known('WI', BOTH, 'Wisconsin Medical Examining Board', [2, 30, 30], [
    each('controlled_substances', 2),
  ]),
  known('WV', MD, 'West Virginia Board of Medicine', [2, 50, 50], [
    each('controlled_substances', 3),
  ]),
  known('WV', DO, 'West Virginia Board of Osteopathic Medicine', [2, 32, null], [
    each('controlled_substances', 3),
  ]),
  known(
    'WY',
    BOTH,
    'Wyoming Board of Medicine',
    [3, 60, 60],
    [each('controlled_substances', null)],
    1,
  ),
];

/** The training that a DEA registration asks for, once. */
export const DEA_CME_RULE: FederalCmeRule = {
  credential: 'dea',
  authority: 'Drug Enforcement Administration',
  mandates: [
    {
      ...once('substance_use_disorder', 8),
      note: 'The training covers treating and managing patients with opioid or other substance use disorders. The hours add up over time, and earlier training counts. Board certification in addiction medicine or addiction psychiatry stands in for it, and so does a curriculum with 8 hours of it at a US medical school, for those who graduated within five years of June 27, 2023.',
    },
  ],
  notes: [
    'You attest this training on the DEA registration form. It isn’t reported to state boards.',
  ],
  verified: true,
  verifiedAt: '2026-09-26',
};

/**
 * The state alone doesn't settle the rule. Alaska has two rows, with 50 Category 1 hours for MDs
 * and no set number for DOs.
 */
function cmeRuleCovers({ licenseTypes }: StateCmeRule, licenseType: LicenseType): boolean {
  return licenseTypes.includes(licenseType);
}

/**
 * A licence that names no type is looked up with the default, which is MD. The result is the
 * table's own row and not a copy, so callers must not change it.
 */
export function stateCmeRule(
  state: UsState,
  licenseType: LicenseType = DEFAULT_LICENSE_TYPE,
): StateCmeRule | undefined {
  // The first match wins, which is unambiguous only while each pair of state and type has one row.
  // For a DO in Washington the search passes over the MD row of 200 hours and stops at the one of
  // 150. If nothing matches, the result is undefined: the cycle falls back to two years, and the
  // summary says that the requirement isn't in the table.
  return CME_RULES.find((rule) => rule.state === state && cmeRuleCovers(rule, licenseType));
}
