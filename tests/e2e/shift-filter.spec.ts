/*
 * This test covers the advanced shift filter in the settings: forgetting a remembered ignore, and
 * keeping what was typed but not confirmed when the section is folded. Folding removes the fields
 * from the page, so the values seen after reopening must have been taken over from them.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { storeState } from './stored-state';

const TODAY = '2026-03-10';

test('what is still being typed counts when Advanced is closed, and an ignore can be forgotten', async ({
  context,
  page,
}) => {
  const ignorePatterns = [
    { id: 'i1', kind: 'title', value: 'gym', title: 'Gym', createdAt: `${TODAY}T08:00:00.000Z` },
  ];
  await storeState(context, { ...physician(TODAY), ignorePatterns });
  await page.goto('/settings');
  const advanced = page.getByRole('button', { name: 'Advanced' });
  await advanced.click();
  await page.getByRole('button', { name: /Forget: Gym/ }).click();
  await expect(page.getByText('Remembered ignores')).toHaveCount(0);

  // 80 lies outside 0 to 72 and is refused with a message. "6,5" has a decimal comma and is read
  // as 6.5, the form shown on reopening.
  await page.getByLabel('Min hours').fill('80');
  await expect(page.getByText('Enter hours between 0 and 72.')).toBeVisible();
  await page.getByLabel('Min hours').fill('6,5');
  // Neither Enter nor a button follows, so the word is still plain text in the field when the
  // section closes. It must come back as a keyword that can be removed.
  await page.getByLabel('Shift keywords').fill('nocturnist');
  // A tap on a phone leaves the focus in the field.
  await advanced.dispatchEvent('click');
  await expect(page.getByLabel('Min hours')).toHaveCount(0);
  await advanced.click();
  await expect(page.getByLabel('Min hours')).toHaveValue('6.5');
  await expect(page.getByRole('button', { name: 'Remove nocturnist' })).toBeVisible();
});
