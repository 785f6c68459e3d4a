/*
 * Plays phones that read calendars, accept events and then exchange their data, to check that a
 * merge neither doubles a shift nor loses a decision. Each phone has its own data and runs its
 * actions on the shared store at a given time. The usual path is read, accept, sync and read
 * again, because a fault may show only when the calendar is read after the merge. Most tests run
 * through `inBothOrders`, as the outcome must not depend on which phone's data is merged first.
 */
import { describe, expect, it } from 'vitest';
import { isStanding } from '@/domain/calendar/event-links';
import { blockOf, eventOf } from '@/domain/calendar/test-world/records';
import type { AssignmentSuggestion } from '@/domain/records/assignment-suggestion';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import type { CandidateShift } from '@/domain/records/candidate-shift';
import { outboundShifts } from '@/domain/shifts/confirmation';
import { findById } from '@/domain/values/find-by-id';
import { applyRevertibly } from '../edits/revert';
import { useStore } from '../store';
import { startFresh } from '../test-store';
import { Phone } from '../test-world/phone';
import { at, inBothOrders, offer } from '../test-world/two-phones';

startFresh();

describe('phones that read calendars', () => {
  // Both phones use this provider and calendar id, yet each has a calendar of its own. An event
  // number such as 42 therefore means something on one phone only.
  const phoneCalendar = { provider: 'device', calendarId: '1' } as const;
  // Lasts twelve hours from the given hour, so the default is 07:00 to 19:00. A later hour than 11
  // would run past the end of the day.
  const event = (externalId: string, day: number, title: string, hour = 7) =>
    eventOf({ ...phoneCalendar, externalId, title, start: at(hour, day), end: at(hour + 12, day) });
  // Accepts whatever is pending on that phone at this moment. A test that wants to leave an event
  // open has to accept by id instead.
  const accept = (phone: Phone, time: string) =>
    phone.at(time, (store) => {
      const { candidates } = store;
      store.acceptCandidates(candidates.filter(waits).map(({ id }) => id));
    });
  const waits = ({ status }: CandidateShift) => status === 'pending';

  it('of their own keep each shift at its own event', () => {
    inBothOrders((syncAt, a, b) => {
      // One shift has two numbers, 42 on the first phone and 17 on the second, where 42 is a
      // dentist's visit. Matching by number alone would tie the shift to the dentist.
      const [shown, shownOnB] = [event('42', 20, 'ED Mercy'), event('17', 20, 'ED Mercy')];
      const dentist = event('42', 22, 'Dentist');
      a.read(at(1), phoneCalendar, [shown]);
      accept(a, at(2));
      b.read(at(3), phoneCalendar, [dentist, shownOnB]);
      syncAt(4);
      // Nothing is offered a second time, on whichever phone.
      expect(b.state.candidates.filter(waits)).toMatchObject([{ event: { title: 'Dentist' } }]);

      // The second read shows whether the merged shift has found its own event here: it must
      // follow 17 and not move to the 22nd with the dentist.
      b.read(at(5), phoneCalendar, [dentist, shownOnB]);
      expect(b.state.shifts).toMatchObject([{ title: 'ED Mercy', externalId: '17' }]);
      const moved = { ...event('17', 21, 'ED Mercy'), updated: at(6) };
      b.read(at(6), phoneCalendar, [dentist, moved]);
      expect(b.state.shifts).toMatchObject([{ start: at(7, 21) }]);
      syncAt(7);
      // The new time travels between the phones, but the event number does not: each one keeps the
      // number that its own calendar uses.
      expect(a.state.shifts).toMatchObject([{ start: at(7, 21), externalId: '42' }]);
      expect(b.state.shifts).toMatchObject([{ start: at(7, 21), externalId: '17' }]);
    });
  });

  // The same two events are seen through an account on one phone and through the device calendar
  // on the other, under different ids. The second phone must recognize them as accepted, even when
  // it first reads them after the shifts have ended.
  it('offer nothing that another one has accepted from its account, also once it is over', () => {
    const account = { provider: 'google', calendarId: 'work' } as const;
    const onPhone = [event('1', 20, 'ED'), event('2', 21, 'ICU')];
    for (const day of [21, 24]) {
      inBothOrders((syncAt, a, b) => {
        a.read(
          at(1),
          account,
          onPhone.map((one) => ({ ...one, ...account, externalId: `g${one.externalId}` })),
        );
        accept(a, at(2));
        // The user lengthens the first shift by two hours, so its end no longer equals that of the
        // event. It must be recognized all the same, and keep 21:00.
        a.at(at(21, 20), (store) => store.saveShift({ ...store.shifts[0]!, end: at(21, 20) }));
        // 24 × 18 + 22 hours is 22:00 on March 20, an hour after the edit. An earlier sync would
        // not carry the new end.
        syncAt(24 * 18 + 22);
        // Reads twice, since an event that is passed over at first could still be offered on the
        // next read.
        for (const hour of [22, 23]) b.read(at(hour, day), phoneCalendar, onPhone);
        expect(b.state.candidates.filter(waits)).toEqual([]);
        expect(b.state.shifts).toMatchObject([{ end: at(21, 20) }, { end: at(19, 21) }]);
      });
    }
  });

  it('call off a shift that an "Undo" brings back after its event has gone', () => {
    const phone = new Phone();
    // These stay listed in each read, so a single event is missing and the calendar as a whole is
    // not empty.
    const others = [event('1', 22, 'ED'), event('2', 23, 'ED'), event('3', 24, 'ED')];
    phone.read(at(1), phoneCalendar, [event('off', 20, 'ED'), ...others]);
    accept(phone, at(2));
    const { id } = phone.state.shifts.find(({ start }) => start === at(7, 20))!;
    // `applyRevertibly` hands back the function that undoes the deletion. It is kept and run two
    // hours later, after a read that no longer shows the event.
    const undo = phone.at(at(3), (store) => applyRevertibly(() => store.deleteShift(id)));
    phone.read(at(4), phoneCalendar, others);
    phone.at(at(5), undo);
    // At the read before, the shift was deleted and there was nothing to call off. Only this one
    // can find the restored shift without its event.
    phone.read(at(6), phoneCalendar, others);
    expect(phone.state.changedShiftIds).toEqual([id]);
    expect(phone.state.shifts.filter(isStanding)).toHaveLength(3);
  });

  // Both phones hold the same suggestion, and one makes an assignment of it. The other has to take
  // over the answer with the assignment's id, or it would go on asking and could create a second
  // one.
  it('make one assignment of a block that both have found', () => {
    const found: AssignmentSuggestion = {
      id: 'found',
      event: blockOf('2026-03-09', '2026-03-14'),
      reasons: [],
      status: 'pending',
      discoveredAt: at(1),
    };
    inBothOrders((syncAt, a, b) => {
      for (const phone of [a, b]) {
        phone.at(at(1), () => useStore.setState({ assignmentSuggestions: [found] }));
      }
      const id = a.at(at(2), (store) => store.createAssignmentFromSuggestion('found', 'h1'));
      syncAt(3);
      expect(b.state.assignments).toMatchObject([{ id }]);
      expect(b.state.assignmentSuggestions).toMatchObject([
        { status: 'accepted', assignmentId: id },
      ]);

      const restored = new Phone();
      restored.restore(at(4), a.backup());
      const patch = { newCandidates: [], updatedCandidates: [], updatedShifts: [], notices: [] };
      // The restored phone finds the block again as pending. That must not replace the accepted
      // suggestion from the backup.
      restored.at(at(5), (store) =>
        store.applySyncResult({ ...patch, newAssignmentSuggestions: [found] }, store.calendar),
      );
      expect(restored.state.assignmentSuggestions).toEqual(b.state.assignmentSuggestions);
    });
  });

  it('both ask about a shift that one of them saw called off, until it is removed', () => {
    inBothOrders((syncAt, a, b) => {
      const others = [event('1', 22, 'ED'), event('2', 23, 'ED'), event('3', 24, 'ED')];
      a.read(at(1), phoneCalendar, [event('off', 20, 'ED'), ...others]);
      accept(a, at(2));
      syncAt(3);
      a.read(at(4), phoneCalendar, others);
      // The event was missing from this read, so the shift is now in question. The list must reach
      // the other phone, which has not read the calendar itself.
      const [off] = a.state.changedShiftIds;
      syncAt(5);
      expect([off]).toEqual(b.state.changedShiftIds);
      b.at(at(6), (store) => store.deleteShift(off!));
      syncAt(7);
      // The deletion on the other phone answers the question here as well.
      expect(a.state.changedShiftIds).toEqual([]);
    });
  });

  // Keeping a shift answers one particular cancellation. Reading that cancellation again must not
  // reopen the question, but a later one, after the event was confirmed in between, has to.
  it('count a shift that one of them keeps though it was called off, until that happens anew', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const shown = (id: string, day: number, hour = 1) =>
      eventOf({ externalId: id, start: at(7, day), end: at(19, day), updated: at(hour) });
    const others = [22, 23, 24].map((day) => shown(`o${day}`, day));
    // Only the first event changes its status and its `updated` time; the three others stay as
    // they were read at first.
    const withStatus = (status: CalendarEvent['status'], hour: number) => [
      { ...shown('off', 20, hour), status },
      ...others,
    ];
    const counted = ({ state }: Phone) => outboundShifts(state.shifts).length;
    inBothOrders((syncAt, a, b) => {
      a.read(at(1), calendar, withStatus('confirmed', 1));
      accept(a, at(2));
      syncAt(3);
      for (const phone of [a, b]) phone.read(at(4), calendar, withStatus('cancelled', 4));
      const [id] = a.state.changedShiftIds;
      // Four shifts were accepted. The cancelled one no longer counts, which leaves three, and its
      // id is in question on both phones.
      expect([counted(a), counted(b), b.state.changedShiftIds]).toEqual([3, 3, [id]]);
      b.at(at(5), (store) => store.keepCancelledShift(id!));
      // Edited after the other phone chose to keep the shift, but from a copy that is still called
      // off. If the newer record won as a whole, the note would survive and the decision would be
      // lost.
      a.at(at(6), (store) =>
        store.saveShift({ ...findById(store.shifts, id)!, notes: 'Who takes over?' }),
      );
      syncAt(7);
      const restored = new Phone();
      restored.restore(at(8), a.backup());
      for (const phone of [a, b, restored]) {
        // The event still carries the update of hour 4, so this is the cancellation already
        // answered. A phone restored from the backup must know that too.
        phone.read(at(8), calendar, withStatus('cancelled', 4));
        expect([counted(phone), phone.state.changedShiftIds]).toEqual([4, []]);
        expect(findById(phone.state.shifts, id)?.notes).toBe('Who takes over?');
      }

      // The confirmation in between is what makes the cancellation of hour 11 a new one.
      a.read(at(9), calendar, withStatus('confirmed', 9));
      syncAt(10);
      a.read(at(11), calendar, withStatus('cancelled', 11));
      syncAt(12);
      for (const phone of [a, b]) {
        expect([counted(phone), phone.state.changedShiftIds]).toEqual([3, [id]]);
      }
    });
  });

  it('ask no second time on a new phone about what was ignored or deleted on the old one', () => {
    // Titles and days stay the same while the numbers shift: from 1, ED, ICU and West are 1, 2 and
    // 3; from 0, they are 0, 1 and 2.
    const shownFrom = (number: number) =>
      ['ED', 'ICU', 'West'].map((title, i) => event(`${number + i}`, 20 + i, title));
    const [old, fresh, inUse] = [new Phone(), new Phone(), new Phone()];
    old.read(at(1), phoneCalendar, shownFrom(1));
    // Relies on the candidates standing in the order they were read: ED is ignored, ICU is
    // accepted and its shift then deleted, and West stays open.
    const [ignored, dropped] = old.state.candidates;
    old.at(at(2), (store) => store.ignoreCandidates([ignored!.id], 'event'));
    old.at(at(2), (store) => store.acceptCandidates([dropped!.id]));
    old.at(at(2), (store) => store.deleteShift(store.shifts[0]!.id));
    inUse.read(at(2), phoneCalendar, shownFrom(7));
    // Sorted, so that the comparison does not depend on the order in which a phone holds its
    // candidates.
    const statusesOn = (phone: Phone) =>
      phone.state.candidates.map(({ event: { title }, status }) => `${title} ${status}`).sort();
    const asOnOld = ['ED ignored', 'ICU accepted', 'West pending'];
    fresh.restore(at(3), old.backup());
    for (const hour of [4, 5]) {
      // Here, another event has the number of the ignored one.
      fresh.read(at(hour), phoneCalendar, shownFrom(0));
      expect(statusesOn(fresh)).toEqual(asOnOld);
      // Data goes both ways in each round, so an answer lost on one phone would also show on the
      // other.
      old.sync(at(hour), fresh.backup());
      fresh.sync(at(hour), old.backup());
    }
    expect([old, fresh].map(statusesOn)).toEqual([asOnOld, asOnOld]);

    // This phone had read the ED event itself, as number 7, before the restore. There it is still
    // pending, and stands in the list just once.
    inUse.restore(at(3), old.backup());
    expect(statusesOn(inUse).filter((one) => one.startsWith('ED'))).toEqual(['ED pending']);
  });

  it('take the notes of a restored shift, though it was accepted here before', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const shown = eventOf({ externalId: 'e1', start: at(7, 20), end: at(19, 20) });
    const [old, fresh] = [new Phone(), new Phone()];
    old.read(at(1), calendar, [shown]);
    accept(old, at(2));
    old.at(at(3), (store) => store.saveShift({ ...store.shifts[0]!, notes: 'Gate 4' }));
    fresh.read(at(5), calendar, [shown]);
    // Accepted at hour 6, later than the note of hour 3. Accepting is no edit of the notes, so its
    // later time must not wipe them out.
    accept(fresh, at(6));
    fresh.restore(at(7), old.backup());
    // The list is compared as a whole, so a second shift for the same event would fail here as
    // well.
    expect(fresh.state.shifts).toMatchObject([{ notes: 'Gate 4' }]);
  });

  it('move and cancel once more what a note from another phone took back', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const shown = (id: string, day: number) =>
      eventOf({ externalId: id, start: at(7, day), end: at(19, day) });
    inBothOrders((syncAt, a, b) => {
      a.read(at(1), calendar, [shown('moved', 20), shown('off', 22), shown('other', 24)]);
      accept(a, at(1));
      syncAt(2);
      // The first event is now a day later, the second is gone and the third is unchanged.
      const now = [{ ...shown('moved', 21), updated: at(3) }, shown('other', 24)];
      a.read(at(3), calendar, now);
      b.at(at(4), (store) => {
        // This phone has not heard of the changes, so it saves the old times with a newer edit
        // time. After the sync, its copies can undo the move and the cancellation.
        for (const shift of store.shifts) store.saveShift({ ...shift, notes: 'Gate 4' });
      });
      syncAt(5);
      // The calendar itself has not changed since hour 3. The read must compare it with the shifts
      // as they are now, and not skip it as already handled.
      a.read(at(6), calendar, now);
      const [moved, off, other] = a.state.shifts;
      expect(moved).toMatchObject({ start: at(7, 21), notes: 'Gate 4' });
      expect(off).toMatchObject({ sourceState: 'cancelled', notes: 'Gate 4' });
      expect(other).toMatchObject({ start: at(7, 24), notes: 'Gate 4' });
      expect(other?.sourceState).not.toBe('cancelled');
      syncAt(7);
      // After one more sync both phones hold equal shifts, so neither has a leftover correction to
      // send.
      expect(b.state.shifts).toEqual(a.state.shifts);
    });
  });

  it.each(['was called off and removed', 'has moved'])(
    'offer a new event at the former time of a shift that %s',
    (what) => {
      const calendar = { provider: 'google', calendarId: 'work' } as const;
      const shown = (id: string, day: number, hour = 1) =>
        eventOf({
          externalId: id,
          iCalUID: id,
          start: at(7, day),
          end: at(19, day),
          updated: at(hour),
        });
      const others = [22, 23, 24].map((day) => shown(`o${day}`, day));
      // In the first case the event is missing from the list; in the second it is there, six days
      // later. Both leave March 20 free.
      const now = what === 'has moved' ? [shown('first', 26, 4), ...others] : others;
      inBothOrders((syncAt, a, b) => {
        a.read(at(1), calendar, [shown('first', 20), ...others]);
        accept(a, at(2));
        syncAt(3);
        for (const phone of [a, b]) phone.read(at(4), calendar, now);
        b.at(at(5), (store) => {
          // Only a shift that was called off is in question and can be removed. In the case of the
          // move nothing is done here.
          if (now === others) store.deleteShift(store.changedShiftIds[0]!);
        });
        // The new event has an id of its own but the time of the former shift. Being matched to
        // that shift by time would hide it from the user.
        a.read(at(6), calendar, [shown('second', 20), ...now]);
        syncAt(7);
        for (const phone of [a, b]) {
          phone.read(at(8), calendar, [shown('second', 20), ...now]);
          const open = phone.state.candidates.filter(waits);
          // Exactly one event may wait on each phone, including the one that did not read it
          // before the sync.
          expect(open).toMatchObject([{ event: { externalId: 'second' } }]);
        }
      });
    },
  );

  it('call off no shift of a schedule that moved to another app when one of them adds a note', () => {
    const feed = { provider: 'ics', calendarId: 'feed' } as const;
    // The same four days and hours under other ids and another title, as a feed looks after a
    // change of app. Only the times connect the old and the new list.
    const listedBy = (app: string) =>
      [20, 21, 22, 23].map((day) =>
        eventOf({
          ...feed,
          externalId: `${app}-${day}`,
          iCalUID: `${app}-${day}`,
          title: `${app} ED`,
          start: at(7, day),
          end: at(19, day),
        }),
      );
    inBothOrders((syncAt, a, b) => {
      a.read(at(1), feed, listedBy('Old'));
      accept(a, at(2));
      syncAt(3);
      for (const phone of [a, b]) {
        // Has to come before the read of the new list, in which none of the old ids occurs any
        // more.
        phone.at(at(4), (store) => store.retireCalendarMirror('ics'));
        phone.read(at(5), feed, listedBy('New'));
      }
      // The note gives this phone's copy of one shift a newer edit time. The merge must not lead
      // back to the old ids, whose events would then seem to be gone.
      b.at(at(6), (store) => store.saveShift({ ...store.shifts[0]!, notes: 'Gate 4' }));
      syncAt(7);
      for (const phone of [a, b]) {
        phone.read(at(8), feed, listedBy('New'));
        expect(phone.state.changedShiftIds).toEqual([]);
        expect(phone.state.shifts.filter(isStanding)).toHaveLength(4);
      }
    });
  });

  // The event gets a new id, and the phones learn of it at different times. The day is where it
  // ends up, 20 for staying and 26 for moving; the flag tells whether the second phone had also
  // read the old event.
  it.each([
    ['stays', 20, false],
    ['moves', 26, false],
    ['stays, having waited for review on both', 20, true],
    ['moves, having waited for review on both', 26, true],
  ])(
    'know a shift whose event the schedule made anew, also when that %s',
    (_what, day, isOnBoth) => {
      const calendar = { provider: 'google', calendarId: 'work' } as const;
      const shown = (id: string, on: number, title = 'ED') =>
        eventOf({ externalId: id, iCalUID: id, title, start: at(7, on), end: at(19, on) });
      const others = [shown('o1', 22, 'West'), shown('o2', 23, 'East'), shown('o3', 24, 'North')];
      inBothOrders((syncAt, a, b) => {
        a.read(at(1), calendar, [shown('old', 20), ...others]);
        if (isOnBoth) b.read(at(1), calendar, [shown('old', 20), ...others]);
        accept(a, at(2));
        // Read before the sync, so this phone has an event to review under the new id while the
        // other has a shift under the old one. The merge must bring the two together.
        b.read(at(3), calendar, [shown('new', 20), ...others]);
        syncAt(4);
        const now = [{ ...shown('new', day), updated: at(4) }, ...others];
        b.read(at(5), calendar, now);
        syncAt(6);
        a.read(at(7), calendar, now);
        syncAt(8);
        for (const { state } of [a, b]) {
          // A shift left behind as called off is allowed, and the West, East and North shifts are
          // not in question. What counts is that one ED shift stands.
          const standing = state.shifts.filter(
            (shift) => isStanding(shift) && shift.title === 'ED',
          );
          expect(standing).toMatchObject([{ start: at(7, day) }]);
          expect(state.candidates.filter(waits)).toEqual([]);
        }
      });
    },
  );

  // The second phone never reads the calendar while the event is called `second`. It knows that id
  // only from the other phone's data, and has to get from there to `third`.
  it('know a shift whose event was made anew twice since one of them read the calendar', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const others = [22, 23, 24].map((day) =>
      eventOf({ externalId: `o${day}`, title: 'West', start: at(7, day), end: at(19, day) }),
    );
    const read = (phone: Phone, hour: number, id: string) => {
      const shown = eventOf({ externalId: id, iCalUID: id, start: at(7, 20), end: at(19, 20) });
      phone.read(at(hour), calendar, [shown, ...others]);
    };
    inBothOrders((syncAt, a, b) => {
      read(a, 1, 'first');
      accept(a, at(2));
      syncAt(3);
      read(a, 4, 'second');
      syncAt(5);
      read(b, 6, 'third');
      syncAt(7);
      read(a, 8, 'third');
      syncAt(9);
      for (const { state } of [a, b]) {
        const found = state.shifts.filter(({ start }) => start === at(7, 20));
        // One shift stands at that time, and it is tied to the latest id on both phones. A link to
        // an older id would make the next read take its event for missing.
        expect(found.filter(isStanding)).toMatchObject([{ externalId: 'third' }]);
      }
    });
  });

  it('ask nothing more of two events at one time once one of them is a shift', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const shown = ['e1', 'e2'].map((id) =>
      eventOf({ externalId: id, iCalUID: id, start: at(7, 20), end: at(19, 20) }),
    );
    inBothOrders((syncAt, a, b) => {
      for (const phone of [a, b]) phone.read(at(1), calendar, shown);
      // Accepts one of the two by id; the other stays unanswered on this phone. After the sync it
      // must not be offered on the second phone, nor become a shift of its own.
      a.at(at(2), (store) => store.acceptCandidates([store.candidates[0]!.id]));
      syncAt(3);
      b.read(at(4), calendar, shown);
      expect(b.state.candidates.filter(waits)).toEqual([]);
      expect(b.state.shifts.filter(isStanding)).toHaveLength(1);
    });
  });

  it('take what one of them accepted into an assignment that the other has extended', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const shown = [20, 21].map((day) =>
      eventOf({ externalId: `e${day}`, start: at(7, day), end: at(19, day) }),
    );
    const block = { id: 'block', title: 'March', hospitalId: 'h1', status: 'active' } as const;
    const days = { startDate: '2026-03-01', endDate: '2026-03-10' };
    inBothOrders((syncAt, a, b) => {
      a.at(at(1), (store) => store.saveHospital({ id: 'h1', name: 'Mercy' }));
      a.at(at(1), (store) => store.saveAssignment({ ...block, ...days }));
      syncAt(2);
      b.read(at(3), calendar, shown);
      accept(b, at(3));
      // The events are on March 20 and 21, and the assignment still ends on the 10th.
      expect(b.state.shifts[0]?.assignmentId).toBeUndefined();
      // What the user took out of an assignment stays out.
      for (const assignmentId of ['block', undefined]) {
        // Puts the second shift into the assignment and takes it out again. It then looks like the
        // first, but one was removed by the user and the other never assigned, and only the latter
        // may be taken in later.
        b.at(at(3), (store) => store.saveShift({ ...store.shifts[1]!, assignmentId }));
      }
      a.at(at(4), (store) => store.saveAssignment({ ...block, ...days, endDate: '2026-03-31' }));
      syncAt(5);
      for (const { state } of [a, b]) {
        const assigned = state.shifts.map(({ assignmentId }) => assignmentId);
        // The extension to March 31 covers both days, and only the shift that the user never
        // touched joins.
        expect(assigned).toEqual(['block', undefined]);
      }
      // Now the first shift is taken out as well, after the merge had put it in. The following
      // sync must not bring it back.
      b.at(at(6), (store) =>
        store.saveShift({ ...store.shifts[0]!, assignmentId: undefined, hospitalId: undefined }),
      );
      syncAt(7);
      for (const { state } of [a, b]) expect(state.shifts[0]?.assignmentId).toBeUndefined();
    });
  });

  it('put no shift beside the draft of an assignment that one of them has moved to its day', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const shown = eventOf({ externalId: 'e1', start: at(7, 20), end: at(19, 20) });
    inBothOrders((syncAt, a, b) => {
      a.at(at(1), (store) => {
        const days = { startDate: '2026-03-05', endDate: '2026-03-07' };
        store.acceptOffer(store.saveOffer({ ...offer, ...days }));
      });
      syncAt(2);
      b.read(at(3), calendar, [shown]);
      accept(b, at(3));
      a.at(at(4), (store) => {
        // The new dates cover March 20, where the other phone has meanwhile accepted a real shift.
        // The drafts and that shift now compete for the same day.
        const days = { startDate: '2026-03-19', endDate: '2026-03-21' };
        store.saveAssignment({ ...store.assignments[0]!, ...days });
      });
      syncAt(5);
      const [block] = a.state.assignments;
      for (const { state } of [a, b]) {
        const own = state.shifts.filter(({ assignmentId }) => assignmentId === block?.id);
        // The assignment must still have as many shifts as the offer named. A shift added beside
        // the drafts would make one more.
        expect(own.filter(isStanding)).toHaveLength(offer.shiftCount);
      }
    });
  });

  it('keep the assignment that one of them chose on accepting, unless the user took it away', () => {
    const calendar = { provider: 'google', calendarId: 'work' } as const;
    const shown = eventOf({ externalId: 'e1', start: at(7, 20), end: at(19, 20) });
    const spring = { id: 'spring', title: 'Spring', hospitalId: 'h1', status: 'active' } as const;
    // Swaps which phone accepts first, so that neither the earlier nor the later answer wins
    // merely by its time.
    for (const [first, second] of [
      [2, 3],
      [3, 2],
    ] as const) {
      inBothOrders((syncAt, a, b) => {
        // June is far from the shift of March 20, so the dates cannot lead it into this
        // assignment. Only the user's choice can.
        const days = { startDate: '2026-06-01', endDate: '2026-06-30' };
        a.at(at(1), (store) => store.saveAssignment({ ...spring, ...days }));
        syncAt(1);
        for (const phone of [a, b]) phone.read(at(1), calendar, [shown]);
        const acceptInto = (phone: Phone, hour: number, assignmentId: string | null) =>
          phone.at(at(hour), (store) =>
            store.acceptCandidates([store.candidates[0]!.id], assignmentId),
          );
        // Null accepts the event without an assignment. It counts for less than the assignment
        // that the other phone names, even when it comes later.
        acceptInto(a, first, null);
        acceptInto(b, second, 'spring');
        syncAt(4);
        for (const { state } of [a, b]) {
          expect(state.shifts).toMatchObject([{ assignmentId: 'spring', hospitalId: 'h1' }]);
        }
        // Taking the shift out afterwards is a decision of its own, and unlike the null on
        // accepting it holds on both phones.
        b.at(at(5), (store) =>
          store.saveShift({ ...store.shifts[0]!, assignmentId: undefined, hospitalId: undefined }),
        );
        syncAt(6);
        for (const { state } of [a, b]) expect(state.shifts[0]?.assignmentId).toBeUndefined();
      });
    }
  });
});
