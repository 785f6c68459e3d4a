/*
 * Builds the stored state of an imaginary physician around one given day. Fixed tables hold
 * credentials, courses and offers as distances in days, and `physician` turns these into dates
 * before or after `today`. Past and coming work is made first by `workOf`, because the changed
 * nights and the deposits are picked from its shifts and assignments. The small builders below add
 * drafts, time off and merchant rules for the same day. The clock isn't read here: whoever calls
 * it names the day.
 */
import { addDays } from '@/domain/dates/calendar-days';
import type { Assignment } from '@/domain/records/assignment';
import type { CmeActivity } from '@/domain/records/cme-activity';
import type { Credential } from '@/domain/records/credential';
import type { Deposit } from '@/domain/records/deposit';
import type { StoredDraft } from '@/domain/records/draft';
import type { MerchantRule } from '@/domain/records/merchant-rule';
import type { Offer } from '@/domain/records/offer';
import type { Shift } from '@/domain/records/shift';
import type { TimeOff } from '@/domain/records/time-off';
import { foundEvents } from './found-events';
import { at, stamps } from './local-time';
import { workOf } from './past-work';

// The data of one physician who works at three hospitals: to look at screens as they are when the
// app is in use, and to see what ten years of work do to them. It is the same in every run.

/** What lets the physician work, and for how many days yet. */
const CREDENTIALS: readonly (Pick<Credential, 'type'> & Partial<Credential> & { days?: number })[] =
  [
    { type: 'state_license', state: 'MN', number: '58211', days: 203 },
    { type: 'state_license', state: 'SD', number: '11204', days: 356 },
    { type: 'state_license', state: 'WI', number: '74410-20', licenseType: 'DO', days: 599 },
    { type: 'dea', state: 'MN', number: 'FK1234567', days: 812 },
    { type: 'dea', state: 'SD', number: 'FK7654321', days: 74 },
    { type: 'acls', issuer: 'American Heart Association', days: 21 },
    { type: 'board_cert', issuer: 'American Board of Emergency Medicine' },
    { type: 'malpractice_coi', agency: 'Northstar Staffing', number: 'MPL-25-00417', days: 296 },
  ];

/** What the physician learned, and how many days ago. */
const COURSES: readonly (Omit<CmeActivity, 'id' | 'createdAt' | 'updatedAt' | 'completedOn'> & {
  daysAgo: number;
})[] = [
  {
    title: 'Emergency Medicine Board Review',
    provider: 'ACEP',
    credits: 24.5,
    category: 'ama_pra_1',
    topics: ['patient_safety'],
    feeCents: 89_500,
    daysAgo: 300,
  },
  {
    title: 'Safe Opioid Prescribing',
    credits: 2,
    category: 'ama_pra_1',
    topics: ['controlled_substances', 'substance_use_disorder'],
    daysAgo: 120,
  },
  { title: 'Journal club', credits: 1.25, category: 'ama_pra_2', topics: [], daysAgo: 20 },
];

/** What recruiters have offered, and from which to which day from today. */
const OFFERS: readonly (Pick<Offer, 'facility' | 'rateCents' | 'status'> &
  Partial<Offer> & {
    /**
     * Both ends count from today and become `startDate` and `endDate`. With today at 2026-03-10,
     * [93, 106] runs from 2026-06-11 to 2026-06-24.
     */
    days: readonly [from: number, to: number];
  })[] = [
  {
    facility: 'Harbor Pines Medical Center',
    agency: 'Blue Ridge Locums',
    location: 'Spokane, WA',
    rateCents: 26_500,
    covered: { travel: true, lodging: false, rentalCar: false, malpractice: true },
    status: 'open',
    days: [93, 106],
  },
  {
    facility: 'Red Cedar Hospital',
    agency: 'Atlas Locums',
    location: 'Sioux Falls, SD',
    rateCents: 25_000,
    callHours: 20,
    callRateCents: 6_000,
    status: 'open',
    days: [75, 88],
  },
  { facility: 'Fox River Clinic', rateCents: 19_000, status: 'declined', days: [40, 46] },
];

