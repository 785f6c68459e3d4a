import { afterAll, beforeAll, it, vi } from 'vitest';
import { mirrorKeyOf } from '@/domain/calendar/calendar-mirror';
import { connectedSource } from '@/domain/calendar/connection/source-connections';
import type { SyncedCollections } from '@/domain/calendar/sync-patch';
import type { Answers, App } from '@/domain/calendar/test-world/app';
import { playHistories, SOURCES } from '@/domain/calendar/test-world/play-histories';
import type { CalendarSourceConnection } from '@/domain/records/calendar-connection';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import type { SnapshotCalendar } from '@/domain/records/calendar-mirror';
import { ensureHydrated, initialState, useStore } from '@/store/store';
import { syncCalendar } from './sync-calendar';
import { TestProvider } from './test-provider';

// What the user does while the calendars answer must matter no more than what they do before.

const histories = Number(process.env.HISTORIES ?? 40);
const steps = Number(process.env.STEPS ?? 20);

const providers = vi.hoisted(() => new Map<string | null, unknown>());
vi.mock('./calendar-providers', () => ({
  getProvider: (id: string | null) => providers.get(id) ?? null,
}));
vi.mock('@/domain/calendar/reconcile-ports', async (original) => {
  const { EVERY_EVENT_IS_A_SHIFT } = await import('@/domain/calendar/test-world/records');
  const ports = await original<typeof import('@/domain/calendar/reconcile-ports')>();
  return { ...ports, learnedPorts: () => EVERY_EVENT_IS_A_SHIFT };
});

beforeAll(async () => {
  await ensureHydrated();
  vi.useFakeTimers({ toFake: ['Date'] });
});
afterAll(() => void vi.useRealTimers());

/** The app's own store and sync, with calendars that answer when told. */
class SyncedApp implements App {
  private readonly sources = new Map<CalendarProviderId, TestProvider>();

  constructor() {
    useStore.setState(initialState, true);
  }

  readonly stored = new Proxy<SyncedCollections>(initialState, {
    get: (_state, name) => Reflect.get(useStore.getState(), name),
    set(_state, name, value) {
      useStore.setState({ [name]: value });
      return true;
    },
  });

  private storedSource(provider: CalendarProviderId): CalendarSourceConnection | undefined {
    return connectedSource(useStore.getState().calendar, provider);
  }

  /** Connects the sources of these calendars and leaves the others. */
  private connect(connected: readonly SnapshotCalendar[]): void {
    const ids = [...new Set(connected.map(({ provider }) => provider))];
    const [primary, ...connections] = ids.map((provider): CalendarSourceConnection => {
      const calendars = connected
        .filter((calendar) => calendar.provider === provider)
        .map(({ calendarId: id }) => ({ id, name: id, selected: true }));
      const stored = this.storedSource(provider);
      // A phone's account that is connected once more has other calendars.
      const isSame = calendars.every(({ id }) => stored?.calendars.some((one) => one.id === id));
      if (stored && isSame) return stored;
      return { provider, calendars, lastSyncAt: null, lastError: null };
    });
    for (const id of this.sources.keys()) if (!ids.includes(id)) this.sources.delete(id);
    for (const id of ids) {
      if (!this.sources.has(id)) this.sources.set(id, new TestProvider(id));
      providers.set(id, this.sources.get(id));
    }
    useStore.getState().setCalendarConnection({ ...primary, connections });
  }

  hasCursor({ provider, calendarId }: SnapshotCalendar): boolean {
    const source = this.storedSource(provider);
    return source?.calendars.some(({ id, cursor }) => id === calendarId && cursor) ?? false;
  }

  async sync(answers: Answers, act: () => void): Promise<SyncedCollections> {
    vi.setSystemTime(answers.now);
    useStore.setState({ hospitals: [...answers.hospitals] });
    this.connect(answers.connected);
    // A run fails when no calendar answers, which is nothing to the user's shifts.
    const run = syncCalendar().catch(() => 0);
    const asked = [...this.sources.values()].map(async (source) => {
      return { source, listing: await source.asked() };
    });
    const listings = await Promise.all(asked);
    act();
    const { candidates, shifts, changedShiftIds, calendarMirror } = useStore.getState();
    for (const { source, listing } of listings) {
      const { id: provider } = source;
      const isNamed = (calendars: readonly SnapshotCalendar[]) => {
        const keys = new Set(calendars.map(mirrorKeyOf));
        return listing.calendarIds.filter((calendarId) =>
          keys.has(mirrorKeyOf({ provider, calendarId })),
        );
      };
      const partial = isNamed(answers.partial);
      const read = [...partial, ...isNamed(answers.complete)];
      const window = { from: answers.window.from, to: answers.window.to };
      listing.answer(
        answers.events.filter((event) => event.provider === provider),
        {
          partial,
          failed: listing.calendarIds
            .filter((id) => !read.includes(id))
            .map((calendarId) => ({ calendarId, error: { kind: 'calendar_gone' } })),
          cursors: read.map((calendarId) => ({
            calendarId,
            cursor: { kind: 'google', syncToken: answers.now, window },
          })),
        },
      );
    }
    await run;
    return { candidates, shifts, changedShiftIds, calendarMirror };
  }
}

it.each(SOURCES.map((sources) => [sources.join(' and '), sources] as const))(
  'keep every shift true to its job with %s',
  (_name, sources) => playHistories(sources, { histories, steps }, () => new SyncedApp()),
  600_000,
);
