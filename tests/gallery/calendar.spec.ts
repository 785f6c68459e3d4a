/*
 * Drives the calendar page in a browser and changes its store from outside while a question is on
 * screen. Both tests open a question about an event, alter that event underneath it, and check
 * that the question neither takes a press meant for another nor returns by itself. The clock is
 * set before the page loads, so the days they click hold still.
 */
import { expect, type Page } from '@playwright/test';
import type { useStore } from '@/store/store';
import { test } from '../browser-test';

declare const calendarStore: typeof useStore;

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

test.beforeEach(async ({ context, page }) => {
  await context.clock.install({ time: new Date('2026-03-10T16:00:00Z') });
  await page.goto('/calendar');
});

test('a finger on a question does not answer the one that takes its place', async ({ page }) => {
  await button(page, /^Friday, March 20/).click();
  await button(page, /^ED night shift.*Moved in calendar/).click();
  await button(page, 'View shift').hover();
  await page.mouse.down();
  // The mouse button is still down here, so the release below falls on the answer that has
  // replaced "View shift". A press that began on the old one must not count for "Remove".
  await page.evaluate(() =>
    calendarStore.setState(({ shifts, changedShiftIds }) => ({
      shifts: shifts.map((shift) =>
        changedShiftIds.includes(shift.id) ? { ...shift, sourceState: 'cancelled' } : shift,
      ),
    })),
  );
  await expect(button(page, 'Remove')).toBeVisible();
  await page.mouse.up();
  await expect(button(page, 'Remove')).toBeVisible();
  await expect(button(page, 'Undo')).toBeHidden();
});

test('a question about an event that is gone does not come back with it', async ({ page }) => {
  await button(page, /^Thursday, March 12/).click();
  await button(page, /^Backup call/).click();
  await button(page, 'Accept').click();
  const sheet = page.getByText(/Which assignment is it part of/);
  await expect(sheet).toBeVisible();
  const setStatus = (status: 'ignored' | 'pending') =>
    page.evaluate(
      (next) =>
        calendarStore.setState(({ candidates }) => ({
          candidates: candidates.map((candidate) => ({ ...candidate, status: next })),
        })),
      status,
    );
  await setStatus('ignored');
  await expect(sheet).toBeHidden();
  // The event is listed again, but its question ended when the event went.
  await setStatus('pending');
  await expect(button(page, /^Backup call/)).toBeVisible();
  await expect(sheet).toBeHidden();
});
