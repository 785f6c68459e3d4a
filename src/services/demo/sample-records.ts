import type { Assignment, Invoice } from '@/domain/records/assignment';
import type { CmeActivity } from '@/domain/records/cme-activity';
import type { Hospital } from '@/domain/records/hospital';
import type { TimeOff } from '@/domain/records/time-off';
import type { StoreState } from '@/store/state';

// What the demo shows beside the sample calendar, whose hospitals these are. Days count from the
// day on which the demo begins.

export type SampleAssignment = Pick<Assignment, 'title' | 'pay'> & {
  id?: string;
  hospital: Pick<Hospital, 'name' | 'agency' | 'location' | 'pay'>;
  from: number;
  to: number;
  invoices: readonly (Pick<Invoice, 'reference' | 'amountCents'> & {
    sent: number;
    paid?: number;
  })[];
};

export const SAMPLE_ASSIGNMENTS: readonly SampleAssignment[] = [
  {
    id: 'ui-review-larkfield',
    title: 'Larkfield ER',
    hospital: {
      name: 'Larkfield Regional Medical Center',
      agency: 'Cedarline Locums',
      location: 'Savannah, GA',
      pay: { rateCents: 20_000, unit: 'hour', netDays: 30 },
    },
    from: -4,
    to: -1,
    invoices: [{ reference: 'LRK-1042', amountCents: 480_000, sent: -1 }],
  },
  {
    title: 'Brindle Point nights',
    hospital: { name: 'Brindle Point Hospital', location: 'Charleston, SC' },
    pay: {
      rateCents: 190_000,
      unit: 'shift',
      payer: 'Harborway Staffing',
      netDays: 45,
      issues1099: true,
    },
    from: 1,
    to: 5,
    invoices: [],
  },
  {
    title: 'Tallowmere ED',
    hospital: {
      name: 'Tallowmere Medical Center',
      location: 'Columbia, SC',
      pay: { rateCents: 17_500, unit: 'hour', netDays: 30 },
    },
    from: -62,
    to: -56,
    invoices: [
      { reference: 'TM-0317', amountCents: 210_000, sent: -55, paid: -24 },
      { reference: 'TM-0318', amountCents: 420_000, sent: -50 },
    ],
  },
];

type OfferInput = Parameters<StoreState['saveOffer']>[0];
type ReceiptInput = Parameters<StoreState['saveReceipt']>[0];
type Days = { from: number; to: number };

export const SAMPLE_OFFERS: readonly (Omit<OfferInput, 'startDate' | 'endDate'> & Days)[] = [
  {
    facility: 'Marshgate Community Hospital',
    agency: 'Cedarline Locums',
    location: 'Brunswick, GA',
    state: 'GA',
    rateCents: 21_000,
    unit: 'hour',
    from: 21,
    to: 27,
    shiftCount: 5,
    shiftHours: 12,
    shiftStartTime: '07:00',
    stipendCents: 50_000,
    covered: { travel: true, lodging: true, rentalCar: false, malpractice: true },
    travelMode: 'drive',
    driveMiles: 80,
  },
  {
    facility: 'Osprey Lakes Medical Center',
    agency: 'Harborway Staffing',
    location: 'Lakeland, FL',
    state: 'FL',
    rateCents: 180_000,
    unit: 'shift',
    from: 35,
    to: 41,
    shiftCount: 4,
    shiftHours: 10,
    shiftStartTime: '19:00',
    covered: { travel: false, lodging: true, rentalCar: false, malpractice: true },
    travelMode: 'fly',
  },
];

export const SAMPLE_TIME_OFF: Pick<TimeOff, 'kind' | 'note'> & Days = {
  kind: 'vacation',
  from: 10,
  to: 14,
  note: 'Family trip',
};

export const SAMPLE_CME_ACTIVITY = {
  title: 'ACLS renewal',
  provider: 'Coastline Resuscitation Training',
  completed: -30,
  credits: 8,
  category: 'ama_pra_1',
  topics: [],
  feeCents: 25_000,
  addFeeReceipt: false,
} satisfies Partial<CmeActivity> & { completed: number; addFeeReceipt: boolean };

const manual = { source: 'manual' } as const;

export const SAMPLE_RECEIPTS: readonly (Omit<ReceiptInput, 'date'> & { day: number })[] = [
  { ...manual, merchant: 'Copper Skillet Diner', amountCents: 4_218, category: 'meals', day: -1 },
  { ...manual, merchant: 'Tidewater Inn', amountCents: 18_940, category: 'lodging', day: -2 },
  { ...manual, merchant: 'Pinecrest Fuel', amountCents: 5_612, category: 'fuel', day: -3 },
];
