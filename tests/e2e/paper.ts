import type { Page } from '@playwright/test';

/** What is printed on a line: at the left, and far at the right. */
type Line = readonly [string, string];

/** The picture that a phone would take of a slip on a table. */
function pictureOf(page: Page, lines: readonly Line[]): Promise<Buffer> {
  return page
    .evaluate((printed) => {
      const canvas = document.createElement('canvas');
      [canvas.width, canvas.height] = [900, 1_200];
      const pen = canvas.getContext('2d');
      if (!pen) throw new Error('No canvas');
      pen.fillStyle = '#7b6a58';
      pen.fillRect(0, 0, canvas.width, canvas.height);
      pen.rotate(0.02);
      pen.fillStyle = '#f0eee8';
      pen.fillRect(60, 60, 780, 1_000);
      pen.fillStyle = '#333333';
      pen.font = '30px sans-serif';
      printed.forEach(([left, right], line) => {
        pen.textAlign = 'left';
        pen.fillText(left, 90, 160 + 64 * line);
        pen.textAlign = 'right';
        pen.fillText(right, 810, 160 + 64 * line);
      });
      return canvas.toDataURL('image/png').split(',')[1] ?? '';
    }, lines)
    .then((base64) => Buffer.from(base64, 'base64'));
}

/** Presses the button, and takes the photo that it asks for of paper with these lines. */
export async function photographWith(
  page: Page,
  button: string,
  lines: readonly Line[],
  meanwhile: () => Promise<void> = async () => {},
): Promise<void> {
  const buffer = await pictureOf(page, lines);
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: button }).click();
  const chooser = await choosing;
  await meanwhile();
  await chooser.setFiles({ name: 'photo.png', mimeType: 'image/png', buffer });
}
