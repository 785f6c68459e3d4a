import { vi } from 'vitest';
import { splitTombstones } from '@/domain/backup/backup-state';
import { FORMER_PHONE } from '@/domain/calendar/calendar-mirror';
import { isStanding } from '@/domain/calendar/event-links';
import { splitPastCandidates } from '@/domain/calendar/frozen-past';
import { Random } from '@/domain/calendar/test-world/random-play';
import { iso } from '@/domain/calendar/test-world/world';
import { DAY_MS, HOUR_MS } from '@/domain/dates/durations';
import { contentText } from '@/domain/merging/same-content';
import type { Shift } from '@/domain/records/shift';
import { listOf, type Snapshot } from '@/domain/values/snapshot';
import { crypto } from '@/platform/crypto';
import type { StoreState } from '../state';
import { openPayFaults, overbilledWork } from './asked-work';
import { Memory } from './memory';
import { OlderPhone } from './older-phone';
import { Phone } from './phone';
import { Schedule, type CalendarKind, type Job } from './schedule';
import { ABOUT_PAY, ACTS, BILLING, UNDOABLE } from './user-acts';
import { Vault } from './vault';

const START_MS = Date.parse('2026-03-02T16:00:00.000Z');

/** How far the clocks of the phones are ahead. */
const SKEWS_MS = [0, 9 * HOUR_MS + 20_000, -14 * HOUR_MS + 40_000, 3 * HOUR_MS + 10_000];

/** What a step draws, new ids included: always the same for its seed. */
export function randomOf(seed: number): Random {
  const random = new Random(seed);
  random.next();
  let ids = 0;
  vi.spyOn(crypto, 'randomUuid').mockImplementation(() => `${seed}.${(ids += 1)}`);
  return random;
}

/** A phone with what only its user knows. */
type Owned = {
  readonly name: string;
  readonly number: number;
  readonly kind: CalendarKind;
  readonly skewMs: number;
  readonly phone: Phone;
  readonly memory: Memory;
  /** Takes back the last change. */
  undo?: () => void;
  /** The shifts as this phone backed them up last. */
  told?: readonly Shift[];
};

/** What was once backed up, with what the user knew then. */
type Kept = { readonly state: Snapshot; readonly memory: Memory };

/**
 * A random stretch of a physician's life with several phones. `faults` tells where they differ from
 * each other, or from what a person remembers who knows nothing of merges.
 */
export class History {
  readonly log: string[] = [];
  readonly faults: string[] = [];
  private seed = 0;
  private random = new Random(0);
  private nowMs = START_MS;
  private made = 0;
  private isMonthsLater = false;
  /** Something may have been edited twice at one moment, as when a clock that is ahead is followed. */
  private hasTies: boolean;
  private readonly phones: Owned[];
  private readonly lost: Owned[] = [];
  private readonly schedule = new Schedule();
  private readonly vault = new Vault();
  private readonly inVault = new Map<string, Memory>();
  private readonly files: Kept[] = [];
  private readonly jobsByShift = new Map<string, Job>();
  /** Jobs that changed, of which only a lost phone could have told. */
  private readonly strangers = new Set<Job>();

  /** Where the first phone isn't updated yet, its own edits may still take others back. */
  constructor(
    kinds: readonly CalendarKind[],
    isSkewed: boolean,
    private readonly isMixed = false,
  ) {
    this.hasTies = isSkewed;
    this.phones = kinds.map((kind, i) => this.buy(kind, isSkewed ? SKEWS_MS[i]! : 0));
  }

  private buy(kind: CalendarKind, skewMs: number): Owned {
    const number = this.made;
    this.made += 1;
    const name = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'[number % 26]!;
    const phone = this.isMixed && number === 0 ? new OlderPhone() : new Phone();
    return { name, number, kind, skewMs, phone, memory: new Memory() };
  }

  /** Each step draws its own numbers, so that leaving one out changes the others little. */
  play(seeds: readonly number[]): this {
    this.begin();
    for (const seed of seeds) {
      this.draw(seed);
      this.step();
    }
    this.finish();
    return this;
  }

  private draw(seed: number): void {
    this.seed = seed;
    this.random = randomOf(seed);
  }

