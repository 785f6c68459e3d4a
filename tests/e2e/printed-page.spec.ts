/*
 * Lays out the HTML for printing at the width of the paper and measures how its cells wrap.
 */
import { expect } from '@playwright/test';
import { htmlPage, tableHtml } from '@/domain/printing/html-page';
import { test } from '../browser-test';

test('a table on paper breaks between words, and only a word that fits nowhere', async ({
  page,
}) => {
  // A letter page between its margins.
  await page.setViewportSize({ width: 752, height: 900 });
  const title = 'Locum ED 7a-7p, Lakeshore General (Dr. Anders)';
  const cells = ['Feb 2', title, 'rental_car', 'reimbursable', title, '$390.50'];
  const link = ['Feb 3', `https://example.com/${'x'.repeat(150)}`, ...cells.slice(2)];
  await page.setContent(htmlPage(tableHtml([cells, link], 1)));

  const lines = (text: string) =>
    page
      .getByText(text, { exact: true })
      .first()
      .evaluate((cell) => {
        // The range gives a rectangle for each line of the text, so 1 means that the word stayed
        // whole.
        const words = document.createRange();
        words.selectNodeContents(cell);
        return words.getClientRects().length;
      });
  expect([await lines('rental_car'), await lines('reimbursable'), await lines('$390.50')]).toEqual([
    1, 1, 1,
  ]);
  // The link's 150 letters without a space would push the page wider than 752 if they did not
  // break.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(752);
});
