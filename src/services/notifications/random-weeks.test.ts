import { afterAll, it, vi } from 'vitest';
import { playRandomly, Random, type Played } from '@/domain/calendar/test-world/random-play';
import { HOUR_MS, MINUTE_MS } from '@/domain/dates/durations';
import type { ShiftStartingLead } from '@/domain/records/notification-preferences';
import { allDayShiftOf } from '@/domain/shifts/test-records';
import type { DateKey } from '@/domain/values/date-key';
import { clock } from '@/platform/clock';
import type { PhoneNotification } from '@/platform/notifications.types';
import { initialState, useStore } from '@/store/store';
import { NOW, startFresh, state } from '@/store/test-store';
import { emptyDraft } from '../../../tests/stand-in-server';
import { createLocalSession } from '../session/session';
import { notifyNewDrafts, refreshNotifications } from './delivery';

// HISTORIES=2000 STEPS=40 plays more and longer ones.
const histories = Number(process.env.HISTORIES ?? 40);
const steps = Number(process.env.STEPS ?? 25);

/** Rings as it was told, wherever it is. */
const phone = vi.hoisted(() => ({
  waiting: new Map<string, { notification: PhoneNotification; at: number }>(),
  rung: [] as string[],
  ring: ({ data }: PhoneNotification, at: number) =>
    void phone.rung.push(`${new Date(at).toISOString()} ${data.url}`),
}));

vi.mock('@/platform/notifications', () => ({
  notifications: {
    permission: async () => 'on',
    show: async (notification: PhoneNotification) => phone.ring(notification, Date.now()),
    schedule: async (notification: PhoneNotification, at: Date) =>
      void phone.waiting.set(notification.id, { notification, at: at.getTime() }),
    cancel: async (id: string) => void phone.waiting.delete(id),
    listScheduled: async () => [...phone.waiting.values()].map(({ notification }) => notification),
    setBadge: async () => {},
  },
}));
vi.mock('@/store/store', async (original) => ({
  ...(await original<typeof import('@/store/store')>()),
  saveNow: async () => true,
}));

startFresh();

const HOME = process.env.TZ;
afterAll(() => {
  process.env.TZ = HOME;
});

const PLACES = [
  'America/New_York',
  'America/Chicago',
  'America/Los_Angeles',
  'Pacific/Honolulu',
  'Pacific/Guam',
];
/** The clocks change on the second Sunday of March and the first of November. */
const WEEKS = ['2026-01-12T18:00:00Z', '2026-03-06T18:00:00Z', '2026-10-30T18:00:00Z'];
const LEADS: ShiftStartingLead[] = ['1h', '2h', '12h', 'night_before'];
const QUIET = [undefined, ['22:00', '07:00'], ['22:00', '12:00'], ['20:30', '05:15']] as const;

const formatters = new Map(
  PLACES.map((timeZone) => [
    timeZone,
    new Intl.DateTimeFormat('sv-SE', { timeZone, dateStyle: 'short', timeStyle: 'short' }),
  ]),
);

/** The date and the time that clocks of a place show. */
function shown(at: number, place: string): [date: string, time: string] {
  const [date = '', time = ''] = formatters.get(place)!.format(at).split(' ');
  return [date, time];
}

/** The last quarter of an hour before a moment at which clocks show this. */
function lastTime(before: number, isIt: (date: string, time: string) => boolean, place: string) {
  let at = before;
  while (!isIt(...shown(at, place))) at -= 15 * MINUTE_MS;
  return at;
}

/** What the user is to hear. Its times are told by the clocks of a place. */
type Duty = {
  readonly about: string;
  /** The same for what is to ring once. */
  readonly name: string;
  /** Begins the names of what tells the same hour of a shift. */
  readonly hour?: string;
  readonly url: string;
  /** What has no time of its own rings as soon as it is not quiet. */
  readonly wanted: (place: string) => number;
  readonly until: (place: string) => number;
};

const always = () => Infinity;

const dayAfter = (at: number, days: number): DateKey =>
  new Date(at + days * 24 * HOUR_MS).toISOString().slice(0, 10);

/** A week of work away from home, with what the phone should do in it by our own reckoning. */
class Week {
  private readonly log: string[] = [];
  private readonly rung: string[] = [];
  /** When each starts; of whole days, the first one. */
  private readonly shifts = new Map<string, number | DateKey>();
  private readonly others: Duty[] = [];
  /** For when something is to ring, by what it is about. */
  private readonly due = new Map<string, { readonly duty: Duty; readonly at: number }>();
  /** What has rung, or was known too late to ring; of a shift, for the hour that was told last. */
  private readonly past = new Set<string>();
  private now: number;
  private place = PLACES[1]!;
  /** In which the app reckons until it is started anew. */
  private appZone = this.place;
  private lead: ShiftStartingLead = '2h';
  private quiet: (typeof QUIET)[number];

