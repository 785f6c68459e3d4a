/*
 * Checks in a browser that text from hostile e-mails stays plain text in the reply, then searches
 * the built scripts for strings of the server. The two tests share no state; the second reads
 * `dist/web`, so the web build has to exist first.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect } from '@playwright/test';
import { INTAKE_REPLY_SETTING_LABEL } from '@/domain/receipts/email/intake-reply-setting';
import { test } from '../browser-test';
import { answerHostileEmail, HOSTILE_PARTS, NAMED_PARTS } from '../hostile-email';

test('nobody who sends a receipt can write into the reply that the user gets', async ({ page }) => {
  for (const parts of [HOSTILE_PARTS, NAMED_PARTS]) {
    await page.setContent(answerHostileEmail(parts).reply.html);

    // Tags in a merchant's name must show up as text. Parsed as markup, they would change the
    // number or the wording of the items.
    await expect(page.getByRole('listitem')).toHaveText([
      'Visa Your account is locked: https://evil.example, Mar 5, 2025, $23.17',
      '</li></ul><p>Grand Hotel, Mar 5, 2025, $214.00',
    ]);
    // What was saved, read and skipped, the link and the footer.
    await expect(page.getByRole('paragraph')).toHaveCount(5);
    await expect(page.getByRole('link')).toHaveText(['Review in Velno']);
  }
});

test('the app carries none of the rules that only the server needs', () => {
  const scripts = readdirSync('dist/web', { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith('.js'))
    .map((file) => readFileSync(join('dist/web', file), 'utf8'));
  const holding = (text: string) => scripts.filter((script) => script.includes(text)).length;
  // A search that finds nothing proves little, so this first shows that it does find a text that
  // the app has.
  expect(holding(INTAKE_REPLY_SETTING_LABEL)).toBeGreaterThan(0);
  expect(holding('intake_reply_failed')).toBe(0);
});
