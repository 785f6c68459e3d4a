/*
 * Plays a seeded series of events on simulated phones that share one backup vault, then checks
 * that the phones agree. The list of jobs is the truth: phones read it through their calendars,
 * type shifts from it or accept an offer near it, while two maps keep which shift ids, receipts
 * and trips belong to which job. `play` has to set up hospitals, jobs and a first sync before any
 * step, and ends with rounds of reading and syncing until no news is left. Only then are jobs
 * judged, so `isOnceEach` tells nothing before `play` is done.
 */
import { isStanding } from '@/domain/calendar/event-links';
import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import { firstTicks } from '@/domain/calendar/review/first-ticks';
import { Random } from '@/domain/calendar/test-world/random-play';
import { eventOf } from '@/domain/calendar/test-world/records';
import { iso } from '@/domain/calendar/test-world/world';
import { addDays } from '@/domain/dates/calendar-days';
import { DAY_MS, HOUR_MS } from '@/domain/dates/durations';
import type { CalendarEvent } from '@/domain/records/calendar-event';
import type { SnapshotCalendar } from '@/domain/records/calendar-mirror';
import type { Shift } from '@/domain/records/shift';
import { twinOf } from '@/domain/shifts/one-job';
import type { Id } from '@/domain/values/id';
import { placedCandidates } from '../placed-candidates';
import type { StoreState } from '../state';
import { randomOf, sharedBy } from './history';
import { Phone } from './phone';
import { Vault } from './vault';

const START_MS = Date.parse('2026-03-02T16:00:00.000Z');
/**
 * `read` tells feed events from those of a phone's own calendar by comparing with this very
 * object, so it has to be passed on as it is and not as a copy.
 */
const FEED = { provider: 'ics', calendarId: 'feed' } as const;

/** The calendars that a phone reads. */
export type Calendars = readonly ('feed' | 'own')[];

const HOSPITALS = [
  { name: 'Alder Hospital', location: 'Tampa, FL' },
  { name: 'Birch Clinic', location: 'Ocala, FL' },
] as const;

/** A piece of work as its agency plans it. */
type Job = {
  readonly number: number;
  readonly title: string;
  readonly hospital: (typeof HOSPITALS)[number];
  /**
   * `move` changes it here alone; a phone goes on with the old time until it reads its calendars
   * again.
   */
  startMs: number;
  hasMoved?: boolean;
};

type Owned = {
  readonly name: string;
  readonly number: number;
  readonly calendars: Calendars;
  readonly phone: Phone;
};

/**
 * A random stretch of a physician's life in which the same work comes in by several ways. `faults`
 * tells what is wrong in any case; `isOnceEach` whether every job stands once, also where it has moved.
 */
export class JobHistory {
  readonly log: string[] = [];
  readonly faults: string[] = [];
  isOnceEach = true;
  private random = new Random(0);
  /**
   * One clock for all phones. Each action, read, pull, push and restore first puts it a minute
   * forward, so no two of them share a moment.
   */
  private nowMs = START_MS;
  /**
   * Counts replaced phones too, so that no number is given out twice; `read` builds event ids from
   * it.
   */
  private made = 0;
  private readonly phones: Owned[];
  private readonly vault = new Vault();
  /**
   * A job's index is its `number`, on which `jobOf` relies, so jobs are added but never removed or
   * reordered.
   */
  private readonly jobs: Job[] = [];
  /** What the user has accepted or typed, by the ids that its shifts had. */
  private readonly jobsByShift = new Map<Id, Job>();
  /** The jobs that receipts and trips were entered for. */
  private readonly spentFor = new Map<Id, Job>();

  constructor(calendars: readonly Calendars[]) {
    this.phones = calendars.map((own) => this.buy(own));
  }

  private buy(calendars: Calendars): Owned {
    const number = this.made;
    this.made += 1;
    return {
      name: 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'[number % 26]!,
      number,
      calendars,
      phone: new Phone(),
    };
  }

  play(seeds: readonly number[]): this {
    this.random = randomOf(0);
    // Only the first phone is given the hospitals. It is also the first to sync below, so the
    // others can pull them from the vault.
    const [first] = this.phones;
    for (const hospital of HOSPITALS) this.act(first!, (store) => store.saveHospital(hospital));
    for (let day = 0; day < 6; day += 1) this.plan(day);
    this.phones.forEach((owned) => this.sync(owned));
    for (const seed of seeds) {
      // With a generator for each seed, how many numbers one step draws doesn't change what the
      // next one draws.
      this.random = randomOf(seed);
      this.step();
    }
    this.finish();
    return this;
  }

