import { expect, test } from '@playwright/test';
import { physician } from '../physician';
import { storeState } from './stored-state';

test('the code of other screens comes after the first one, and is asked for again when it fails', async ({
  context,
  page,
}) => {
  await storeState(context, physician('2026-03-10'));
  const others = '**/later-routes-*.js';
  await context.route(others, (route) => route.abort());
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Needs you' })).toBeVisible();
  await page.getByRole('tab', { name: /Shifts/ }).click();
  await expect(page.getByRole('heading', { name: 'Something went wrong' })).toBeVisible();

  await context.unroute(others);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('tab', { name: 'Assignments' })).toBeVisible();
});
