/*
 * Sends feedback while the served app drops or holds back a request, and checks that the message
 * is neither lost nor sent twice. The draft has to outlive a reload and a change of page, and has
 * to be gone once it was sent. What the server received is compared as a whole list, so a second
 * copy would fail the test.
 */
import { expect } from '@playwright/test';
import { test } from '../browser-test';
import { serveApp } from './app-server';
import { startInSettings } from './first-start';
import { andSave } from './stored-files';

test('feedback that can’t be sent is kept until it can', async ({ context, page }) => {
  const server = await serveApp(context);
  // The route for devices fails, not the one for feedback, so sending has to cope with a failure
  // that comes before the message itself is posted.
  server.breakRoute('POST /v1/devices', 'drops');

  await startInSettings(page);
  await page.getByRole('button', { name: /^Send feedback/ }).click();
  const message = page.getByLabel('Message');
  await page.getByRole('button', { name: 'Send feedback' }).click();
  await expect(page.getByText('Write a message first.').first()).toBeVisible();

  await andSave(page, async () => {
    await message.fill(' The totals were right.\nThe list jumped. ');
    await page.getByRole('button', { name: 'Send feedback' }).click();
    await expect(page.getByText('Not sent')).toBeVisible();
  });
  await page.reload();
  // The draft keeps the spaces around the text as they were typed. They are trimmed only in what
  // is sent, while the line break inside stays.
  await expect(message).toHaveValue(' The totals were right.\nThe list jumped. ');

  server.mendRoutes();
  await andSave(page, async () => {
    await page.getByRole('button', { name: 'Send feedback' }).click();
    await expect(page.getByRole('alert')).toHaveText('Thanks, your feedback was sent');
  });
  expect(server.state.feedback).toEqual([{ message: 'The totals were right.\nThe list jumped.' }]);

  await page.goto('/feedback');
  await expect(message).toHaveValue('');
  await expect(page.getByRole('switch', { name: /^Include app version/ })).toBeChecked();
});

test('feedback that is on its way moves nobody who has left, and doesn’t come back', async ({
  context,
  page,
}) => {
  const server = await serveApp(context);
  server.breakRoute('POST /v1/feedback', 'waits');
  await startInSettings(page);

  // "Tell us" is part of the entry in Settings and not of the form's own button, so this locator
  // can't press the wrong one.
  const open = page.getByRole('button', { name: /^Send feedback Tell us/ });
  const message = page.getByLabel('Message');
  const leave = page.getByRole('link', { name: 'Velno, back' });
  await open.click();
  await message.fill('The list jumped.');
  // The second click of the pair must not post again. The list at the end has to hold one message.
  await page.getByRole('button', { name: 'Send feedback' }).dblclick();
  await expect(message).not.toBeEditable();
  await leave.click();
  await open.click();
  // The answer is still outstanding, so the text has to be there for a user who comes back in case
  // sending fails.
  await expect(message).toHaveValue('The list jumped.');

  server.mendRoutes();
  await expect(page.getByRole('alert')).toHaveText('Thanks, your feedback was sent');
  await expect(message).toHaveValue('');
  await leave.click();
  await open.click();
  await expect(message).toHaveValue('');
  expect(server.state.feedback).toEqual([{ message: 'The list jumped.' }]);
});
