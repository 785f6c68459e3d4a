import type { Offer } from '../records/offer';

/** Two weeks of seven days at North Clinic, for tests that deal with offers. */
export function offerOf(fields: Partial<Offer> = {}): Offer {
  return {
    id: 'offer',
    createdAt: '2025-02-01T12:00:00.000Z',
    updatedAt: '2025-02-01T12:00:00.000Z',
    facility: 'North Clinic',
    rateCents: 15_000,
    unit: 'hour',
    startDate: '2025-03-03',
    endDate: '2025-03-16',
    shiftCount: 7,
    shiftHours: 12,
    shiftStartTime: '07:00',
    covered: { travel: true, lodging: true, rentalCar: true, malpractice: true },
    travelMode: 'fly',
    status: 'open',
    ...fields,
  };
}
