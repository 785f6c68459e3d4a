/*
 * Drives the real `followTimeZone` with a faked zone, save and restart, and checks the order in
 * which it saves and restarts. The fakes write into one shared list, which the tests compare as a
 * whole, so a step too many fails as surely as a missing one.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { clock } from '@/platform/clock';
import { holdEntries } from '@/ui/forms/unsaved-entries';
import { followTimeZone } from './follow-time-zone';

const app = vi.hoisted(() => ({
  comeBack: () => {},
  canSave: true,
  did: [] as string[],
}));

vi.mock('@/platform/app-activity', () => ({
  appActivity: {
    // Keeps the newest listener only, so a return to the app doesn't reach those of earlier tests.
    subscribe(listener: (state: string) => void) {
      app.comeBack = () => listener('active');
    },
  },
}));
vi.mock('@/platform/engine-time-zone', () => ({
  engineTimeZone: { adopt: async () => app.did.push('restarted') },
}));
vi.mock('@/store/store', () => ({
  async saveNow() {
    app.did.push(app.canSave ? 'saved' : 'failed');
    return app.canSave;
  },
}));

const zone = vi.spyOn(clock, 'timeZone');

async function comeBackTo(place: string): Promise<void> {
  zone.mockReturnValue(place);
  app.comeBack();
  // Moves no time, but lets the pending promises run before the test looks.
  await vi.advanceTimersByTimeAsync(0);
}

beforeEach(() => {
  vi.useFakeTimers();
  app.did.length = 0;
  app.canSave = true;
  zone.mockReturnValue('America/Chicago');
  followTimeZone();
  // Passes the one-second delay after which the starting zone is read: until then, returns are
  // ignored.
  vi.advanceTimersByTime(1_000);
});

it('starts again after a flight, once everything is saved', async () => {
  await comeBackTo('America/Chicago');
  expect(app.did).toEqual([]);

  app.canSave = false;
  await comeBackTo('America/New_York');
  expect(app.did).toEqual(['failed']);
  app.canSave = true;
  await comeBackTo('America/New_York');
  expect(app.did).toEqual(['failed', 'saved', 'restarted']);
});

it('waits for an editor that holds unsaved text', async () => {
  const release = holdEntries();
  await comeBackTo('America/New_York');
  // Ignored while the first return still waits, hence one save and one restart below.
  await comeBackTo('America/New_York');
  expect(app.did).toEqual([]);
  release();
  await vi.advanceTimersByTimeAsync(0);
  expect(app.did).toEqual(['saved', 'restarted']);
});

it('stays when the user is home again before the editor closes', async () => {
  const release = holdEntries();
  await comeBackTo('America/New_York');
  zone.mockReturnValue('America/Chicago');
  release();
  await vi.advanceTimersByTimeAsync(0);
  expect(app.did).toEqual([]);
});