  private begin(): void {
    this.draw(0);
    for (let job = 0; job < 4; job += 1) this.schedule.add(this.nowMs);
    const names = ['saves a hospital', 'saves a hospital', 'adds an assignment', 'adds an invoice'];
    names.push('imports a statement');
    const more = [
      'adds a shift',
      'adds a shift',
      'adds a receipt',
      'adds a receipt',
      'adds a trip',
      'gets an offer',
    ];
    const [first] = this.phones;
    for (const name of [...names, ...more]) this.use(first!, name);
    this.phones.forEach((owned) => this.sync(owned));
    this.log.length = 0;
  }

  private step(): void {
    const owned = this.random.pick(this.phones)!;
    const job = this.random.pick(this.schedule.jobs)!;
    const { isAboutWork } = this;
    const actions: [number, () => void][] = [
      [isAboutWork ? 5 : 12, () => this.use(owned, this.pickAct())],
      [0.5, () => this.useAtOnce()],
      [2, () => this.undo(owned)],
      [isAboutWork ? 4 : 1, () => this.read(owned)],
      [isAboutWork ? 4 : 1, () => this.accept(owned)],
      [isAboutWork ? 3 : 0.5, () => this.plan(job, 'moves')],
      [0.4, () => this.plan(job, 'is off')],
      [isAboutWork ? 1 : 0.2, () => this.plan(job, 'is made anew')],
      [0.4, () => void this.schedule.add(this.nowMs)],
      [5, () => this.sync(owned)],
      [0.5, () => this.syncAtOnce(owned)],
      [0.5, () => this.restart(owned)],
      [0.3, () => this.lose(owned)],
      [0.2, () => this.find()],
      [0.5, () => this.export(owned)],
      [0.4, () => this.import(owned)],
      [0.2, () => this.passDays()],
    ];
    this.random.pickByWeight(actions)?.();
  }

  /** Lets a minute pass, and gives the time that the phone shows. */
  private timeOn({ skewMs }: Owned): string {
    this.nowMs += 60_000;
    return iso(this.nowMs + skewMs);
  }

  private act(owned: Owned, act: (store: StoreState) => void): void {
    const { memory, phone } = owned;
    const before = phone.state;
    const time = this.timeOn(owned);
    phone.at(time, act);
    memory.notice(before, phone.state, Date.parse(time));
  }

  private use(owned: Owned, name: string): void {
    this.log.push(`${owned.name} ${name}`);
    const overbilled = overbilledWork(owned.phone.state);
    this.act(owned, (store) => {
      const undo = owned.phone.revertibly(() => void ACTS[name]!(store, this.random));
      owned.undo = UNDOABLE.has(name) ? undo : undefined;
    });
    if (!BILLING.has(name)) return;
    for (const id of overbilledWork(owned.phone.state)) {
      if (!overbilled.has(id)) this.faults.push(`${owned.name} bills ${id} twice`);
    }
  }

  private get isAboutWork(): boolean {
    return Math.floor(this.seed / 50) % 2 === 1;
  }

  /**
   * Histories that are played after each other are about the same few things, or nothing would ever
   * happen to one of them twice.
   */
  private pickAct(): string {
    const names = Object.keys(ACTS);
    const subject = Math.floor(this.seed / 100);
    const first = this.isAboutWork ? names.indexOf('links a receipt') : subject * 5;
    const isAmongThem = this.random.next() < 0.8;
    if (isAmongThem && !this.isAboutWork && subject % 4 === 0) return this.random.pick(ABOUT_PAY)!;
    const at = isAmongThem ? first + this.random.below(8) : this.random.below(names.length);
    return names[at % names.length]!;
  }

  private useAtOnce(): void {
    this.log.push('at one moment:');
    this.hasTies = true;
    const { nowMs } = this;
    const act = this.pickAct();
    for (const owned of this.phones) {
      this.nowMs = nowMs;
      this.use(owned, act);
    }
  }

  /** Also after a sync. */
  private undo(owned: Owned): void {
    const { undo } = owned;
    if (!undo) return;
    this.log.push(`${owned.name} takes that back`);
    owned.undo = undefined;
    this.act(owned, undo);
  }

  private read(owned: Owned): void {
    const { kind, number, phone } = owned;
    if (kind === 'none') return;
    this.log.push(`${owned.name} reads its calendar`);
    const { calendar, events, ...rest } = this.schedule.read(kind, number, phone.cursor);
    phone.read(this.timeOn(owned), calendar, events, rest);
  }