/**
 * The stored state at the given day, "2026-03-10": everything since so many months, and two months
 * ahead. Ten years are 120 months.
 */
export function physician(today: string, months = 6) {
  // Needed before the state is put together: `changeNights` and `depositsOf` read from it.
  const work = workOf(today, months);

  // `days` is split off so that it doesn't get into the record. A row without it, such as the
  // board certificate, gets no `expiresOn` key at all. With today at 2026-03-10, the 21 days of
  // the ACLS card end on 2026-03-31.
  const credentials = CREDENTIALS.map(({ days, ...credential }, i): Credential => ({
    id: `cred_${i}`,
    ...stamps(addDays(today, -300)),
    ...credential,
    ...(days !== undefined && { expiresOn: addDays(today, days) }),
  }));

  const cmeActivities = COURSES.map(({ daysAgo, ...course }, i): CmeActivity => {
    // The day of completion also dates the record itself, so both move together. For 2026-03-10,
    // the journal club of 20 days ago falls on 2026-02-18.
    const completedOn = addDays(today, -daysAgo);
    return { id: `cme_${i}`, ...stamps(completedOn), completedOn, ...course };
  });

  // The row is spread last, so what it states wins over the usual values here. It replaces
  // `covered` as a whole, not key by key: a row that sets it has to name all four.
  const offers = OFFERS.map(({ days, ...offer }, i): Offer => ({
    id: `offer_${i}`,
    ...stamps(addDays(today, -1)),
    unit: 'hour',
    startDate: addDays(today, days[0]),
    endDate: addDays(today, days[1]),
    shiftCount: 7,
    shiftHours: 12,
    shiftStartTime: '07:00',
    covered: { travel: true, lodging: true, rentalCar: true, malpractice: true },
    travelMode: 'fly',
    ...offer,
  }));

  // `changeNights` writes into the shifts of `work`, and `...work` puts those same objects into
  // the state. The ids in `changedShiftIds` therefore belong to shifts that carry the matching
  // `sourceState`.
  return {
    offers,
    cmeActivities,
    timeOff: timeOffOf(today),
    changedShiftIds: changeNights(work.shifts, today),
    session: { userId: 'local', email: '', provider: 'local' as const, signedInAt: at(today, 6) },
    onboarded: true,
    ...foundEvents(today),
    credentials,
    ...work,
    deposits: depositsOf(work.assignments, today),
    billingIdentity: {
      name: 'Dr. Maya Lindholm, MD',
      business: 'Lindholm Emergency Medicine PLLC',
      email: 'billing@lindholm.example',
      address: '218 Birch Street\nDuluth, MN 55802',
      npi: '1003000126',
      paymentInstructions: 'ACH: routing 000000000, account 0000',
    },
    payerProfiles: [
      {
        payer: 'Northstar Staffing',
        billingEmail: 'ap@northstar.example',
        billingAddress: '40 Harbor Way\nSt. Paul, MN 55101',
        invoicePrefix: 'INV-',
        nextInvoiceNumber: 12,
      },
    ],
    drafts: draftsOf(today),
    merchantRules: merchantRulesOf(today),
  };
}

/** In the calendar, one night of this month has moved since, and another was called off. */
function changeNights(shifts: readonly Shift[], today: string): string[] {
  // Compared as text. A start that goes on with a time after the day sorts behind the bare day, so
  // a night that begins on the 20th counts too.
  const from = `${today.slice(0, 7)}-20`;
  const changed = shifts.filter(({ type, start }) => type === 'night' && start > from).slice(0, 2);
  // `filter` made a new list, but its shifts are still those of the caller, and they are changed
  // in place. The first becomes "changed" and the second "cancelled"; with fewer nights after the
  // 20th there are fewer changes.
  for (const [i, shift] of changed.entries()) {
    shift.source = 'google';
    shift.externalId = `night_${i}`;
    shift.sourceState = i === 0 ? 'changed' : 'cancelled';
  }
  return changed.map(({ id }) => id);
}