  constructor(seed: number) {
    this.now = Date.parse(WEEKS[seed % WEEKS.length]!);
    phone.waiting.clear();
    phone.rung.length = 0;
    vi.spyOn(clock, 'timeZone').mockImplementation(() => this.place);
    const [day, expiresOn] = [dayAfter(this.now, 2), dayAfter(this.now, 32)];
    const license = {
      id: 'caqh',
      createdAt: NOW,
      updatedAt: NOW,
      type: 'caqh',
      expiresOn,
    } as const;
    useStore.setState({ ...initialState, credentials: [license] }, true);
    state().setSession(createLocalSession(NOW));
    this.applyChoices();
    const isNine = (date: string, time: string) => date === day && time === '09:00';
    this.others.push({
      about: 'caqh',
      name: 'caqh',
      url: '/credential/caqh',
      wanted: (place) => lastTime(Date.parse(day) + 48 * HOUR_MS, isNine, place),
      until: always,
    });
  }

  async play(seeds: readonly number[]): Promise<Played> {
    for (const seed of seeds) await this.step(new Random(seed), `draft${seed}`);
    this.pass(72 * 60);
    const [heard, wanted] = [phone.rung, this.rung].map((list) => list.toSorted());
    const faults = [
      ...heard!.filter((ring) => !wanted!.includes(ring)).map((ring) => `rang: ${ring}`),
      ...wanted!.filter((ring) => !heard!.includes(ring)).map((ring) => `was silent: ${ring}`),
    ];
    if (heard!.length !== wanted!.length) faults.push(`rang ${heard!.length} times`);
    return { faults, log: this.log };
  }

  private async step(random: Random, draftId: string): Promise<void> {
    this.pass(random.below(9 * 60));
    if (random.below(4) === 0) {
      this.place = random.pick(PLACES)!;
      this.say(`lands in ${this.place}`);
      // The phone may run the app in the background, as it was before the flight.
      if (random.below(2) === 0) await this.deliver();
      return;
    }
    this.appZone = this.place;
    await this.deliver();
    const { saveShift, saveDays, moveShift, callOff, choose } = this;
    const acts = [saveShift, saveShift, saveDays, moveShift, callOff, choose];
    if (random.below(5) > 0) random.pick(acts)!.call(this, random);
    else {
      this.say('gets a receipt');
      const draft = emptyDraft(draftId);
      useStore.setState(({ drafts }) => ({ drafts: [...drafts, draft] }));
      const news = { about: draftId, name: draftId, url: '/drafts', wanted: () => 0 };
      const duty = { ...news, until: always };
      this.others.push(duty);
      this.due.set(draftId, { duty, at: Infinity });
      this.reckon();
      await notifyNewDrafts([draft]);
    }
    await this.deliver();
  }

  private say(what: string): void {
    this.log.push(`${new Date(this.now).toISOString()} ${what}`);
  }

  private async deliver(): Promise<void> {
    process.env.TZ = this.appZone;
    this.reckon();
    await refreshNotifications();
  }

  private saveShift(random: Random, id?: string): void {
    const start = Math.ceil(this.now / HOUR_MS + 1 + random.below(50)) * HOUR_MS;
    const [from, to] = [start, start + 12 * HOUR_MS].map((time) => new Date(time).toISOString());
    const times = { start: from!, end: to! };
    const shiftId = state().saveShift({ id, title: 'ED', ...times, source: 'manual' });
    this.shifts.set(shiftId, start);
    this.say(`${id ? 'moves' : 'accepts'} ${shiftId} to ${from}`);
  }

  /** A calendar may name only the days. */
  private saveDays(random: Random): void {
    const id = `days${this.log.length}`;
    const first = dayAfter(this.now, 1 + random.below(4));
    const days: [string, string] = [first, dayAfter(Date.parse(first), 2)];
    const shift = allDayShiftOf(id, days, '-06:00');
    useStore.setState(({ shifts }) => ({ shifts: [...shifts, shift] }));
    this.shifts.set(id, first);
    this.say(`accepts ${id} from ${first}`);
  }

