import { proposedInvoiceCents } from '@/domain/billing/invoice-amount';
import { invoiceDueOn } from '@/domain/billing/invoices';
import { addDays } from '@/domain/dates/calendar-days';
import type { Allocation } from '@/domain/records/allocation';
import type { Assignment } from '@/domain/records/assignment';
import type { CmeActivity } from '@/domain/records/cme-activity';
import type { Credential } from '@/domain/records/credential';
import type { Deposit } from '@/domain/records/deposit';
import type { StoredDraft } from '@/domain/records/draft';
import type { DrawnSignature } from '@/domain/records/drawn-signature';
import type { Hospital } from '@/domain/records/hospital';
import type { MerchantRule } from '@/domain/records/merchant-rule';
import type { Offer } from '@/domain/records/offer';
import type { Receipt } from '@/domain/records/receipt';
import type { ReceiptCategory } from '@/domain/records/receipt-category';
import type { Shift } from '@/domain/records/shift';
import type { TimeOff } from '@/domain/records/time-off';
import type { Timesheet } from '@/domain/records/timesheet';
import type { Trip } from '@/domain/records/trip';
import { timesheetLinesFromShifts } from '@/domain/timesheets/lines';
import { timesheetPeriods } from '@/domain/timesheets/pay-weeks';
import { approveTimesheet } from '@/domain/timesheets/sign-off';
import { foundEvents } from './found-events';
import { at, DAY, dayOf, ZONE } from './local-time';

// The data of one physician who works at three hospitals: to look at screens as they are when the
// app is in use, and to see what ten years of work do to them. It is the same in every run.

const HOSPITALS = [
  { name: 'Lakeshore General', agency: 'Northstar Staffing', location: 'Duluth, MN', state: 'MN' },
  { name: 'Mercy Valley Hospital', agency: 'Atlas Locums', location: 'Rapid City, SD', state: 'SD' },
  { name: 'St. Brendan Medical Center', location: 'Madison, WI', state: 'WI' },
] as const;

/** An assignment of each month: where, from and to which day, and what it pays. */
const BLOCKS = [
  { hospital: 0, from: 2, to: 13, rateCents: 24_500, unit: 'hour' },
  { hospital: 1, from: 16, to: 26, rateCents: 290_000, unit: 'shift' },
] as const;

/** What a block costs: day of the block, merchant, category and amount. */
const EXPENSES: readonly (readonly [number, string, ReceiptCategory, number])[] = [
  [0, 'Delta Air Lines', 'airfare', 38_640],
  [0, 'Hertz', 'rental_car', 41_275],
  [1, 'Holiday Inn Express', 'lodging', 64_890],
  [1, 'Uber', 'ground', 2_317],
  [2, 'Chipotle', 'meals', 1_486],
  [3, 'Shell', 'fuel', 4_402],
  [4, 'Starbucks', 'meals', 785],
  [5, 'Airport Parking', 'parking', 9_600],
];

