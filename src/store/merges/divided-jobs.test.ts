/*
 * Plays random histories of edits and syncs on three phones that share one job, and checks that
 * they end with the same shifts under the same assignments. `playRandomly` hands a list of seeds
 * to `play`, which builds new `Phones` and turns each seed into one step on one phone. The length
 * of the log serves as the clock, so later steps get later hours. `check` then syncs the phones
 * with one another and writes what is wrong into `faults`.
 */
import { test } from 'vitest';
import { shiftsOfOtherStays } from '@/domain/assignments/stays';
import { playRandomly, Random, type Played } from '@/domain/calendar/test-world/random-play';
import { SYNC_CONFLICT_MARK } from '@/domain/merging/conflict-copies';
import type { Assignment } from '@/domain/records/assignment';
import { findById } from '@/domain/values/find-by-id';
import { nowIso } from '@/platform/clock';
import type { RecordInput } from '../edits/records';
import type { StoreState } from '../state';
import { startFresh, state } from '../test-store';
import { Phone } from '../test-world/phone';
import { at, sync } from '../test-world/two-phones';

startFresh();

const histories = Number(process.env.HISTORIES ?? 30);

type AssignmentInput = RecordInput<Assignment>;

const pay = { rateCents: 20_000, unit: 'hour' } as const;
const job = { id: 'job', hospitalId: 'h1', title: 'Mercy', status: 'active', pay } as const;
/**
 * `play` draws the dates from these three and the id apart from them, so `second` may also get the
 * whole month, and `job` the week from March 16.
 */
const all = { ...job, startDate: '2026-03-02', endDate: '2026-03-29' };
const first = { ...all, endDate: '2026-03-08' };
const second = { ...all, id: 'second', startDate: '2026-03-16', endDate: '2026-03-22' };

/**
 * The day is the id, so two phones that give a shift on the same day save one and the same record,
 * and a merge may not make two of it.
 */
const shift = (day: number) =>
  ({
    id: `${day}`,
    title: 'ED',
    source: 'manual',
    start: at(13, day),
    end: at(25, day),
    hospitalId: 'h1',
    assignmentId: 'job',
  }) as const;

/**
 * Sorted, so that phones holding the same shifts in another order still give the same JSON text.
 */
const placesOf = (phone: Phone) =>
  Object.fromEntries(phone.state.shifts.map(({ id, assignmentId }) => [id, assignmentId]).sort());

/** Two phones that both know the whole job, with a shift in each stay. */
function startJob(store: StoreState): void {
  store.saveHospital({ id: 'h1', name: 'Mercy' });
  store.saveAssignment(all);
  for (const day of [3, 17]) store.saveShift(shift(day));
}

/** Saves an assignment as its editor does: the shifts go to their days. */
function save(store: StoreState, assignment: AssignmentInput): void {
  const before = findById(store.assignments, assignment.id);
  store.saveAssignment(assignment);
  // `store` was handed in before the save, so the saved assignment and the shifts to move are
  // looked up in the state as it is now.
  const saved = findById(state().assignments, assignment.id)!;
  for (const [id, shifts] of shiftsOfOtherStays(saved, before, state(), nowIso())) {
    state().saveAssignment(
      findById(state().assignments, id)!,
      shifts.map((one) => one.id),
    );
  }
}

/** Three phones of one user, who divides a job on all of them. */
class Phones implements Played {
  readonly log: string[] = [];
  readonly faults: string[] = [];
  private readonly phones = [new Phone(), new Phone(), new Phone()] as const;

  constructor() {
    const [phone, ...others] = this.phones;
    phone.at(at(1), startJob);
    for (const other of others) sync(2, phone, other);
  }

  play(seed: number): void {
    const random = new Random(seed);
    random.next();
    const number = random.below(3);
    const next = (number + 1) % 3;
    const [phone, other] = [this.phones[number]!, this.phones[next]!];
    const time = at(this.hour());
    const { startDate, endDate } = random.pick([all, first, second])!;
    const id = random.pick(['job', 'second', 'third'])!;
    const day = 2 + random.below(27);
    const acts = {
      [`makes ${id} from ${startDate} to ${endDate}`]: () =>
        phone.at(time, (store) => save(store, { ...all, id, startDate, endDate })),
      [`gives a shift on March ${day} to the job`]: () =>
        phone.at(time, (store) => store.saveShift(shift(day))),
      [`syncs with ${next}`]: () => sync(this.hour(), phone, other),
    };
    const [name, act] = random.pick(Object.entries(acts))!;
    this.log.push(`${number} ${name}`);
    act();
  }

  /** In the end, all have heard of all. */
  check(): void {
    const [a, b, c] = this.phones;
    // After the first two syncs b and c know everything. The second sync of a and b brings a what
    // c had, and the last one takes to c what that merge may have changed.
    const pairs = [
      [a, b],
      [b, c],
      [a, b],
      [a, c],
    ] as const;
    for (const pair of pairs) sync(this.hour(), ...pair);
    const [places, ...others] = this.phones.map((phone) => JSON.stringify(placesOf(phone)));
    if (others.some((other) => other !== places)) this.faults.push('they differ');
    if (places!.includes(SYNC_CONFLICT_MARK)) this.faults.push(`twice: ${places}`);
    if (a.state.shifts.some((one) => !one.assignmentId)) this.faults.push('one is without pay');
  }

  private hour(): number {
    // Hours 1 and 2 went to the setup. With three steps in the log, an edit falls in hour 6 but a
    // sync in hour 7, as it asks for the hour after its step was logged.
    return 3 + this.log.length;
  }
}

test('phones that divide a job each in its way end alike, with each shift once', async () => {
  const play = (seeds: readonly number[]): Played => {
    const phones = new Phones();
    for (const seed of seeds) phones.play(seed);
    phones.check();
    return phones;
  };
  await playRandomly(play, { histories, steps: 12 });
}, 600_000);