  private moveShift(random: Random): void {
    const timed = [...this.shifts].filter(([, start]) => typeof start === 'number');
    this.saveShift(random, random.pick(timed)?.[0]);
  }

  private callOff(random: Random): void {
    const id = random.pick([...this.shifts.keys()]);
    if (!id) return;
    state().deleteShift(id);
    this.shifts.delete(id);
    this.say(`calls off ${id}`);
  }

  private choose(random: Random): void {
    this.lead = random.pick(LEADS)!;
    this.quiet = random.pick(QUIET);
    this.say(`wants ${this.lead}, quiet ${this.quiet}`);
    this.applyChoices();
  }

  private applyChoices(): void {
    const [start = '22:00', end = '07:00'] = this.quiet ?? [];
    const notificationPreferences = {
      categories: { shift_starting: true },
      shiftStartingLead: this.lead,
      quietHours: { enabled: this.quiet !== undefined, start, end },
      dailyCap: 50,
    };
    useStore.setState({ notificationPreferences });
  }

  /** Time passes, wherever the user is meanwhile. */
  private pass(minutes: number): void {
    this.now += minutes * MINUTE_MS;
    vi.setSystemTime(this.now);
    for (const [id, { notification, at }] of phone.waiting) {
      if (at > this.now) continue;
      phone.ring(notification, at);
      phone.waiting.delete(id);
    }
    this.ring([...this.due.values()].filter(({ at }) => at <= this.now));
  }

  /** Receipts that have waited for the same moment ring once. */
  private ring(ringing: readonly { readonly duty: Duty; readonly at: number }[]): void {
    const rings = ringing.map(({ duty, at }) => `${new Date(at).toISOString()} ${duty.url}`);
    this.rung.push(...new Set(rings));
    for (const { duty } of ringing) {
      this.tell(duty);
      this.due.delete(duty.about);
    }
  }

  private tell(duty: Duty): void {
    for (const name of this.otherHours(duty)) this.past.delete(name);
    this.past.add(duty.name);
  }

  /** What the user was told of the same shift before it moved. */
  private otherHours({ about, hour }: Duty): string[] {
    if (hour === undefined) return [];
    return [...this.past].filter((name) => name.startsWith(`${about} `) && !name.startsWith(hour));
  }

  private isQuiet(at: number): boolean {
    const [, time] = shown(at, this.place);
    return this.quiet !== undefined && (time >= this.quiet[0] || time < this.quiet[1]);
  }

  private duties(): Duty[] {
    const { lead } = this;
    const reminders = [...this.shifts].map(([id, first]): Duty => {
      const isMidnight = (date: string, time: string) => date === first && time === '00:00';
      const start = (place: string) =>
        typeof first === 'number'
          ? first
          : lastTime(Date.parse(first) + 24 * HOUR_MS, isMidnight, place);
      const evening = (place: string) => {
        const [day] = shown(start(place), place);
        return lastTime(start(place), (date, time) => date < day && time === '20:00', place);
      };
      const hours = Number.parseInt(lead, 10);
      const isByHours = lead !== 'night_before' && (typeof first === 'number' || hours > 4);
      const wanted = (place: string) =>
        isByHours ? start(place) - hours * HOUR_MS : evening(place);
      return {
        about: id,
        name: `${id} ${first} ${lead}`,
        hour: `${id} ${first} `,
        url: `/shift/${id}`,
        wanted,
        until: start,
      };
    });
    return [...reminders, ...this.others].filter(({ until }) => until(this.appZone) > this.now);
  }

  private reckon(): void {
    const open = this.duties().filter(({ name }) => !this.past.has(name));
    for (const about of this.due.keys()) {
      if (!open.some((duty) => duty.about === about)) this.due.delete(about);
    }
    for (const duty of open) {
      const { about, wanted, until } = duty;
      const audible = (from: number) => {
        let at = from;
        while (this.isQuiet(at)) at += MINUTE_MS;
        return at < until(this.appZone) ? at : from;
      };
      let at = audible(wanted(this.appZone));
      const isAwaited = this.due.has(about) || this.otherHours(duty).length > 0;
      if (at <= this.now && isAwaited) at = audible(this.now);
      else if (at <= this.now) {
        this.tell(duty);
        continue;
      }
      this.due.set(about, { duty, at });
    }
    this.ring([...this.due.values()].filter(({ at }) => at <= this.now));
  }
}

it(
  'reminds once and on time, and never in quiet hours',
  () => playRandomly((seeds) => new Week(seeds[0] ?? 0).play(seeds), { histories, steps }),
  3_600_000,
);