  private accept(owned: Owned): void {
    const { kind, phone } = owned;
    const waiting = phone.state.candidates.filter(({ status }) => status === 'pending');
    const candidate = this.random.pick(waiting);
    const job = this.schedule.jobs.find(({ title }) => title === candidate?.event.title);
    if (!candidate || !job) return;
    // What has moved or was made anew since another phone accepted it can't be known as that.
    const known = [...this.jobsByShift].filter(([, other]) => other === job);
    const isOfOne = known.every(([id]) => kind === 'google' && !isOfPhone(id));
    if (known.length > 0 && (job.renewals > 0 || (job.hasMoved && !isOfOne))) return;
    this.log.push(`${owned.name} accepts ${job.title}`);
    owned.undo = undefined;
    this.act(owned, (store) => store.acceptCandidates([candidate.id]));
    for (const { id, title } of phone.state.shifts) {
      if (title === job.title) this.jobsByShift.set(id, job);
    }
  }

  private plan(job: Job, change: 'moves' | 'is off' | 'is made anew'): void {
    if (job.isOff || job.startMs < this.nowMs + 3 * DAY_MS || this.isAcceptedApart(job)) return;
    // Who never sees an event between the two can't know one that has another name and time by now.
    if (change === 'moves' ? job.renewals > 0 : change === 'is made anew' && job.hasMoved) return;
    this.nowMs += 60_000;
    const shifts = this.phones.flatMap(({ phone }) => phone.state.shifts);
    const own = shifts.filter(({ id }) => this.jobsByShift.get(id) === job);
    // The phone that followed the event is lost, and no other one has found it yet.
    const isKnown = [...this.jobsByShift].some(([id, other]) => other === job && isOfPhone(id));
    if (isKnown && !own.some(isFollowed)) this.strangers.add(job);
    job.updatedMs = this.nowMs;
    if (change === 'moves') this.schedule.move(job, this.random, this.nowMs);
    else if (change === 'is off') job.isOff = true;
    else job.renewals += 1;
    this.log.push(`${job.title} ${change}`);
  }

  /** Whether phones have accepted a job without having heard of each other since. */
  private isAcceptedApart(job: Job): boolean {
    const ids = [...this.jobsByShift].flatMap(([id, other]) => (other === job ? id : []));
    const isWhole = ({ id, otherIds = [] }: Shift) =>
      ids.every((one) => one === id || otherIds.includes(one));
    return ids.length > 1 && !this.phones.every(({ phone }) => phone.state.shifts.some(isWhole));
  }

  private pull(owned: Owned): void {
    owned.phone.pull(this.vault, this.timeOn(owned));
    for (const [id, memory] of this.inVault) {
      if (this.vault.holds([id])) owned.memory.hear(memory);
    }
  }

  private push(owned: Owned): boolean {
    const { newest } = this.vault;
    const isNews = owned.phone.push(this.vault, this.timeOn(owned));
    const added = this.vault.newest;
    if (added && added !== newest) {
      this.inVault.set(added.id, owned.memory.copy());
      owned.told = owned.phone.state.shifts;
    }
    return isNews;
  }

  private sync(owned: Owned): boolean {
    this.log.push(`${owned.name} syncs`);
    this.pull(owned);
    return this.push(owned);
  }

  private syncAtOnce(owned: Owned): void {
    this.log.push('all sync at once');
    const others = this.phones.filter((one) => one !== owned);
    for (const one of [owned, ...others]) this.pull(one);
    for (const one of [owned, ...others]) this.push(one);
  }

  private restart(owned: Owned): void {
    this.log.push(`${owned.name} restarts`);
    owned.undo = undefined;
    owned.phone.restart(this.timeOn(owned));
  }

  /** A new phone takes the place of this one, and is used before it gets the newest backup. */
  private lose(owned: Owned): void {
    const { newest } = this.vault;
    if (!newest) return;
    const next = this.buy(owned.kind, owned.skewMs);
    this.log.push(`${owned.name} is lost, ${next.name} comes`);
    this.phones[this.phones.indexOf(owned)] = next;
    this.lost.push(owned);
    this.read(next);
    this.accept(next);
    this.use(next, 'adds a receipt');
    this.use(next, 'adds a shift');
    this.log.push(`${next.name} gets the newest backup`);
    this.restore(next, { state: newest.state, memory: this.inVault.get(newest.id)! });
    // The newest backup may not have all that the lost phone has told the others.
    const known = [...next.phone.state.shifts, ...(owned.told ?? []).filter(isFollowed)];
    for (const [, job] of this.outdated(known)) this.strangers.add(job);
  }