/** The last statement shows a payment, something that the user has to judge, and a refund. */
function depositsOf(assignments: readonly Assignment[], today: string): Deposit[] {
  // An invoice without `paidOn` is still owed. The first of them gives the first deposit its exact
  // amount, so that the two can be matched; if nothing is owed, the deposit is 500,000 cents.
  const owed = assignments.flatMap(({ invoices = [] }) => invoices.filter(({ paidOn }) => !paidOn));
  const credits: readonly (readonly [string, number])[] = [
    ['ATLAS LOCUMS DES:ACH PMT ID:4711', owed[0]?.amountCents ?? 500_000],
    ['ZELLE FROM JAMIE ELLERY', 42_000],
    ['IRS TREAS 310 DES:TAX REF', 118_300],
  ];
  // The dates are three, two and one days before today: 7, 8 and 9 March for 2026-03-10. The last,
  // the tax refund, is already dismissed by the user, which leaves the other two open.
  return credits.map(([description, amountCents], i): Deposit => ({
    id: `deposit_${i}`,
    date: addDays(today, i - 3),
    description,
    amountCents,
    importedAt: at(today, 8),
    ...(i === 2 && { dismissedAt: at(today, 8), userEditedAt: at(today, 8) }),
  }));
}

/**
 * One draft has been read and one still waits for it, which `pendingOcr` marks. What wasn't found
 * is null with confidence 0. The amount of the first agrees with its raw text: 23.17 is 2,317
 * cents.
 */
function draftsOf(today: string): StoredDraft[] {
  const read = <Value>(value: Value, confidence: number) => ({ value, confidence });
  return [
    {
      id: 'draft_read',
      source: 'camera',
      fields: {
        merchant: read('Uber', 0.95),
        amountCents: read(2_317, 0.7),
        taxCents: read(null, 0),
        date: read(today, 0.9),
        category: read('ground', 0.9),
      },
      rawText: 'Uber\nThanks for riding\n23.17',
      receivedAt: at(today, 8),
    },
    {
      id: 'draft_waiting',
      source: 'camera',
      fields: {
        merchant: read(null, 0),
        amountCents: read(null, 0),
        taxCents: read(null, 0),
        date: read(null, 0),
        category: read('other', 0.2),
      },
      rawText: '',
      receivedAt: at(today, 9),
      pendingOcr: true,
    },
  ];
}

/**
 * The trip starts on the 28th, a day that every month has, and its end seven days later is always
 * in the next month: 2026-03-28 to 2026-04-04. The day of moving is a single day, so `from` and
 * `to` are equal.
 */
function timeOffOf(today: string): TimeOff[] {
  const inMonth = (day: string) => `${today.slice(0, 7)}-${day}`;
  return [
    {
      id: 'off_trip',
      ...stamps(inMonth('01')),
      kind: 'vacation',
      from: inMonth('28'),
      to: addDays(inMonth('28'), 7),
      note: 'Family trip',
    },
    {
      id: 'off_moving',
      ...stamps(inMonth('01')),
      kind: 'unavailable',
      from: inMonth('01'),
      to: inMonth('01'),
    },
  ];
}

/**
 * Two rules share the key "uber": one for everywhere, and one that makes rides personal at
 * `hospital_2`. The key alone therefore doesn't tell rules apart.
 */
function merchantRulesOf(today: string): MerchantRule[] {
  return [
    { merchantKey: 'uber', merchant: 'Uber', category: 'ground', updatedAt: at(today, 8) },
    {
      merchantKey: 'uber',
      merchant: 'Uber',
      category: 'ground',
      classification: 'personal',
      hospitalId: 'hospital_2',
      updatedAt: at(today, 8),
    },
    {
      merchantKey: 'starbucks',
      merchant: 'Starbucks',
      category: 'meals',
      classification: 'tax_deductible',
      updatedAt: at(today, 8),
    },
  ];
}