  /** A day has one job, or a shift with call elsewhere at the same hours. */
  private plan(day: number): void {
    const startMs = START_MS + (21 + day) * DAY_MS - 4 * HOUR_MS;
    const [hospital, other] = day % 2 === 0 ? HOSPITALS : [HOSPITALS[1], HOSPITALS[0]];
    this.jobs.push({ number: this.jobs.length, title: 'ED Day', hospital, startMs });
    // Days 0 and 3 get a second job at the same hours in the other hospital, so six days make
    // eight jobs: 0 and 1 on day 0, then 2, 3, then 4 and 5 on day 3, then 6 and 7. These pairs
    // show whether two jobs are taken for one.
    if (day % 3 !== 0) return;
    this.jobs.push({ number: this.jobs.length, title: 'Backup call', hospital: other, startMs });
  }

  private step(): void {
    const owned = this.random.pick(this.phones)!;
    // The weights add up to 21.7, so accepting from a calendar is drawn in about 28 of 100 steps
    // and losing a phone in about 3.
    const actions: [number, () => void][] = [
      [2, () => this.acceptOffer(owned)],
      [3, () => this.type(owned)],
      [6, () => this.acceptTicked(owned)],
      [3, () => this.spend(owned)],
      [5, () => void this.sync(owned)],
      [0.7, () => this.lose(owned)],
      [1, () => this.answer(owned)],
      [1, () => this.move()],
    ];
    this.random.pickByWeight(actions)?.();
  }

  private act<Result>({ phone }: Owned, act: (store: StoreState) => Result): Result {
    this.nowMs += 60_000;
    return phone.at(iso(this.nowMs), act);
  }

  /** The offer is for the days of one hospital, and only guesses which. */
  private acceptOffer(owned: Owned): void {
    const hospital = this.random.pick(HOSPITALS)!;
    const id = `offer ${hospital.name}`;
    if (owned.phone.state.assignments.some(({ title }) => title.startsWith(hospital.name))) return;
    this.log.push(`${owned.name} accepts an offer of ${hospital.name}`);
    // From day 20 to day 28, which covers the jobs planned on days 21 to 26. One that moves by ten
    // days falls outside.
    const startDate = iso(START_MS + 20 * DAY_MS).slice(0, 10);
    this.act(owned, (store) => {
      store.saveOffer({
        id,
        facility: hospital.name,
        location: hospital.location,
        rateCents: 25_000,
        unit: 'hour',
        startDate,
        endDate: addDays(startDate, 8),
        shiftCount: 3,
        shiftHours: 12,
        shiftStartTime: '08:00',
        covered: { travel: true, lodging: true, rentalCar: false, malpractice: true },
        travelMode: 'fly',
      });
      // Shifts that come of this are not put into `jobsByShift`, so they count for a job only once
      // they share an id with one that was typed or accepted.
      store.acceptOffer(id);
    });
  }

  private type(owned: Owned): void {
    const job = this.random.pick(this.jobs.filter(({ title }) => title === 'ED Day'))!;
    if (this.standing(owned, job).length > 0) return;
    const place = owned.phone.state.hospitals.find(({ name }) => name === job.hospital.name);
    this.log.push(`${owned.name} types job ${job.number}`);
    // The title is the hospital's name, while the calendars say `ED Day`, so both agree in their
    // hours but not in their titles. Jobs 0, 2 and 3 get the hospital's id, and 4, 6 and 7 its
    // name and town as text.
    const id = this.act(owned, (store) =>
      store.saveShift({
        title: job.hospital.name,
        start: iso(job.startMs),
        end: iso(job.startMs + 12 * HOUR_MS),
        source: 'manual',
        // As one of an assignment, or with nothing but its place.
        ...(job.number < 4
          ? { hospitalId: place?.id }
          : { location: `${job.hospital.name}, ${job.hospital.location}` }),
      }),
    );
    this.jobsByShift.set(id, job);
  }