  /** The shifts from calendars of phones whose jobs have changed, by their ids. */
  private outdated(known: readonly Shift[]): [string, Job][] {
    return known.flatMap(({ id, source, start }) => {
      const job = this.jobsByShift.get(id);
      const isChanged = job && (job.isOff || start !== iso(job.startMs));
      return source === 'device' && isChanged ? [[id, job]] : [];
    });
  }

  private find(): void {
    const found = this.lost.pop();
    if (!found) return;
    this.log.push(`${found.name} is found again`);
    this.phones.push(found);
  }

  private restore({ memory, ...owned }: Owned, kept: Kept): void {
    owned.phone.restore(this.timeOn({ ...owned, memory }), kept.state);
    memory.hear(kept.memory);
  }

  private export({ memory, name, phone }: Owned): void {
    this.log.push(`${name} exports file ${this.files.length}`);
    this.files.push({ state: phone.backup(), memory: memory.copy() });
  }

  private import(owned: Owned): void {
    const file = this.random.pick(this.files);
    if (!file) return;
    this.log.push(`${owned.name} imports file ${this.files.indexOf(file)}`);
    this.restore(owned, file);
    const shifts = this.phones.flatMap(({ phone }) => phone.state.shifts);
    const followed = new Set(shifts.filter(isFollowed).map(({ id }) => id));
    for (const [id, job] of this.outdated(owned.phone.state.shifts)) {
      if (!followed.has(id)) this.strangers.add(job);
    }
  }

  private passDays(): void {
    // What was deleted more than a year ago may come back.
    if (this.nowMs > START_MS + 250 * DAY_MS) return;
    this.log.push('100 days pass');
    this.nowMs += 100 * DAY_MS;
    this.isMonthsLater = true;
  }

  /** Syncs until no phone has news, and looks at what they hold then. */
  private finish(): void {
    this.log.push('all sync until none has news');
    // Of many phones, the last one may only then put back what the vault had dropped unread.
    for (let round = 0, quiet = 0; quiet < 2; round += 1) {
      this.phones.forEach((owned) => this.read(owned));
      const hasNews = this.phones.map((owned) => this.sync(owned)).includes(true);
      quiet = hasNews ? 0 : quiet + 1;
      if (round === 9) {
        this.faults.push('there is news without end');
        return;
      }
    }
    this.log.length = this.log.indexOf('all sync until none has news');
    const [first] = this.phones;
    for (const owned of this.phones) {
      this.faults.push(...this.faultsOf(owned, first!).map((fault) => `${owned.name}: ${fault}`));
    }
  }

  private faultsOf(owned: Owned, first: Owned): string[] {
    const { state } = owned.phone;
    const shared = sharedBy(owned.phone);
    const others = sharedBy(first.phone);
    const faults = Object.keys(shared)
      .filter((key) => shared[key] !== others[key])
      .map((key) => `${key} differ: ${shared[key]}\n${others[key]}`);
    if (!this.isMixed) {
      faults.push(...owned.memory.faultsOf(state, this.isMonthsLater), ...this.jobFaultsOf(owned));
    }
    faults.push(...openPayFaults(state));
    for (const { id, amountCents } of state.receipts) {
      const shares = state.allocations.filter(({ receiptId }) => receiptId === id);
      const cents = shares.reduce((sum, share) => sum + share.amountCents, 0);
      const isWithin = amountCents < 0 ? cents <= 0 && cents >= amountCents : cents <= amountCents;
      if (!isWithin) faults.push(`receipt ${id} gives ${cents} of ${amountCents}`);
    }
    const receiptIds = new Set(state.receipts.map(({ id }) => id));
    const shiftIds = new Set(state.shifts.flatMap(({ deletedAt, id }) => (deletedAt ? [] : id)));
    for (const { id, receiptId, shiftId } of state.allocations) {
      const isSound = receiptIds.has(receiptId) && shiftIds.has(shiftId);
      if (!isSound) faults.push(`share ${id} points at nothing`);
    }
    const assignmentIds = new Set(state.assignments.map(({ id }) => id));
    for (const { assignmentId, deletedAt, id } of state.shifts) {
      const isSound = deletedAt || !assignmentId || assignmentIds.has(assignmentId);
      if (!isSound) faults.push(`shift ${id} is of no assignment`);
    }
    const hospitalIds = new Set([undefined, 'none', ...state.hospitals.map(({ id }) => id)]);
    for (const { deletedAt, hospitalId, id } of [...state.assignments, ...state.shifts]) {
      const isSound = deletedAt || hospitalIds.has(hospitalId);
      if (!isSound) faults.push(`${id} is at no hospital`);
    }
    const invoiceIds = new Set(
      state.assignments.flatMap(({ invoices = [] }) => invoices.map(({ id }) => id)),
    );
    for (const { applications = [], id } of state.deposits) {
      const isSound = applications.every(({ invoiceId }) => invoiceIds.has(invoiceId));
      if (!isSound) faults.push(`deposit ${id} pays nothing`);
    }
    const copies = Object.values(shared)
      .join()
      .match(/"id":"[^"]*~(conflict|restored)[^"]*"/g);
    if (copies && !this.hasTies) faults.push(`copies were made: ${copies.join()}`);
    owned.phone.restart(this.timeOn(owned));
    const left = owned.phone.state.quarantinedRecords;
    if (left.length > 0) faults.push(`unreadable: ${JSON.stringify(left)}`);
    const restarted = sharedBy(owned.phone);
    for (const key of Object.keys(shared)) {
      if (shared[key] !== restarted[key]) faults.push(`a restart changes ${key}`);
    }
    return faults;
  }

