import { expect, type Locator, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { dragFinger } from './finger';

type Signature = { height: number; strokes: [number, number][][] };

/** What a field of the form holds, once it has so many strokes. */
async function signatureIn(page: Page, id: string, strokes: number): Promise<Signature> {
  const read = async () => JSON.parse((await page.getByTestId(id).textContent()) ?? '');
  await expect.poll(async () => (await read())?.strokes.length).toBe(strokes);
  return read();
}
const pad = (page: Page) => page.getByRole('img', { name: 'Approver signature pad' });

/** Draws with the mouse, between points given as shares of the pad's width and height. */
async function drawLine(page: Page, on: Locator, points: readonly (readonly [number, number])[]) {
  const box = (await on.boundingBox())!;
  const [first, ...rest] = points.map(
    ([x, y]) => [box.x + x * box.width, box.y + y * box.height] as const,
  );
  await page.mouse.move(...first!);
  await page.mouse.down();
  for (const point of rest) await page.mouse.move(...point, { steps: 5 });
  await page.mouse.up();
}

test.beforeEach(async ({ page }) => {
  await page.goto('/signature-pad');
});

test('a signature is drawn with the mouse, and taken back stroke by stroke', async ({ page }) => {
  const undo = page.getByRole('button', { name: 'Undo last stroke' }).first();
  await expect(undo).toBeDisabled();

  // A dot alone is no signature, but belongs to one.
  await drawLine(page, pad(page), [[0.5, 0.5]]);
  await expect(undo).toBeEnabled();
  await expect(page.getByText('Sign above the line')).toHaveCount(0);
  await expect(page.getByTestId('drawn')).toHaveText('null');

  await drawLine(page, pad(page), [
    [0.2, 0.5],
    [0.8, 0.5],
    [1.2, -1],
  ]);
  const { height, strokes } = await signatureIn(page, 'drawn', 2);
  expect(height).toBeCloseTo((1000 * 160) / 358, -1);
  const [[[x]], line] = strokes as [[[number, number]], [number, number][]];
  expect(x).toBeCloseTo(500, -1);
  expect(line[0]![0]).toBeCloseTo(200, -1);
  // What runs past the edges is held there.
  expect(line.at(-1)).toEqual([1000, 0]);

  await undo.click();
  await expect(page.getByTestId('drawn')).toHaveText('null');
  await undo.click();
  await expect(page.getByText('Sign above the line')).toBeVisible();
});

test.describe('with a finger', () => {
  test.use({ hasTouch: true });

  test('the page stays where it is', async ({ page }) => {
    await dragFinger(page, pad(page), { right: 60, down: -70 });
    const { strokes } = await signatureIn(page, 'drawn', 1);
    expect(strokes[0]!.length).toBeGreaterThan(1);
    expect(await page.getByTestId('page').evaluate((element) => element.scrollTop)).toBe(0);
  });
});

test('a signature from another pad is shown whole, and goes on where it is touched', async ({
  page,
}) => {
  const earlier = page.getByRole('img', { name: 'Earlier signature' });
  // The pad is 200 wide and 160 high: a drawing half as high as it is wide leaves 30 above it.
  await drawLine(page, earlier, [
    [0.5, 0.5],
    [0.9, 0.5],
  ]);
  const { height, strokes } = await signatureIn(page, 'earlier', 3);
  expect(height).toBe(500);
  const [x, y] = strokes.at(-1)![0]!;
  expect(x).toBeCloseTo(500, -1);
  expect(y).toBeCloseTo(250, -1);
});
