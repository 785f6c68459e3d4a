/*
 * Builds 400 random e-mails from seeds, plans what is read of each, and plays the reader by
 * turning the receipts of the parts that were read into drafts. Each part carries the amounts that
 * stand in it, which gives the test its own account of what arrived and what is missing. The
 * drafts must match the first, and the names or the final count in the reply's summary must cover
 * the second.
 */
import { expect, test } from 'vitest';
import { summarizeEmailIntake } from '@/domain/receipts/email/email-intake-summary';
import { userFields } from '@/domain/receipts/reading/field-review';
import { randomNumbers } from '../../tests/random-numbers';
import { draftsFromCandidates, type ExtractedReceipt } from './email-drafts';
import { finishEmailIntake, planEmailIntake, type EmailPartInput } from './email-intake-plan';

// Whatever way receipts are forwarded, none may be lost without a word.

interface Part extends EmailPartInput {
  /** The amounts of the receipts that stand in it, for whoever reads it. */
  readonly receipts: readonly number[];
  /**
   * The position at which its e-mail starts in the list. Text and HTML of one e-mail share it, so
   * a receipt that stands in both counts once.
   */
  readonly email: number;
  /** What the user knows it by. */
  readonly name: string;
}

/** An e-mail with a receipt in its text, one attached file at most, and further e-mails. */
function randomEmail(random: (below: number) => number, count: number): Part[] {
  const parts: Part[] = [];
  // One part in ten has 9,000,000 bytes. That is within the limit for a single PDF, but a third
  // such part would bring the sum to 27,000,000, above the 26,214,400 that are read of one e-mail.
  const add = (fields: Partial<Part> & Pick<Part, 'kind' | 'depth' | 'email' | 'name'>) =>
    parts.push({
      role: 'attachment',
      contentType: '',
      size: random(10) < 1 ? 9_000_000 : 50_000,
      readable: random(100) < 95,
      receipts: [],
      ...fields,
    });
  // Shared by all levels of the recursion, so that the e-mails of the whole tree stay within the
  // count.
  let left = count;
  function addEmail(depth: number, name: string) {
    const email = parts.length;
    left -= 1;
    // Fares there and back cost the same.
    const receipts = [100 * (1 + random(30))];
    const body = { role: 'body', depth, email, name } as const;
    // A stub has 30 characters of text and no receipt in them. Its HTML of 1,000 is longer than 3
    // × 30, so the HTML is read as well; beside 400 characters it stays below 3 × 400 and is
    // skipped as an alternative.
    const isStub = random(10) < 3;
    const hasText = isStub || random(10) < 7;
    const textLength = isStub ? 30 : 400;
    if (hasText) add({ ...body, kind: 'text', textLength, receipts: isStub ? [] : receipts });
    // Without this HTML, the receipt of a stub or of an e-mail without text would stand nowhere.
    if (isStub || !hasText || random(10) < 5) {
      add({ ...body, kind: 'html', textLength: 1_000, receipts });
    }
    // The amounts of PDFs start at 5,000 and grow with the position, so they never meet each other
    // or those of the texts, which end at 3,000.
    if (random(10) < 2) {
      const filename = `file${parts.length}.pdf`;
      add({
        kind: 'pdf',
        depth,
        email,
        name: filename,
        filename,
        receipts: [5_000 + parts.length],
      });
    }
    // The outermost e-mail nearly always gets another one, deeper ones seldom do. This gives long
    // lists as well as some nesting beyond the permitted depth.
    while (left > 0 && random(100) < (depth === 0 ? 98 : 30)) {
      const filename = `email${parts.length}.eml`;
      const readable = random(100) < 95;
      add({ kind: 'message', depth, email, name: filename, filename, readable });
      if (readable) addEmail(depth + 1, filename);
      else {
        // No call of addEmail counts this one, so it is counted here.
        left -= 1;
        // Nobody sees what is in it.
        parts[parts.length - 1] = { ...parts.at(-1)!, receipts: [1] };
      }
    }
  }
  addEmail(0, 'email');
  return parts;
}

test('each forwarded receipt becomes a draft, or the reply names or counts where it stood', () => {
  let lost = 0;
  for (let seed = 1; seed <= 400; seed += 1) {
    const random = randomNumbers(seed);
    const parts = randomEmail(random, 1 + random(40));
    const ai = { text: true, pdf: true, image: true, maxAttachments: 2 };
    // The empty map says that no PDF has text of its own, so a PDF can only be read in an AI call:
    // two files in each of six calls, twelve at most.
    const plan = planEmailIntake(parts, new Map(), ai);
    const read = [...plan.textSources.map(({ index }) => index), ...plan.batches.flat()];
    const readings = read.flatMap((index): ExtractedReceipt[] => {
      const { receipts, email } = parts[index]!;
      return receipts.map((amountCents) => ({
        fields: userFields({ merchant: 'Shuttle', amountCents, date: '2025-03-05' }),
        rawText: '',
        email,
      }));
    });
    const drafts = draftsFromCandidates(readings, { fields: userFields(), rawText: '' });
    const found = drafts.map(({ fields }) => fields.amountCents.value);

    // One receipt for each e-mail and amount, in whichever of its parts it stands.
    const sources = new Map<string, { amount: number; name: string; isRead: boolean }>();
    for (const [index, { receipts, email, name }] of parts.entries()) {
      for (const amount of receipts) {
        // The amount 1 marks an e-mail that couldn't be opened. Several of them can lie in the
        // same e-mail, and their position keeps them apart.
        const key = `${email} ${amount} ${amount === 1 ? index : ''}`;
        // Once read in one part, a receipt stays read, even if the other part that holds it was
        // skipped.
        const isRead = sources.get(key)?.isRead || read.includes(index);
        sources.set(key, { amount, name, isRead });
      }
    }
    const arrived = [...sources.values()].filter(({ isRead }) => isRead);
    // Both sides are sorted as strings, which is no order of amounts but the same one for both.
    expect(found.filter(Boolean).sort(), `${seed}`).toEqual(
      arrived.map(({ amount }) => amount).sort(),
    );

    const missing = new Set(
      [...sources.values()].filter(({ isRead }) => !isRead).map(({ name }) => name),
    );
    const { skipped } = summarizeEmailIntake(finishEmailIntake(plan, { receipts: found.length }));
    const told = skipped?.replace('Skipped: ', '').split(', ') ?? [];
    // Where the list ends in "3 more", this is 3; without such an ending it is 0.
    const more = Number(/^(\d+) more$/.exec(told.at(-1) ?? '')?.[1] ?? 0);
    const unnamed = [...missing].filter((name) => !told.some((text) => text.startsWith(name)));
    // Names that the reply leaves out must fit into the number that it gives for the rest.
    expect(unnamed.length, `${seed}: ${skipped}`).toBeLessThanOrEqual(more);
    lost += missing.size;
  }
  // Keeps the test from passing because hardly anything was skipped.
  expect(lost).toBeGreaterThan(100);
});