  private jobFaultsOf({ kind, phone }: Owned): string[] {
    const { candidates, shifts } = phone.state;
    return this.schedule.jobs.flatMap((job) => {
      const own = shifts.filter(({ id }) => this.jobsByShift.get(id) === job);
      if (own.length === 0) return [];
      const faults: string[] = [];
      const [shift, ...others] = own.filter(isStanding);
      if (others.length > 0) faults.push(`${job.title} stands twice`);
      // A shift that the user corrected, or deleted before it moved, can't be known by its time.
      const isUnknown = own.every(
        ({ source, start }) => (kind !== 'google' || source !== kind) && start !== iso(job.startMs),
      );
      const isStranger = isUnknown || this.strangers.has(job);
      const isWaiting =
        !isStranger &&
        splitPastCandidates(candidates, iso(this.nowMs)).current.some(
          ({ event }) => event.title === job.title,
        );
      if (isWaiting) faults.push(`${job.title} waits again`);
      if (job.startMs < this.nowMs + 2 * DAY_MS || this.strangers.has(job)) return faults;
      if (job.isOff) return shift ? [...faults, `${job.title} is off and stands`] : faults;
      if (!shift) {
        const isDeleted = own.every(({ deletedAt }) => deletedAt !== undefined);
        return isDeleted ? faults : [...faults, `${job.title} is called off`];
      }
      const isCorrected = shift.userEditedFields?.some((field) => ['start', 'end'].includes(field));
      const isMoved = shift.start !== iso(job.startMs) && !isCorrected;
      return isMoved ? [...faults, `${job.title} is at ${shift.start}`] : faults;
    });
  }
}

/** Whether a shift came from the calendar of one phone, which no other one reads. */
function isOfPhone(shiftId: string): boolean {
  return !shiftId.includes('google');
}

/** Whether the phone that has the shift sees what becomes of its event. */
function isFollowed({ calendarId }: Shift): boolean {
  return calendarId !== FORMER_PHONE.calendarId;
}

/** What all phones hold alike, by key. */
export function sharedBy(phone: Phone): Record<string, string> {
  const { state } = splitTombstones(phone.backup());
  const { candidates: _reviews, ignorePatterns: _numbers, syncDeletions: _old, ...rest } = state;
  const shifts = phone.state.shifts.map(withoutEvent);
  const availabilityProfile = phone.state.availabilityProfile.specialty;
  return Object.fromEntries(
    Object.entries({ ...rest, availabilityProfile, shifts }).map(([key, value]) => [
      key,
      Array.isArray(value) ? listOf(value).map(contentText).sort().join('\n') : contentText(value),
    ]),
  );
}

function withoutEvent({
  calendarId: _at,
  externalId: _id,
  source: _from,
  sourceLinks: _links,
  ...shift
}: Shift): object {
  return shift;
}
