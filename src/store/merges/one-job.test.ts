/*
 * Puts the merge rules for shifts to phones of a test world: one real job must end as one standing
 * shift, however many sources report it. `Phone.at` runs store actions at a given hour, `read`
 * brings calendar events in as candidates, and `accept` turns pending candidates into shifts.
 * Tests with two phones then sync and expect the same of both. The hours put the edits in order,
 * so changing one can change which side wins. The later tests share a table of sources and also
 * hold the cases in which two jobs must stay two.
 */
import { describe, expect, it } from 'vitest';
import { isStanding } from '@/domain/calendar/event-links';
import { candidateToShift } from '@/domain/calendar/review/candidates';
import { firstTicks } from '@/domain/calendar/review/first-ticks';
import { eventOf } from '@/domain/calendar/test-world/records';
import { mergeSnapshots } from '@/domain/merging/merge-snapshots';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import { isAwaitingConfirmation } from '@/domain/shifts/confirmation';
import { twinOf } from '@/domain/shifts/one-job';
import { presentFields } from '@/domain/values/present-fields';
import { applyRevertibly } from '../edits/revert';
import { placedCandidates } from '../placed-candidates';
import { useStore } from '../store';
import { startFresh } from '../test-store';
import { Phone } from '../test-world/phone';
import { at, block, inBothOrders, offer } from '../test-world/two-phones';

startFresh();

/**
 * Provider and id together name a calendar. The provider comes back as the `source` of accepted
 * shifts, and it is part of their ids, as in 'shift_ics_f20'.
 */
const feed = { provider: 'ics', calendarId: 'feed' } as const;
const phoneCalendar = { provider: 'device', calendarId: '1' } as const;
const harbour = 'Harbour Hospital';

/**
 * Gives an event that runs from 12:00 to 24:00 of the day: `shown(feed, 'f20', 20)` lasts from
 * at(12, 20) to at(24, 20). `fields` is spread last, so a key that is present with the value
 * `undefined` wipes the default. That is how tests get an event without a location.
 */
const shown = (
  place: Pick<CalendarEvent, 'provider' | 'calendarId'>,
  externalId: string,
  day: number,
  fields: Partial<CalendarEvent> = {},
) => {
  // `updated` wraps at 28, so an event on day 36 is stamped with day 8 while its hours stay on day
  // 36.
  const times = { start: at(12, day), end: at(24, day), updated: at(0, day % 28) };
  return eventOf({ ...place, externalId, title: 'ED Day', location: harbour, ...times, ...fields });
};

/** Accepts what waits, or only what the review ticks at first. */
const accept = (phone: Phone, hour: number, isTickedOnly = false) =>
  phone.at(at(hour), (store) => {
    // What was accepted earlier is no longer pending, so a second call offers just what is still
    // open.
    const waiting = store.candidates.filter(({ status }) => status === 'pending');
    // The ticks are worked out against the shifts as they are before anything is accepted.
    const ticked = firstTicks(placedCandidates(store, waiting), store.shifts);
    store.acceptCandidates(
      waiting.map(({ id }) => id).filter((id) => !isTickedOnly || ticked.has(id)),
    );
  });

/**
 * A deleted shift stays in `state.shifts` with a `deletedAt`, so jobs are counted through this
 * filter. Tests that look at `state.shifts` directly count removed shifts too.
 */
const standing = ({ state }: Phone) => state.shifts.filter(isStanding);
/**
 * Goes by the start, as the end at(24, day) already falls on the next day. Two shifts on one day
 * give that day twice, so these lists show duplicates as well as gaps.
 */
const daysOf = (phone: Phone) =>
  standing(phone)
    .map(({ start }) => new Date(start).getUTCDate())
    .sort((a, b) => a - b);

