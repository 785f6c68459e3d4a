/*
 * Opens the sheets at `/sheet` and closes, drags, locks and reopens them. Most checks rest on two
 * things: how high the sheet stands, which `heightOf` works out from its title, and how often the
 * page says a sheet was dismissed. Since sheets move with time, heights are polled, and fixed
 * pauses stand where a wrong change must get its chance to show.
 */
import { expect, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { dragFinger } from './finger';
import { setKeyboard } from './keyboard';

/**
 * Has to equal the height of the browser window, because `heightOf` measures up from the bottom
 * edge.
 */
const WINDOW = 844;
const MEDIUM = WINDOW * 0.5;
/**
 * 844 × 0.9 is 759.6, so 760.
 */
const LARGE = Math.round(WINDOW * 0.9);

/** How much of the window the sheet covers from below. */
async function heightOf(page: Page, title: string): Promise<number> {
  // A title at 446 gives 844 - 446 + 24 = 422, the medium height. Without a box the height is 0,
  // so a poll goes on waiting.
  const header = await page.getByRole('heading', { name: title }).boundingBox();
  // Above the title there are the grip and its gap.
  return header ? WINDOW - header.y + 24 : 0;
}

/**
 * A negative `down` drags upwards.
 */
const drag = (page: Page, title: string, down: number, speed?: number) =>
  dragFinger(page, page.getByRole('heading', { name: title }), { down, speed });

test.beforeEach(async ({ page }) => {
  await page.goto('/sheet');
});

test('closes by its scrim, the back button and a drag, and says when it has gone', async ({
  page,
}) => {
  const open = page.getByRole('button', { name: 'Filter', exact: true });
  const title = page.getByRole('heading', { name: 'Filter' });

  await open.click();
  await expect(title).toBeInViewport();
  // Clicks near the top left, as the sheet may cover the middle of the scrim.
  await page.getByRole('button', { name: 'Close Filter' }).click({ position: { x: 100, y: 100 } });
  await expect(page.getByText('Dismissed 1 times')).toBeVisible();
  await expect(title).toBeHidden();

  await open.click();
  await expect(title).toBeInViewport();
  await page.keyboard.press('Escape');
  await expect(page.getByText('Dismissed 2 times')).toBeVisible();

  await open.click();
  await expect.poll(() => heightOf(page, 'Filter')).toBeGreaterThan(200);
  // The poll above is content as soon as the sheet passes 200, perhaps still on its way up. The
  // pause lets it come to rest, so that `atRest` is its final height.
  await page.waitForTimeout(300);
  const atRest = await heightOf(page, 'Filter');
  // A drag of 30 springs back to where it was, while one of 120 closes the sheet.
  await drag(page, 'Filter', 30);
  await expect.poll(() => heightOf(page, 'Filter')).toBeCloseTo(atRest, 0);
  await drag(page, 'Filter', 120);
  await expect(page.getByText('Dismissed 3 times')).toBeVisible();
});

test('a double tap opens it, and closes nothing', async ({ page }) => {
  // The delay holds each press for 60 ms. The second tap may meet the sheet as it opens, and must
  // not close it.
  await page.getByRole('button', { name: 'Filter', exact: true }).dblclick({ delay: 60 });
  await page.waitForTimeout(500);
  await expect(page.getByRole('heading', { name: 'Filter' })).toBeInViewport();
  await expect(page.getByText('Dismissed 1 times')).toHaveCount(0);
});

test('moves between its heights by drag and by its grip', async ({ page }) => {
  await page.getByRole('button', { name: 'Pick an assignment' }).click();
  const height = () => heightOf(page, 'Assignment');
  // A precision of -1 allows the height to be up to 5 off.
  await expect.poll(height).toBeCloseTo(MEDIUM, -1);

  // 422 + 250 is 672, nearer to the large height of 760 than to the medium one, so the sheet goes
  // on up.
  await drag(page, 'Assignment', -250);
  await expect.poll(height).toBeCloseTo(LARGE, -1);
  await page.getByRole('button', { name: 'Shrink Assignment' }).click();
  await expect.poll(height).toBeCloseTo(MEDIUM, -1);
  await page.getByRole('button', { name: 'Expand Assignment' }).click();
  await expect.poll(height).toBeCloseTo(LARGE, -1);

  await drag(page, 'Assignment', 250);
  await expect.poll(height).toBeCloseTo(MEDIUM, -1);
  // Only 80 down, but fast enough to close the sheet instead of letting it fall back.
  await drag(page, 'Assignment', 80, 1_500);
  await expect(page.getByText('Dismissed 1 times')).toBeVisible();
});

test('takes a drag of its grip for no press', async ({ page }) => {
  await page.getByRole('button', { name: 'Pick an assignment' }).click();
  await expect.poll(() => heightOf(page, 'Assignment')).toBeCloseTo(MEDIUM, -1);
  await page.getByRole('button', { name: 'Expand Assignment' }).hover({ position: { x: 9, y: 9 } });
  await page.mouse.down();
  // The mouse is let go after a drag that began on the grip. Were that taken for a press too, the
  // sheet would shrink again from the height it has just reached.
  await page.mouse.move(30, 200, { steps: 10 });
  await page.mouse.up();
  await expect(page.getByRole('button', { name: 'Shrink Assignment' })).toBeVisible();
  await expect.poll(() => heightOf(page, 'Assignment')).toBeCloseTo(LARGE, -1);
});

test('a sheet closed before it has shown was never there', async ({ page }) => {
  await page.getByRole('button', { name: 'Change my mind' }).click();
  await page.waitForTimeout(600);
  await expect(page.getByRole('heading', { name: 'Filter' })).toBeHidden();
});

test('comes back when it is opened again while it leaves', async ({ page }) => {
  await page.getByRole('button', { name: 'Reopen while it leaves' }).click();
  // Long enough for the sheet to leave and come back. The count stays 0, since a leave that was
  // broken off is no dismissal.
  await page.waitForTimeout(1_800);
  await expect(page.getByRole('heading', { name: 'Filter' })).toBeInViewport();
  await expect(page.getByText('Dismissed 0 times')).toBeAttached();
});

test('comes back after the app lock, as it was', async ({ page }) => {
  const title = page.getByRole('heading', { name: 'Filter' });
  await page.getByRole('button', { name: 'Lock for a second' }).click();
  // The same title must be seen, then gone, then seen again. Each line waits for its own state, so
  // their order follows the lock.
  await expect(title).toBeInViewport();
  await expect(title).toBeHidden();
  await expect(title).toBeInViewport();
  await expect(page.getByText('Dismissed 0 times')).toBeAttached();
});

test('rises above the keyboard and leaves the screen behind it alone', async ({ page }) => {
  await page.getByRole('button', { name: 'Write a note' }).click();
  await page.getByLabel('Note', { exact: true }).click();
  // The sheet has to be at rest before its place is taken as the one to compare with.
  await page.waitForTimeout(400);
  const bottom = async (name: string) => {
    const box = await page.getByText(name, { exact: true }).boundingBox();
    return box ? box.y + box.height : NaN;
  };
  const save = await bottom('Save note');
  const behind = await bottom('Filter');
  await setKeyboard(page, 300);
  // The button in the sheet rises by the full height of the keyboard, while the one behind must
  // not move at all.
  await expect.poll(() => bottom('Save note')).toBeCloseTo(save - 300, 0);
  expect(await bottom('Filter')).toBe(behind);
});