  private acceptTicked(owned: Owned): void {
    // Has to come before the state is taken, or the candidates would be those of an earlier read.
    this.read(owned);
    const { candidates, ...places } = owned.phone.state;
    const waiting = candidates.filter(({ status }) => status === 'pending');
    const ticked = firstTicks(placedCandidates(places, waiting), places.shifts);
    // Not always all at once.
    const chosen = waiting.filter(({ id }) => ticked.has(id) && this.random.next() < 0.7);
    if (chosen.length === 0) return;
    const jobs = chosen.map(({ event }) => this.jobOf(event)!);
    this.log.push(`${owned.name} accepts jobs ${jobs.map(({ number }) => number).join()}`);
    this.act(owned, (store) => store.acceptCandidates(chosen.map(({ id }) => id)));
    for (const { event } of chosen) {
      // Looks in the state anew, because `places` is from before the acceptance.
      const shift = owned.phone.state.shifts.find(
        (one) =>
          one.source === event.provider && one.externalId === event.externalId && isStanding(one),
      );
      if (shift) this.jobsByShift.set(shift.id, this.jobOf(event)!);
      else this.faults.push(`${owned.name} accepted ${event.externalId}, which has no shift`);
    }
  }

  /**
   * Undoes the ids that `read` builds: `f3` is job 3, and 203 from the own calendar of phone 1 is
   * 203 % 100 = 3. This works for fewer than a hundred jobs.
   */
  private jobOf({ externalId, provider }: Pick<CalendarEvent, 'externalId' | 'provider'>) {
    const number = Number(externalId.replace('f', ''));
    return this.jobs[CALENDAR_KINDS[provider].hasLocalIds ? number % 100 : number];
  }

  /** Adds a receipt and a trip to a shift. */
  private spend(owned: Owned): void {
    const shift = this.random.pick(owned.phone.state.shifts.filter(isStanding));
    if (!shift) return;
    // Undefined for a shift that is known only from an offer. The spending is entered all the
    // same, but `judge` won't ask for it.
    const job = this.jobFor(shift);
    this.log.push(`${owned.name} spends something for ${job ? `job ${job.number}` : shift.id}`);
    this.act(owned, (store) => {
      const receipt = { merchant: 'Inn', amountCents: 900, date: '2026-03-20' } as const;
      const id = store.saveReceipt({ ...receipt, source: 'manual', category: 'lodging' });
      store.setAllocations(id, [{ shiftId: shift.id, amountCents: 900 }]);
      const way = { from: 'Home', to: 'Work', purpose: 'Shift', roundTrip: true, miles: 9 };
      const tripId = store.saveTrip({ ...way, date: '2026-03-20', shiftId: shift.id });
      if (job) this.spentFor.set(id, job).set(tripId, job);
    });
  }

  /** Removes what is listed twice. */
  private answer(owned: Owned): void {
    const { changedShiftIds, shifts } = owned.phone.state;
    for (const shift of shifts) {
      if (!changedShiftIds.includes(shift.id) || !twinOf(shift, shifts)) continue;
      this.log.push(`${owned.name} removes ${shift.id}, which is listed twice`);
      this.act(owned, (store) => {
        store.deleteShift(shift.id);
        store.confirmShiftChange(shift.id);
      });
    }
  }

  private move(): void {
    const job = this.random.pick(this.jobs)!;
    job.startMs += this.random.next() < 0.7 ? HOUR_MS : 10 * DAY_MS;
    job.hasMoved = true;
    this.log.push(`job ${job.number} moves to ${iso(job.startMs)}`);
  }

  private read({ calendars, number, phone }: Owned): void {
    const places: SnapshotCalendar[] = calendars.map((kind) =>
      kind === 'feed' ? FEED : { provider: 'device', calendarId: `${number}` },
    );
    // Lists all jobs at their present times, so a moved job keeps its event id. In the feed
    // `updated` changes with the start; in a phone's own calendar it stays the same, and a move
    // shows in the times alone.
    const events = places.flatMap((place) =>
      this.jobs.map(({ hospital, number: job, startMs, title }) =>
        eventOf({
          ...place,
          externalId: place === FEED ? `f${job}` : String(100 * (number + 1) + job),
          title,
          location: `${hospital.name}, ${hospital.location}`,
          start: iso(startMs),
          end: iso(startMs + 12 * HOUR_MS),
          updated: iso(place === FEED ? startMs % 1e12 : 0),
        }),
      ),
    );
    if (places.length === 0) return;
    this.nowMs += 60_000;
    phone.readAll(iso(this.nowMs), places, events);
  }

