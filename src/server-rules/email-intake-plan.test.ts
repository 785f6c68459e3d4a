/*
 * Tests the way of an e-mail's parts from admission, through the plan that shares them out between
 * AI calls and plain text, to the record that is kept. Parts are referred to by their index in the
 * input list, in the batches as well as in the text sources.
 */
import { expect, test } from 'vitest';
import { summarizeEmailIntake } from '@/domain/receipts/email/email-intake-summary';
import type { EmailPart, EmailPartKind } from '@/domain/records/email-intake';
import {
  admitEmailParts,
  emailPartMeta,
  finishEmailIntake,
  planEmailIntake,
  type EmailPartInput,
} from './email-intake-plan';

const KB = 1024;
const MB = 1024 * KB;
const AI = { text: true, pdf: true, image: true, maxAttachments: 3 };

/**
 * By default a part passes each limit tested here, so a case names only what it is about.
 */
const part = (kind: EmailPartKind, fields: Partial<EmailPartInput> = {}): EmailPartInput => ({
  kind,
  role: 'attachment',
  contentType: 'x/y',
  size: 100 * KB,
  depth: 0,
  readable: true,
  ...fields,
});
const body = (kind: 'text' | 'html', textLength?: number, depth = 0) =>
  part(kind, { role: 'body', depth, ...(textLength !== undefined && { textLength }) });
/**
 * What such a message holds follows it in the list, one level deeper.
 */
const message = (depth: number) => part('message', { depth });
const times = <Item>(count: number, item: Item) => Array.from({ length: count }, () => item);

const results = (parts: readonly EmailPart[]) =>
  parts.map((entry) => (entry.status === 'skipped' ? entry.reason : entry.status));

// The sizes stand on both sides of a limit: an image passes from 16,384 to 3,750,000 bytes. Two
// PDFs of 9 MB pass and a third does not, but 1 MB still fits afterwards, so a refused part uses
// up nothing. HTML beside a text of 9 is admitted at 28, not at 27, which is just three times as
// long.
test.each<[string, [EmailPartInput, string][]]>([
  [
    'sizes',
    [
      [part('image', { size: 16_383 }), 'too_small'],
      [part('image', { size: 16_384 }), 'admitted'],
      [part('image', { size: 3_750_000 }), 'admitted'],
      [part('image', { size: 3_750_001 }), 'too_large'],
      [part('pdf', { size: 10 * MB + 1 }), 'too_large'],
    ],
  ],
  [
    'kinds',
    [
      [part('heic'), 'unsupported_type'],
      [part('other'), 'unsupported_type'],
      [part('message', { readable: false }), 'unreadable'],
    ],
  ],
  [
    'all bytes',
    [
      ...times<[EmailPartInput, string]>(2, [part('pdf', { size: 9 * MB }), 'admitted']),
      [part('pdf', { size: 9 * MB }), 'cap_bytes'],
      [part('image', { size: MB }), 'admitted'],
    ],
  ],
  [
    'their number',
    [
      [body('text', 9), 'admitted'],
      ...times<[EmailPartInput, string]>(19, [part('image'), 'admitted']),
      [part('image'), 'cap_parts'],
    ],
  ],
  [
    'an empty text beside the HTML',
    [
      [body('text', 0), 'empty'],
      [body('html', 9), 'admitted'],
      [body('html'), 'empty'],
    ],
  ],
  [
    'the text of their own e-mail',
    [
      [body('html', 9), 'admitted'],
      [message(0), 'unwrapped'],
      [body('html', 9, 1), 'alternative_body'],
      [message(1), 'unwrapped'],
      [body('html', 9, 2), 'admitted'],
      [body('text', 9, 1), 'admitted'],
      [message(0), 'unwrapped'],
      [body('html', 9, 1), 'admitted'],
    ],
  ],
  [
    'how much more the HTML says than the text',
    [
      [body('text', 9), 'admitted'],
      [body('html', 27), 'alternative_body'],
      [message(0), 'unwrapped'],
      [body('text', 9, 1), 'admitted'],
      [body('html', 28, 1), 'admitted'],
    ],
  ],
  [
    'depth',
    [
      [message(2), 'unwrapped'],
      [part('pdf', { depth: 3 }), 'admitted'],
      [message(3), 'too_deep'],
      [part('pdf', { depth: 4 }), 'too_deep'],
    ],
  ],
])('admits parts by %s', (_, cases) => {
  // All parts of a case go in together, as a verdict can depend on the others, even on later ones:
  // the HTML at depth 1 gives way to a text that comes only after a nested message.
  const verdicts = admitEmailParts(cases.map(([given]) => given)).map((verdict) =>
    verdict.status === 'skipped' ? verdict.reason : verdict.status,
  );
  expect(verdicts).toEqual(cases.map(([, verdict]) => verdict));
});

