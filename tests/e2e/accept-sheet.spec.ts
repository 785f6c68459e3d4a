/*
 * Plays through the sheet that accepts a proposed shift, and checks which assignment the shift
 * ends up in. Both tests start from the same stored state at the same fixed time, with the sheet
 * already open. They confirm the hospital, choose an assignment or make a new one, and then look
 * at the accepted shift.
 */
import { expect, type Page } from '@playwright/test';
import type { ShiftInference } from '@/domain/records/shift-inference';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const radio = (page: Page, name: string) => page.getByRole('radio', { name });

// Fixes the day whatever machine runs the tests: 16:00 UTC is 11:00 in Chicago, still on `TODAY`.
test.use({ timezoneId: 'America/Chicago' });

/** Opens the sheet for a call on March 12 that was inferred to be in Lakeshore General's March. */
test.beforeEach(async ({ context, page }) => {
  // Clock and state go into the context before the page loads, so that the app already starts with
  // them.
  await context.clock.install({ time: new Date(`${TODAY}T16:00:00Z`) });
  const state = physician(TODAY);
  const march = state.assignments.find(({ title }) => title === 'Lakeshore General March');
  const assignmentId = { value: march?.id ?? '', confidence: 0.9, needsReview: false, reason: '' };
  const candidates = state.candidates.map((candidate) => {
    const inference: ShiftInference = { ...candidate.inference, assignmentId };
    return candidate.event.title === 'Backup call' ? { ...candidate, inference } : candidate;
  });
  await storeState(context, { ...state, candidates, agendaView: 'month' });
  await page.goto('/calendar');
  await button(page, /Backup call/)
    .first()
    .click();
  await button(page, 'Accept').click();
});

test('a confirmed hospital brings its assignment, until the user picks another', async ({
  page,
}) => {
  // The proposal has a confidence of 0.9, yet it isn't chosen until its hospital is confirmed.
  await expect(radio(page, 'No assignment')).toBeChecked();
  await button(page, 'Confirm hospital: Lakeshore General').click();
  await expect(radio(page, 'Lakeshore General March')).toBeChecked();
  await radio(page, 'Mercy Valley Hospital March').click();
  await button(page, 'Confirm type: Call').click();
  // Confirming another field after the user's choice must not bring the proposal back.
  await expect(radio(page, 'Mercy Valley Hospital March')).toBeChecked();
  await button(page, 'Accept').last().click();
  await button(page, /^Backup call, .*Verified/).click();
  await expect(button(page, /Mercy Valley Hospital March/)).toBeVisible();
});

test('a new assignment takes the shift in, and none that was proposed', async ({ page }) => {
  await button(page, 'Confirm hospital: Lakeshore General').click();
  await button(page, 'New assignment').click();
  await expect(page.getByRole('heading', { name: 'New assignment' })).toBeVisible();
  await page.goBack();
  await button(page, /^Backup call, .*Verified/).click();
  await expect(page.getByText('Lakeshore General', { exact: true })).toBeVisible();
  await expect(page.getByText('Lakeshore General March')).toHaveCount(0);
});