  private sync(owned: Owned): boolean {
    this.log.push(`${owned.name} syncs`);
    this.nowMs += 60_000;
    // Pulling comes first, so that the push builds on what other phones have left in the vault.
    owned.phone.pull(this.vault, iso(this.nowMs));
    this.nowMs += 60_000;
    return owned.phone.push(this.vault, iso(this.nowMs));
  }

  /** A new phone has read its calendars, and accepted what is ticked, before the restore. */
  private lose(owned: Owned): void {
    this.sync(owned);
    const next = this.buy(owned.calendars);
    this.log.push(`${owned.name} is lost, ${next.name} comes`);
    // Takes the same place in the list, so the lost phone has no further part in steps or checks.
    this.phones[this.phones.indexOf(owned)] = next;
    if (this.random.next() < 0.5) this.acceptTicked(next);
    this.log.push(`${next.name} gets the newest backup`);
    this.nowMs += 60_000;
    next.phone.restore(iso(this.nowMs), this.vault.newest!.state);
  }

  private finish(): void {
    for (let round = 0, quiet = 0; quiet < 2; round += 1) {
      for (const owned of this.phones) {
        this.read(owned);
        this.answer(owned);
      }
      // `map` lets every phone sync, where `some` would stop at the first one with news.
      const hasNews = this.phones.map((owned) => this.sync(owned)).includes(true);
      quiet = hasNews ? 0 : quiet + 1;
      // Two quiet rounds in a row have to be over by the ninth round. With news last in round 6,
      // rounds 7 and 8 end the loop; a tenth round is a fault, and nothing is compared or judged
      // after it.
      if (round < 9) continue;
      this.faults.push('there is news without end');
      return;
    }
    const [first] = this.phones;
    const expected = sharedBy(first!.phone);
    for (const owned of this.phones) {
      const shared = sharedBy(owned.phone);
      for (const key of Object.keys(shared)) {
        if (shared[key] === expected[key]) continue;
        this.faults.push(`${owned.name}: ${key} differ: ${shared[key]}\n${expected[key]}`);
      }
      // Jobs that nobody typed or accepted are left out, as they needn't stand anywhere.
      for (const job of new Set(this.jobsByShift.values())) this.judge(owned, job);
    }
  }

  private judge(owned: Owned, job: Job): void {
    const own = this.standing(owned, job);
    // Also true when `own` is empty, so the check for standing nowhere has to come first.
    const isOfOthers = own.every((shift) => this.jobsFor(shift).size > 1);
    if (own.length === 0) this.faults.push(`${owned.name}: job ${job.number} stands nowhere`);
    else if (isOfOthers) this.faults.push(`${owned.name}: job ${job.number} is one with another`);
    if (own.length > 1) {
      if (job.hasMoved) this.isOnceEach = false;
      else this.faults.push(`${owned.name}: job ${job.number} stands twice`);
    }
    // With several shifts, receipts and trips may be spread over them, so what was spent is
    // checked only where one shift stands.
    if (own.length !== 1) return;
    const { allocations, trips } = owned.phone.state;
    const [{ id: shiftId }] = own as [Shift];
    const spent = [...this.spentFor].filter(([, other]) => other === job).map(([id]) => id);
    const held = [
      ...allocations.filter((share) => share.shiftId === shiftId).map((share) => share.receiptId),
      ...trips.filter((trip) => trip.shiftId === shiftId).map(({ id }) => id),
    ];
    for (const id of spent) {
      if (!held.includes(id)) this.faults.push(`${owned.name}: ${id} has lost job ${job.number}`);
    }
  }

  private standing({ phone }: Owned, job: Job): Shift[] {
    return phone.state.shifts.filter((shift) => isStanding(shift) && this.jobsFor(shift).has(job));
  }

  private jobFor(shift: Shift): Job | undefined {
    return [...this.jobsFor(shift)][0];
  }

  /** The jobs that a shift stands for, by all the ids that it has had. */
  private jobsFor({ id, otherIds = [] }: Shift): Set<Job> {
    // Ids that are not in the map add nothing. Two ids of the same job give a set of one; a size
    // above one means that different jobs were merged into this shift.
    return new Set([id, ...otherIds].flatMap((one) => this.jobsByShift.get(one) ?? []));
  }
}