describe('one job is one shift', () => {
  it('when events take the place of the drafts of their offer, with what hangs on them', () => {
    const phone = new Phone();
    // These dates give drafts on the 10th, 14th, 18th and 22nd. None of the events below falls on
    // one of those days, so they can replace drafts only across days.
    phone.at(at(1), (store) => {
      store.acceptOffer(
        store.saveOffer({
          ...offer,
          startDate: '2026-03-10',
          endDate: '2026-03-25',
          shiftCount: 4,
        }),
      );
    });
    const draft = standing(phone)[0]!;
    phone.at(at(2), (store) => {
      const receipt = {
        merchant: 'Inn',
        amountCents: 900,
        date: '2026-03-10',
        source: 'manual',
      } as const;
      const id = store.saveReceipt({ ...receipt, category: 'lodging' });
      // The whole amount hangs on one draft. If that draft made way without handing its share on,
      // the share would point at a shift that no longer stands.
      store.setAllocations(id, [{ shiftId: draft.id, amountCents: 900 }]);
    });
    const events = [11, 15, 24].map((day) => shown(feed, `f${day}`, day));
    phone.read(at(3), feed, events);
    accept(phone, 4);
    // Three events replace three of the four drafts, and one draft is left: 3 + 1 = 4. Had the
    // events simply been added, there would be 7.
    expect(standing(phone)).toHaveLength(4);
    const assignmentIds = new Set(standing(phone).map(({ assignmentId }) => assignmentId));
    expect([...assignmentIds]).toEqual([phone.state.assignments[0]!.id]);
    const [share] = phone.state.allocations;
    // The share is looked up among the standing shifts, and the source 'ics' shows that it moved
    // from the draft to the shift of an event.
    expect(standing(phone).find(({ id }) => id === share?.shiftId)).toMatchObject({
      source: 'ics',
    });
    // A fifth event is a fifth shift.
    phone.read(at(5), feed, [...events, shown(feed, 'f12', 12), shown(feed, 'f13', 13)]);
    accept(phone, 6);
    // One of the two new events uses up the last draft, and the other finds none: 5 events against
    // 4 drafts make 5 shifts.
    expect(standing(phone)).toHaveLength(5);
  });

  it('that counts as confirmed where one phone has it typed, and the other added it by itself', () => {
    inBothOrders((syncAt, a, b) => {
      const hospitalId = a.at(at(1), (store) => store.saveHospital({ name: harbour }));
      syncAt(2);
      const hours = { start: at(12, 20), end: at(24, 20) };
      a.at(at(3), (store) =>
        store.saveShift({ title: 'My day', source: 'manual', hospitalId, ...hours }),
      );
      // The last sync was at hour 2, so this phone knows the hospital but not the shift that was
      // typed at hour 3.
      b.read(at(4), feed, [shown(feed, 'f20', 20)]);
      b.at(at(4), ({ candidates }) => {
        // An undefined `confirmedAt` together with this origin leaves the shift waiting for the
        // user's confirmation.
        const added = { origin: 'calendar_auto', confirmedAt: undefined, hospitalId } as const;
        const shift = candidateToShift(candidates[0]!, at(4), added);
        // Writes the shift straight into the state, past the review. The list can be replaced as a
        // whole because this phone has no shifts yet.
        useStore.setState({ shifts: [presentFields(shift)] });
      });
      syncAt(5);
      for (const phone of [a, b]) {
        // The merged shift takes its title from the typed copy and its source from the calendar.
        // Having typed it counts as confirming it, so nothing is left to ask.
        expect(standing(phone)).toMatchObject([{ title: 'My day', source: 'ics' }]);
        expect(standing(phone).filter(isAwaitingConfirmation)).toEqual([]);
      }
    });
  });

  it('when events that say too little of their hospital take the place of drafts', () => {
    const phone = new Phone();
    const days = { startDate: '2026-03-10', endDate: '2026-03-25', shiftCount: 4 };
    phone.at(at(1), (store) => void store.acceptOffer(store.saveOffer({ ...offer, ...days })));
    expect(daysOf(phone)).toEqual([10, 14, 18, 22]);
    // 'HBR' is not the name of the hospital, so the location alone doesn't tie these events to the
    // offer.
    const events = [10, 13, 18, 21].map((day) => shown(feed, `f${day}`, day, { location: 'HBR' }));
    phone.read(at(3), feed, events);
    accept(phone, 4, true);
    // The 10th and 18th meet drafts of their own day, while the 13th takes the place of the 14th
    // and the 21st that of the 22nd.
    expect(daysOf(phone)).toEqual([10, 13, 18, 21]);
    const [{ id, hospitalId } = {}] = phone.state.assignments;
    // `toMatchObject` also compares the length of arrays, so this asks for exactly four shifts,
    // with the assignment and the hospital of the offer on each of them.
    expect(standing(phone)).toMatchObject(events.map(() => ({ assignmentId: id, hospitalId })));
  });

  const address = `${harbour}, 12 Bay Road, Salem, OR 97301`;
  it.each([
    ['no draft makes way for a second hospital', address, {}, 2],
    [
      'no draft makes way for one in the next street',
      address,
      { title: 'HBR 7a-7p', location: '900 Oak Street, Salem, OR 97301' },
      2,
    ],
    ['drafts make way for shifts without the address', address, { title: 'HBR 7p-7a' }, 0],
    ['drafts make way for another ward', 'HBR 4 West', {}, 0],
  ])('but %s', (_case, location, fields, looseShifts) => {
    const phone = new Phone();
    const days = { startDate: '2026-03-10', endDate: '2026-03-25', shiftCount: 4 };
    phone.at(at(1), (store) => void store.acceptOffer(store.saveOffer({ ...offer, ...days })));
    // The first and the last case pass the same later events and differ only in the location given
    // here. What was accepted earlier therefore decides whether an event without a location fits
    // the assignment.
    const own = shown(feed, 'f10', 10, { title: 'HBR 7a-7p', location });
    phone.read(at(3), feed, [own]);
    accept(phone, 4);
    // `fields` comes after the empty location, so the second case can still put its own address
    // in.
    const others = [14, 15].map((day) =>
      shown(feed, `f${day}`, day, { location: undefined, ...fields }),
    );
    // A read stands for the whole calendar, and an event that is missing from it counts as called
    // off. The first event is therefore passed again.
    phone.read(at(5), feed, [own, ...others]);
    accept(phone, 6);
    // Either 4 + 2 = 6 or 4 + 0 = 4. In the first two cases the event of the 14th stands beside
    // the draft of that same day, so sharing a day is not enough to replace it.
    expect(standing(phone)).toHaveLength(days.shiftCount + looseShifts);
    expect(standing(phone).filter((shift) => !shift.assignmentId)).toHaveLength(looseShifts);
  });

  it('but none takes the place of a draft of another day that the user gives to no assignment', () => {
    const phone = new Phone();
    const days = { startDate: '2026-03-10', endDate: '2026-03-25', shiftCount: 4 };
    phone.at(at(1), (store) => void store.acceptOffer(store.saveOffer({ ...offer, ...days })));
    phone.read(at(3), feed, [shown(feed, 'f10', 10), shown(feed, 'f13', 13)]);
    phone.at(at(4), (store) =>
      store.acceptCandidates(
        store.candidates.map(({ id }) => id),
        null,
      ),
    );
    // With `null` for the assignment, the event of the 10th still replaces the draft of that day.
    // The event of the 13th doesn't reach for the draft of the 14th, so five days remain.
    expect(daysOf(phone)).toEqual([10, 13, 14, 18, 22]);
  });

  it('whose hours are asked for once where one phone has others than the calendar of the other', () => {
    inBothOrders((syncAt, a, b) => {
      const hospitalId = a.at(at(1), (store) => store.saveHospital({ name: harbour }));
      syncAt(2);
      const typed = { title: 'Long day', source: 'manual', hospitalId } as const;
      const hours = { start: at(12, 20), end: at(26, 20) };
      a.at(at(3), (store) => store.saveShift({ ...typed, ...hours }));
      b.read(at(3), feed, [shown(feed, 'f20', 20)]);
      accept(b, 4);
      syncAt(5);
      const open = [a, b].flatMap(({ state }) => state.changedShiftIds);
      // Joins the questions of both phones. If each phone asked about the shift, its id would be
      // in the list twice, so this also proves that just one of them asks.
      expect(open).toEqual(standing(a).map(({ id }) => id));
      a.at(at(6), (store) => store.takeCalendarVersion(open[0]!));
      syncAt(7);
      for (const phone of [a, b]) {
        // Taking the calendar's version changes the end from at(26, 20) to at(24, 20) and leaves
        // the typed title alone.
        expect(standing(phone)).toMatchObject([{ title: 'Long day', end: at(24, 20) }]);
        expect(phone.state.changedShiftIds).toEqual([]);
      }
    });
  });

  it('and has one invoice, where it was typed and billed on two phones', () => {
    inBothOrders((syncAt, a, b) => {
      const hospitalId = a.at(at(1), (store) => store.saveHospital({ name: harbour }));
      const assignmentId = a.at(at(1), (store) => store.saveAssignment({ ...block, hospitalId }));
      syncAt(2);
      const hours = { start: at(12, 20), end: at(24, 20) };
      // Each phone types and bills the job without knowing of the other, so two shifts and two
      // invoices, under different ids, go into the sync.
      for (const [phone, hour] of [[a, 3] as const, [b, 4] as const]) {
        const typed = { title: 'ED Day', source: 'manual', hospitalId, assignmentId } as const;
        const id = phone.at(at(hour), (store) => store.saveShift({ ...typed, ...hours }));
        const invoice = { amountCents: 240_000, sentOn: '2026-03-22', dueOn: '2026-04-21' };
        phone.at(at(hour, 22), (store) =>
          store.saveInvoice(assignmentId, { ...invoice, billedShifts: [{ id, ...hours }] }),
        );
      }
      syncAt(5);
      for (const phone of [a, b]) {
        const [{ id } = {}, ...others] = standing(phone);
        expect(others).toEqual([]);
        // The arrays must match in length, so there is one invoice with one billed shift. Its id
        // must be that of the shift that still stands, also if the invoice was first saved with
        // the id of the other copy.
        expect(phone.state.assignments).toMatchObject([{ invoices: [{ billedShifts: [{ id }] }] }]);
      }
    });
  });

  it('but no draft that was signed or billed makes way for work of another day', () => {
    const phone = new Phone();
    const days = { startDate: '2026-03-10', endDate: '2026-03-12' };
    phone.at(at(1), (store) => store.acceptOffer(store.saveOffer({ ...offer, ...days })));
    const { id } = phone.state.assignments[0]!;
    // Takes the three drafts in list order. The first two names tell what happens to them next,
    // and the third stays untouched.
    const [signed, billed, open] = standing(phone);
    phone.at(at(1, 13), (store) => {
      const { start, end } = signed!;
      // Being listed on a timesheet is enough to hold a draft here: no sign-off is passed.
      store.saveTimesheet({
        assignmentId: id,
        periodStart: '2026-03-09',
        periodEnd: '2026-03-15',
        lines: [{ id: 'l1', shiftId: signed!.id, start, end, breakMinutes: 0, callHours: 0 }],
      });
      const invoice = { id: 'i1', amountCents: 300_000, sentOn: '2026-03-13', dueOn: '2026-04-12' };
      const billedShifts = [{ id: billed!.id, start: billed!.start, end: billed!.end }];
      store.saveInvoice(id, { ...invoice, billedShifts });
    });
    // All three days lie outside the offer, which ends on the 12th, so no event can replace a
    // draft by sharing its day.
    phone.read(
      at(2, 13),
      feed,
      [16, 17, 18].map((day) => shown(feed, `f${day}`, day)),
    );
    phone.at(at(3, 13), (store) =>
      store.acceptCandidates(
        store.candidates.map((one) => one.id),
        id,
      ),
    );
    const left = standing(phone).filter(({ source }) => source === 'manual');
    // Drafts have the source 'manual' and shifts from the feed don't, so this filter leaves the
    // drafts. Three events find one free draft, and it stays in the state with a `deletedAt`.
    expect(left.map((shift) => shift.id)).toEqual([signed!.id, billed!.id]);
    expect(phone.state.shifts.find((shift) => shift.id === open!.id)?.deletedAt).toBeDefined();
  });

  it.each(['after', 'before'])(
    'also when an event is confirmed that was added without review %s its offer was accepted',
    (order) => {
      const phone = new Phone();
      const acceptOffer = (hour: number) =>
        phone.at(at(hour), (store) => store.acceptOffer(store.saveOffer(offer)));
      // In the order 'before' there is no assignment yet when the event is added, so its shift
      // starts without one.
      const id = order === 'after' ? acceptOffer(1) : undefined;
      phone.read(at(2), feed, [shown(feed, 'f36', 36)]);
      const added = phone.at(at(2), ({ candidates, shifts, hospitals, saveHospital }) => {
        // Without an accepted offer there may be no hospital to refer to, so one is saved first.
        const hospitalId = hospitals[0]?.id ?? saveHospital({ name: harbour });
        const place = { assignmentId: id, hospitalId, origin: 'calendar_auto' } as const;
        const shift = candidateToShift(candidates[0]!, at(2), { ...place, confirmedAt: undefined });
        useStore.setState({ shifts: [...shifts, presentFields(shift)] });
        return shift.id;
      });
      if (order === 'before') acceptOffer(3);
      phone.at(at(4), (store) => store.confirmAutoAddedShift(added));
      // Confirming makes one draft give way. Otherwise the added shift would be counted on top of
      // the shifts of the offer.
      expect(standing(phone)).toHaveLength(offer.shiftCount);
    },
  );

  it('but not when one of a second hospital is confirmed that was added without review', () => {
    const phone = new Phone();
    const days = { startDate: '2026-03-10', endDate: '2026-03-25', shiftCount: 4 };
    phone.at(at(1), (store) => void store.acceptOffer(store.saveOffer({ ...offer, ...days })));
    const own = shown(feed, 'f10', 10, { title: 'HBR 7a-7p', location: address });
    phone.read(at(2), feed, [own]);
    accept(phone, 3);
    phone.read(at(4), feed, [own, shown(feed, 'f14', 14, { location: undefined })]);
    const added = phone.at(at(4), ({ candidates, shifts }) => {
      // The event of the 10th was accepted at hour 3, so the one still pending is that of the
      // 14th.
      const found = candidates.find(({ status }) => status === 'pending')!;
      // Without `inference`, and with no hospital or assignment passed, the shift carries no hint
      // of where it belongs.
      const shift = candidateToShift({ ...found, inference: undefined }, at(4), {
        origin: 'calendar_auto',
        confirmedAt: undefined,
      });
      useStore.setState({ shifts: [...shifts, presentFields(shift)] });
      return shift.id;
    });
    phone.at(at(5), (store) => store.confirmAutoAddedShift(added));
    // There is a draft on the 14th too, yet it stays, and the count goes from 4 to 5.
    expect(standing(phone)).toHaveLength(days.shiftCount + 1);
  });

  it('when a typed shift is found in the calendar: it keeps its words, and moves', () => {
    const phone = new Phone();
    const typed = { title: 'ER', start: at(12, 20), end: at(24, 20), source: 'manual' } as const;
    const id = phone.at(at(1), (store) => store.saveShift({ ...typed, notes: 'Gate 4' }));
    const others = [shown(feed, 'f22', 22), shown(feed, 'f23', 23)];
    phone.read(at(2), feed, [shown(feed, 'f20', 20), ...others]);
    accept(phone, 3);
    expect(daysOf(phone)).toEqual([20, 22, 23]);
    // The event keeps its id and moves by a day. `updated` is set to the hour of this read in
    // place of the date that `shown` derives.
    phone.read(at(4), feed, [{ ...shown(feed, 'f20', 21), updated: at(4) }, ...others]);
    expect(daysOf(phone)).toEqual([21, 22, 23]);
    const moved = standing(phone).find((shift) => shift.id === id);
    // The typed shift keeps its id. Its title is recorded as edited by the user and so resists the
    // calendar, while the hours are not recorded and follow it.
    expect(moved).toMatchObject({ title: 'ER', notes: 'Gate 4', userEditedFields: ['title'] });
  });

  it('when two calendars call it differently, and what is ticked is accepted', () => {
    const phone = new Phone();
    phone.read(at(1), feed, [shown(feed, 'f20', 20), shown(feed, 'f21', 21)]);
    phone.read(at(2), phoneCalendar, [shown(phoneCalendar, '7', 20, { title: 'Work' })]);
    // 'Work' has the hours of the shift on the 20th under another title. Whether it is ticked or
    // left open, it must not become a third shift.
    accept(phone, 3, true);
    expect(daysOf(phone)).toEqual([20, 21]);
    // A second round must not tick what the first one left open.
    accept(phone, 4, true);
    expect(daysOf(phone)).toEqual([20, 21]);
  });

  const days = [20, 21, 22];
  const inFeed = days.map((day) => shown(feed, `f${day}`, day));
  // Gives the same three jobs under ids that belong to one phone's calendar: `onPhone(10)` has the
  // ids 30 to 32, and `onPhone(50)` has 70 to 72.
  const onPhone = (first: number) =>
    days.map((day) => shown(phoneCalendar, String(first + day), day));
  const typedShifts = days.map((day) => ({
    title: 'ED Day',
    start: at(12, day),
    end: at(24, day),
    location: harbour,
    source: 'manual' as const,
  }));
  // Brings the three jobs into a phone from one source at the given hour.
  type Way = (phone: Phone, hour: number) => void;
  const ways: Record<string, Way> = {
    'a feed': (phone, hour) => {
      phone.read(at(hour), feed, inFeed);
      accept(phone, hour);
    },
    'its own calendar': (phone, hour) => {
      // The hour also shifts the ids. At hours 2 and 3 the phones have 22 to 24 and 23 to 25, so
      // the id 23 is day 21 on one and day 20 on the other. Equal ids of device calendars on two
      // phones thus don't mean the same job.
      phone.read(at(hour), phoneCalendar, onPhone(hour));
      accept(phone, hour);
    },
    'the user': (phone, hour) => {
      for (const shift of typedShifts) phone.at(at(hour), (store) => store.saveShift(shift));
    },
  };
  const names = Object.keys(ways);

  // Pairs each source with each, itself included, which makes 3 × 3 = 9 cases.
  it.each(names.flatMap((one) => names.map((other) => [one, other] as const)))(
    'on two phones, one of which has it from %s and one from %s',
    (one, other) => {
      inBothOrders((syncAt, a, b) => {
        const hospital = { name: harbour };
        a.at(at(1), (store) => store.saveHospital(hospital));
        syncAt(1);
        ways[one]!(a, 2);
        ways[other]!(b, 3);
        // The receipt is attached before the sync, so the share must find its way to whichever
        // copy of the job survives.
        const [first] = standing(a);
        a.at(at(4), (store) => {
          const receipt = { merchant: 'Inn', amountCents: 900, date: '2026-03-20' } as const;
          const id = store.saveReceipt({ ...receipt, source: 'manual', category: 'lodging' });
          store.setAllocations(id, [{ shiftId: first!.id, amountCents: 900 }]);
        });
        syncAt(5);
        for (const phone of [a, b]) {
          expect(daysOf(phone)).toEqual(days);
          const [share] = phone.state.allocations;
          const held = standing(phone).find(({ id }) => id === share?.shiftId);
          expect(held?.start).toBe(first!.start);
        }
        // The agency moves the last one, and each phone that reads a calendar sees it.
        for (const [phone, way, hour] of [
          [a, one, 2],
          [b, other, 3],
        ] as const) {
          if (way === 'the user') continue;
          const place = way === 'a feed' ? feed : phoneCalendar;
          // The hour has to be the one passed to `ways` above. Any other would give different ids,
          // and the read would no longer describe the same events.
          const events = way === 'a feed' ? inFeed : onPhone(hour);
          const moved = { ...events[2]!, start: at(12, 25), end: at(24, 25), updated: at(6) };
          phone.read(at(6), place, [events[0]!, events[1]!, moved]);
        }
        syncAt(7);
        // The last job goes from the 22nd to the 25th on both phones as soon as one of them reads
        // a calendar. Where both typed it, nobody learns of the move.
        const expected = one === other && one === 'the user' ? days : [20, 21, 25];
        for (const phone of [a, b]) expect(daysOf(phone)).toEqual(expected);
      });
    },
  );

  it('when it was called off and kept, and comes in once more', () => {
    // Accepts four events, lets the first vanish from the feed and keeps its shift all the same.
    // It returns the three events that are left, so that a later read doesn't call off more.
    const kept = (phone: Phone) => {
      const onFeed = [20, 21, 22, 23].map((day) => shown(feed, `f${day}`, day));
      phone.read(at(1), feed, onFeed);
      accept(phone, 2);
      phone.read(at(3), feed, onFeed.slice(1));
      phone.at(at(4), (store) => store.keepCancelledShift('shift_ics_f20'));
      return onFeed.slice(1);
    };
    const phone = new Phone();
    const left = kept(phone);
    const work = shown(phoneCalendar, '7', 20, { title: 'Work' });
    phone.readAll(at(5), [feed, phoneCalendar], [...left, work]);
    accept(phone, 6, true);
    // Counts the whole list, removed shifts included, so a duplicate that was added and then
    // deleted would show up as well.
    expect(phone.state.shifts).toHaveLength(4);
    inBothOrders((syncAt, a, b) => {
      kept(a);
      b.read(at(4), phoneCalendar, [shown(phoneCalendar, '7', 20)]);
      accept(b, 5);
      syncAt(6);
      for (const { state } of [a, b]) expect(state.shifts).toHaveLength(4);
    });
  });

  it('on a new phone, whose calendar has moved it by an hour since the last backup', () => {
    const [old, fresh] = [new Phone(), new Phone()];
    old.read(at(1), phoneCalendar, onPhone(10));
    accept(old, 2);
    fresh.restore(at(3), old.backup());
    // The new phone has other ids for the same events, and one has moved by an hour besides.
    // Neither the id nor the start alone leads to its shift.
    const moved = { ...onPhone(50)[0]!, start: at(13, 20), end: at(25, 20) };
    fresh.read(at(4), phoneCalendar, [moved, ...onPhone(50).slice(1)]);
    expect(fresh.state.candidates.filter(({ status }) => status === 'pending')).toEqual([]);
    expect(standing(fresh).map(({ start }) => start)).toEqual([at(13, 20), at(12, 21), at(12, 22)]);
  });

  it('on a new phone that has read its calendar before the restore', () => {
    const [old, fresh] = [new Phone(), new Phone()];
    old.read(at(1), phoneCalendar, onPhone(10));
    accept(old, 2);
    old.at(at(3), (store) => store.saveShift({ ...store.shifts[0]!, notes: 'Gate 4' }));
    fresh.read(at(4), phoneCalendar, onPhone(50));
    accept(fresh, 5);
    // The summary is worked out before the restore, while the new phone still has its own copies.
    const { summary } = mergeSnapshots(fresh.backup(), old.backup());
    // The three shifts of the backup meet their counterparts. Only the one with the note changes
    // something, hence 1 updated and 2 unchanged.
    expect(summary.collections.shifts).toMatchObject({ added: 0, updated: 1, unchanged: 2 });
    fresh.restore(at(6), old.backup());
    expect(daysOf(fresh)).toEqual(days);
    expect(standing(fresh).filter(({ notes }) => notes === 'Gate 4')).toHaveLength(1);
    // This event has the id that the new phone gave it. The restored shift must still be tied to
    // that id, or the move to the 25th would be missed.
    const moved = { ...onPhone(50)[2]!, start: at(12, 25), end: at(24, 25) };
    fresh.read(at(7), phoneCalendar, [...onPhone(50).slice(0, 2), moved]);
    expect(daysOf(fresh)).toEqual([20, 21, 25]);
  });

  const held = (phone: Phone, shiftId: string) => {
    const { allocations, timesheets, trips } = phone.state;
    // Shares and trips are those of the given shift, but `lines` names the shifts of all
    // timesheets, in order.
    return {
      cents: allocations.filter((share) => share.shiftId === shiftId).map((one) => one.amountCents),
      lines: timesheets.flatMap(({ lines }) => lines.map((line) => line.shiftId)),
      trips: trips.filter((trip) => trip.shiftId === shiftId).length,
    };
  };

  /** What hangs on two shifts, also on both at once. */
  const spendOn = (phone: Phone, hour: number, first: string, second: string) =>
    phone.at(at(hour), (store) => {
      const receipt = { merchant: 'Inn', amountCents: 900, date: '2026-03-20' } as const;
      const id = store.saveReceipt({ ...receipt, source: 'manual', category: 'lodging' });
      // The 900 cents are split into 500 and 400. When the second shift goes, the first must end
      // with their sum in a single share.
      store.setAllocations(id, [
        { shiftId: first, amountCents: 500 },
        { shiftId: second, amountCents: 400 },
      ]);
      const way = { from: 'Home', to: 'Work', purpose: 'Shift', roundTrip: true, miles: 9 };
      store.saveTrip({ ...way, date: '2026-03-20', shiftId: second });
      const line = { start: at(12, 20), end: at(24, 20), breakMinutes: 0, callHours: 0 };
      store.saveTimesheet({
        assignmentId: 'a1',
        periodStart: '2026-03-16',
        periodEnd: '2026-03-22',
        lines: [first, second].map((shiftId) => ({ ...line, id: `line ${shiftId}`, shiftId })),
      });
    });

  it('once two calendars agree again: the other copy asks, and leaves what hangs on it', () => {
    inBothOrders((syncAt, a, b) => {
      const onFeed = [20, 21, 22, 23].map((day) => shown(feed, `f${day}`, day));
      // This copy starts a day off, on the 19th, so it is accepted as a job of its own before its
      // calendar catches up.
      const lagging = shown(phoneCalendar, '7', 19);
      a.readAll(at(1), [feed, phoneCalendar], [...onFeed, lagging]);
      accept(a, 2);
      syncAt(3);
      const agreeing = { ...shown(phoneCalendar, '7', 20), updated: at(4) };
      a.readAll(at(4), [feed, phoneCalendar], [...onFeed, agreeing]);
      // Only now do two shifts share their hours. `twin` is the one for which `twinOf` finds
      // another, and `kept` is what it finds.
      const twin = a.state.shifts.find((shift) => twinOf(shift, a.state.shifts))!;
      const kept = twinOf(twin, a.state.shifts)!;
      expect(a.state.changedShiftIds).toContain(twin.id);
      a.at(at(5), (store) => store.saveShift({ ...kept, notes: 'Gate 4' }));
      a.at(at(5), (store) => store.saveShift({ ...twin, notes: 'Ask for Ann' }));
      spendOn(a, 5, kept.id, twin.id);
      syncAt(6);
      expect(b.state.changedShiftIds).toEqual([twin.id]);
      const before = held(b, twin.id);
      // Reads the state when it is called, so the same function works inside `applyRevertibly` and
      // on its own, on the phone whose `at` runs it.
      const remove = () => useStore.getState().deleteShift(twin.id);
      const undo = b.at(at(7), () => applyRevertibly(remove));
      // `lines` is left out here, as the timesheet goes on listing the removed shift.
      expect(held(b, twin.id)).toMatchObject({ cents: [], trips: 0 });
      b.at(at(7), undo);
      expect(held(b, twin.id)).toEqual(before);
      b.at(at(7), remove);
      b.at(at(7), (store) => store.confirmShiftChange(twin.id));
      syncAt(8);
      for (const phone of [a, b]) {
        expect(phone.state.changedShiftIds).not.toContain(twin.id);
        expect(daysOf(phone)).toEqual([20, 21, 22, 23]);
        // A signed page that lists both keeps the second as a line of work that is gone.
        expect(held(phone, kept.id)).toEqual({ cents: [900], lines: [kept.id, twin.id], trips: 1 });
        // Shifts without notes drop out through the empty array. What remains is one text that
        // joins the notes of both copies.
        const notes = standing(phone).flatMap((shift) => shift.notes ?? []);
        expect(notes).toEqual(['Gate 4\nAsk for Ann']);
      }
    });
  });

  it('also where each phone has removed another copy', () => {
    inBothOrders((syncAt, a, b) => {
      ways['a feed']!(a, 1);
      a.at(at(2), (store) => store.saveShift({ ...typedShifts[0]!, location: 'Tower 2' }));
      const [event, typed] = [a.state.shifts[0]!, a.state.shifts.at(-1)!];
      syncAt(3);
      const removeFor = (phone: Phone, gone: string, sameJobAs: string) =>
        phone.at(at(4), (store) => {
          // Marks one copy as called off in favour of the other before deleting it. The two phones
          // do this the opposite way round.
          const called = { sourceState: 'cancelled', sameJobAs } as const;
          const shifts = store.shifts.map((one) => (one.id === gone ? { ...one, ...called } : one));
          useStore.setState({ shifts });
          useStore.getState().deleteShift(gone);
        });
      removeFor(a, event.id, typed.id);
      removeFor(b, typed.id, event.id);
      syncAt(5);
      // Were both deletions carried over as they are, the 20th would be gone from both phones. One
      // copy has to stand.
      for (const phone of [a, b]) expect(daysOf(phone)).toEqual(days);
    });
  });

  const call = { title: 'Backup call', location: 'Birch Clinic, Ocala, FL' };
  // The end is exclusive, so the block covers the 20th, 21st and 22nd. It overlaps the shift of
  // the 20th without being the same job.
  const several = {
    allDay: true,
    dates: { startDate: '2026-03-20', endDateExclusive: '2026-03-23' },
  };
  it.each<[string, Partial<CalendarEvent>[], Partial<CalendarEvent>[]]>([
    ['two equal events of one calendar', [{}, {}], [{}, {}]],
    ['equal hours at two hospitals', [{}], [{ location: 'Birch Clinic, Ocala, FL' }]],
    ['call beside a shift', [{}], [call]],
    ['a block of days beside a shift', [{}], [{ ...several, start: at(0, 20), end: at(0, 23) }]],
  ])('but two jobs are two: %s', (_what, first, second) => {
    inBothOrders((syncAt, a, b) => {
      a.at(at(1), (store) => {
        store.saveHospital({ name: harbour });
        store.saveHospital({ name: 'Birch Clinic', location: 'Ocala, FL' });
      });
      syncAt(1);
      // Numbers the events from 10 on one phone and from 50 on the other, so no id is shared
      // between them.
      const eventsOf = (fields: Partial<CalendarEvent>[], number: number) =>
        fields.map((one, index) => shown(phoneCalendar, String(number + index), 20, one));
      a.read(at(2), phoneCalendar, eventsOf(first, 10));
      b.read(at(2), phoneCalendar, eventsOf(second, 50));
      accept(a, 3);
      accept(b, 3);
      syncAt(4);
      // In the first case each phone brings two equal events: they pair up across the phones, but
      // not within one calendar, so 2 + 2 makes 2. In the others each brings one, and 1 + 1 stays
      // 2.
      for (const phone of [a, b]) expect(standing(phone)).toHaveLength(2);
    });
  });
});