test('files go to the AI reader until its calls are used up, and the text gets what is left', () => {
  // Three images a call make 18 in six calls. The 19th is left out, and the text is still read,
  // without AI.
  const photos = planEmailIntake([...times(19, part('image')), body('text', 9)], new Map(), AI);
  expect(photos.batches.map((batch) => batch.length)).toEqual([3, 3, 3, 3, 3, 3]);
  expect(photos.batches[5]).toEqual([15, 16, 17]);
  expect(results(photos.parts).slice(17)).toEqual(['analysed', 'cap_ai_calls', 'analysed']);
  expect(photos.textSources).toEqual([{ index: 19, useAi: false }]);

  const texts = planEmailIntake(
    [part('image'), ...times(8, part('text', { textLength: 9 }))],
    new Map(),
    AI,
  );
  // The image takes one of the six calls, so five of the eight texts get AI.
  expect(texts.textSources.filter(({ useAi }) => useAi).map(({ index }) => index)).toEqual([
    1, 2, 3, 4, 5,
  ]);
});

test('a PDF with text is read as text, and a scan needs AI', () => {
  const parts = [part('pdf'), part('pdf'), part('pdf', { readable: false }), part('image')];
  // Text lengths by part index: 20 is enough to read the PDF as text, while 19 makes it a scan.
  const lengths = new Map([
    [0, 20],
    [1, 19],
  ]);
  const plan = (ai: Partial<typeof AI>) => planEmailIntake(parts, lengths, { ...AI, ...ai });

  expect(plan({}).textSources).toEqual([{ index: 0, useAi: true }]);
  // A scan and a photo can share a call; the unreadable PDF goes into none.
  expect(plan({}).batches).toEqual([[1, 3]]);
  expect(results(plan({ pdf: false }).parts)).toEqual([
    'analysed',
    'needs_ai',
    'unreadable',
    'analysed',
  ]);
  // Either setting alone keeps all files from the AI reader, images too.
  for (const ai of [{ text: false }, { maxAttachments: 0 }]) {
    expect(results(plan(ai).parts)).toEqual(['analysed', 'needs_ai', 'unreadable', 'needs_ai']);
    expect(plan(ai).batches).toEqual([]);
  }
  expect(plan({ text: false }).textSources).toEqual([{ index: 0, useAi: false }]);
});

test('a record holds only what the app knows, cut to its length', () => {
  // The cut falls on the emoji, which takes two UTF-16 units. It goes as a whole, so that no half
  // of it is left at the end.
  const filename = `\0 ${'a'.repeat(119)}😀.pdf`;
  const input = { ...part('pdf', { filename, textLength: 5 }), contentType: ' text/x;\r\n a=b ' };
  expect(emailPartMeta(input)).toEqual({
    kind: 'pdf',
    role: 'attachment',
    contentType: 'text/x; a=b',
    size: 100 * KB,
    depth: 0,
    filename: 'a'.repeat(119),
  });
  // A name that is blank after trimming leaves no key at all.
  expect(emailPartMeta(part('pdf', { filename: ' \n' }))).not.toHaveProperty('filename');
});

test('a failed AI call costs its own files only', () => {
  const plan = planEmailIntake(times(4, part('image')), new Map(), AI);
  // The four images make batches of three and one, so batch 1 holds only the last image. There is
  // no batch 7, and naming it changes nothing.
  const { parts } = finishEmailIntake(plan, { failedBatches: [1, 7], receipts: 1 });
  expect(results(parts)).toEqual([...times(3, 'analysed'), 'ai_unavailable']);
});

test('a long inventory first loses what says nothing to the user', () => {
  const finish = (parts: readonly EmailPartInput[]) =>
    finishEmailIntake(planEmailIntake(parts, new Map(), AI), { receipts: 1 });
  const text = part('text', { textLength: 9 });

  const mixed = finish([
    ...times(50, part('heic')),
    ...times(20, text),
    ...times(10, part('archive')),
  ]);
  // Of 80 parts 60 are kept. The 20 that go are all skipped files, and each text that was read
  // stays.
  expect(results(mixed.parts)).toEqual([
    ...times(40, 'unsupported_type'),
    ...times(20, 'analysed'),
  ]);
  expect(mixed.omittedParts).toBe(20);

  const opened = finish([...times(70, message(0)), part('heic'), text]);
  // Twelve of 72 parts have to go, and they are opened messages. Their contents are listed as
  // parts themselves, so nothing is reported as omitted.
  expect(opened.parts.map(({ kind }) => kind)).toEqual([...times(58, 'message'), 'heic', 'text']);
  expect(opened).not.toHaveProperty('omittedParts');

  const closed = finish([...times(70, part('message', { readable: false })), part('heic'), text]);
  // Unopened messages do count when they are dropped. Eleven of the twelve omitted parts are
  // e-mails, which leaves one attachment, and the summary still counts it: one read of two.
  expect(closed).toMatchObject({ omittedParts: 12, omittedEmails: 11 });
  expect(summarizeEmailIntake(closed).read).toBe('Read 1 of 2 attachments');
});