/** What lets the physician work, and for how many days yet. */
const CREDENTIALS: readonly (Pick<Credential, 'type'> & Partial<Credential> & { days?: number })[] = [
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
const OFFERS: readonly (Pick<Offer, 'facility' | 'rateCents' | 'status'> & Partial<Offer> & {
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

const SIGNATURE: DrawnSignature = {
  height: 450,
  strokes: [
    [[90, 300], [160, 90], [220, 300], [150, 210], [240, 200], [300, 290], [330, 200], [360, 290]],
    [[430, 300], [470, 100], [520, 90], [500, 190], [440, 200], [560, 290], [620, 210], [900, 260]],
  ],
};

const MONTHS = new Intl.DateTimeFormat('en-US', { month: 'long', timeZone: 'UTC' });

/**
 * The stored state at the given day, "2026-03-10": everything since so many months, and two months
 * ahead. Ten years are 120 months.
 */
export function physician(today: string, months = 6) {
  const hospitals: Hospital[] = [];
  const assignments: Assignment[] = [];
  const shifts: Shift[] = [];
  const receipts: Receipt[] = [];
  const allocations: Allocation[] = [];
  const trips: Trip[] = [];
  const stamps = (day: string) => {
    const time = at(day, 9);
    return { createdAt: time, updatedAt: time, userEditedAt: time };
  };
  const first = Number(today.slice(0, 4)) * 12 + Number(today.slice(5, 7)) - 1 - months;

  for (const [i, hospital] of HOSPITALS.entries()) {
    const since = dayOf(Date.UTC(Math.floor(first / 12), first % 12, 1));
    hospitals.push({ ...hospital, id: `hospital_${i}`, ...stamps(since), timeZone: ZONE });
  }
  for (let month = first; month <= first + months + 2; month += 1) {
    for (const [b, { hospital, from, to, rateCents, unit }] of BLOCKS.entries()) {
      const key = `${month}_${b}`;
      const start = Date.UTC(Math.floor(month / 12), month % 12, from);
      const end = Date.UTC(Math.floor(month / 12), month % 12, to);
      const { name } = HOSPITALS[hospital];
      const isOver = dayOf(end) < today;
      const isSettled = dayOf(end + 45 * DAY) < today;
      const assignment: Assignment = {
        id: `assignment_${key}`,
        ...stamps(dayOf(start - 30 * DAY)),
        hospitalId: `hospital_${hospital}`,
        title: `${name} ${MONTHS.format(start)}`,
        startDate: dayOf(start),
        endDate: dayOf(end),
        pay: { rateCents, unit, payer: HOSPITALS[hospital].agency },
        status: isSettled ? 'closed' : 'active',
      };
      assignments.push(assignment);

      for (let day = start, i = 0; day <= end; day += DAY, i += 1) {
        if (i % 4 === 3) continue;
        const isNight = b === 1;
        const date = dayOf(day);
        const shift: Shift = {
          id: `shift_${key}_${i}`,
          ...stamps(dayOf(start - 30 * DAY)),
          title: isNight ? 'ED night shift' : 'ED day shift',
          start: at(date, isNight ? 19 : 7),
          end: at(date, isNight ? 31 : 19),
          location: HOSPITALS[hospital].location,
          hospitalId: `hospital_${hospital}`,
          assignmentId: assignment.id,
          source: 'manual',
          origin: 'manual',
          type: isNight ? 'night' : 'day',
        };
        shifts.push(shift);
      }

      for (const [i, [offset, merchant, category, amountCents]] of EXPENSES.entries()) {
        const date = dayOf(start + offset * DAY);
        if (date > today) continue;
        const receipt: Receipt = {
          id: `receipt_${key}_${i}`,
          ...stamps(date),
          merchant,
          amountCents: amountCents + ((month * 7 + b * 3) % 50) * 10,
          currency: 'USD',
          date,
          category,
          classification: category === 'meals' ? 'tax_deductible' : 'reimbursable',
          source: 'manual',
          reimbursement: isSettled ? 'reimbursed' : 'none',
        };
        receipts.push(receipt);
        // The latest ones still wait to be matched.
        const shift = shifts.find(({ assignmentId }) => assignmentId === assignment.id);
        if (!shift || (!isOver && i % 2 === 1)) continue;
        allocations.push({
          id: `allocation_${key}_${i}`,
          receiptId: receipt.id,
          shiftId: shift.id,
          amountCents: receipt.amountCents,
          createdAt: receipt.createdAt,
        });
      }

      if (dayOf(start) > today) continue;
      trips.push({
        id: `trip_${key}`,
        ...stamps(dayOf(start)),
        date: dayOf(start),
        from: 'Home',
        to: name,
        miles: 154.5,
        purpose: 'Travel to assignment',
        roundTrip: true,
      });
    }
  }

  // The hotel bill of each block was scanned, read wrongly, and corrected.
  for (const receipt of receipts.filter(({ category }) => category === 'lodging')) {
    const { merchant, amountCents, date, category, createdAt: capturedAt } = receipt;
    const misread = amountCents - 5_000;
    receipt.source = 'camera';
    receipt.original = {
      source: 'camera',
      capturedAt,
      values: { merchant, amountCents: misread, taxCents: null, date, category },
      rawText: `HOLIDAY INN EXPRESS\nROOM 214\nTOTAL ${misread / 100}`,
    };
    const change = { at: at(date, 12), by: 'user' as const };
    receipt.history = [
      { ...change, field: 'amountCents', from: misread, to: amountCents },
      { ...change, field: 'classification', from: 'personal', to: 'reimbursable', by: 'rule' },
    ];
  }
  const merchantRules: MerchantRule[] = [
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

  // The hospital that pays by the hour wants each week signed. The last one isn't yet.
  const timesheets = assignments
    .filter(({ pay }) => pay?.unit === 'hour')
    .flatMap((assignment) =>
      timesheetPeriods(assignment)
        .filter(({ to }) => to < today)
        .map(({ from, to }) => {
          const time = at(to, 20);
          const draft: Timesheet = {
            id: `timesheet_${assignment.id}_${from}`,
            ...stamps(from),
            assignmentId: assignment.id,
            periodStart: from,
            periodEnd: to,
            lines: timesheetLinesFromShifts(
              { assignment, hospital: hospitals[0], shifts, timesheets: [] },
              { from, to },
            ),
            status: 'draft',
          };
          if (assignment.endDate >= today) return draft;
          const signOff = {
            method: 'drawn' as const,
            name: 'Ada Lindqvist',
            title: 'Medical director',
            statement: 'I confirm the times on this timesheet are accurate.',
            signedAt: time,
            signature: SIGNATURE,
          };
          const approved = approveTimesheet(draft, signOff, time);
          return approved.ok ? approved.value : draft;
        }),
    );

  // Each assignment is billed once it is over, and paid a little early or, as yet, not at all.
  for (const assignment of assignments.filter(({ endDate }) => addDays(endDate, 1) < today)) {
    const { id, hospitalId, endDate, status } = assignment;
    const sentOn = addDays(endDate, 1);
    const dueOn = invoiceDueOn(sentOn);
    const work = {
      assignment,
      hospital: hospitals.find((hospital) => hospital.id === hospitalId),
      shifts: shifts.filter(({ assignmentId }) => assignmentId === id),
      timesheets: timesheets.filter(({ assignmentId }) => assignmentId === id),
    };
    assignment.invoices = [
      {
        id: `invoice_${id}`,
        reference: `INV-${sentOn.slice(2, 4)}${sentOn.slice(5, 7)}`,
        amountCents: proposedInvoiceCents(work, sentOn) ?? 0,
        sentOn,
        dueOn,
        ...(status === 'closed' && { paidOn: addDays(dueOn, -3) }),
      },
    ];
  }

  // The last statement shows a payment, something that the user has to judge, and a refund.
  const owed = assignments.flatMap(({ invoices = [] }) => invoices.filter(({ paidOn }) => !paidOn));
  const credits: readonly (readonly [string, number])[] = [
    ['ATLAS LOCUMS DES:ACH PMT ID:4711', owed[0]?.amountCents ?? 500_000],
    ['ZELLE FROM JAMIE ELLERY', 42_000],
    ['IRS TREAS 310 DES:TAX REF', 118_300],
  ];
  const deposits = credits.map(([description, amountCents], i): Deposit => ({
    id: `deposit_${i}`,
    date: addDays(today, i - 3),
    description,
    amountCents,
    importedAt: at(today, 8),
    ...(i === 2 && { dismissedAt: at(today, 8), userEditedAt: at(today, 8) }),
  }));

  const read = <Value>(value: Value, confidence: number) => ({ value, confidence });
  const drafts: StoredDraft[] = [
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

  const credentials = CREDENTIALS.map(
    ({ days, ...credential }, i): Credential => ({
      id: `cred_${i}`,
      ...stamps(addDays(today, -300)),
      ...credential,
      ...(days !== undefined && { expiresOn: addDays(today, days) }),
    }),
  );

  const inMonth = (day: string) => `${today.slice(0, 7)}-${day}`;
  const timeOff: TimeOff[] = [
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
  // In the calendar, one night of this month has moved since, and another was called off.
  const changed = shifts.filter(({ type, start }) => type === 'night' && start > inMonth('20')).slice(0, 2);
  for (const [i, shift] of changed.entries()) {
    shift.source = 'google';
    shift.externalId = `night_${i}`;
    shift.sourceState = i === 0 ? 'changed' : 'cancelled';
  }

  const cmeActivities = COURSES.map(({ daysAgo, ...course }, i): CmeActivity => {
    const completedOn = addDays(today, -daysAgo);
    return { id: `cme_${i}`, ...stamps(completedOn), completedOn, ...course };
  });

  const offers = OFFERS.map(
    ({ days, ...offer }, i): Offer => ({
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
    }),
  );

  return {
    offers,
    cmeActivities,
    timeOff,
    changedShiftIds: changed.map(({ id }) => id),
    session: { userId: 'local', email: '', provider: 'local' as const, signedInAt: at(today, 6) },
    onboarded: true,
    ...foundEvents(today),
    credentials,
    hospitals,
    assignments,
    shifts,
    receipts,
    allocations,
    trips,
    timesheets,
    deposits,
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
    drafts,
    merchantRules,
  };
}
