/*
 * Takes a prepared e-mail with many useless and deeply nested parts through planning, drafts,
 * stored record and reply, and checks each result in turn.
 */
import { expect, test } from 'vitest';
import { EmailIntakeSchema } from '@/domain/records/email-intake';
import { answerHostileEmail, HOSTILE_PARTS } from '../../tests/hostile-email';

test('of a hostile e-mail, the receipts arrive and the rest stays small and quiet', () => {
  const { plan, drafts, intake, reply } = answerHostileEmail();

  // The text of one attached e-mail and the HTML of the other, but not what lies too deep.
  expect(plan.textSources.map(({ index }) => index)).toEqual([2, 5]);
  // Skipped parts stay in the plan, since the other steps name parts by their position.
  expect(plan.parts).toHaveLength(HOSTILE_PARTS.length);
  expect(drafts.map(({ fields }) => fields.amountCents.value)).toEqual([2317, 21_400]);

  // The record must come through JSON and its schema unchanged.
  const received = EmailIntakeSchema.parse(JSON.parse(JSON.stringify(intake)));
  expect(received).toEqual(intake);
  expect(received.parts).toHaveLength(60);
  // The list is cut to its limit of 60, yet nothing counts as omitted: parts that the user doesn't
  // miss are the first to go.
  expect(received.omittedParts).toBeUndefined();

  // Blank lines part the sections of the reply, so a line break smuggled in through a name would
  // add one and fail here.
  expect(reply.text.split('\n\n')).toEqual([
    'We read the email you forwarded and saved 2 drafts for you to review:',
    expect.stringMatching(/^- Visa Your account is locked: .*, \$23\.17\n- .*, \$214\.00$/),
    'Read 0 of 2 attachments and the email body',
    expect.stringMatching(
      /^Skipped: logo Your .*\.png \(too small, .*\), email \(nested too deep\), deep\.pdf \(nested too deep\)$/,
    ),
    'Review in Velno: velno://drafts',
    expect.stringMatching(/^--\nYou get this/),
  ]);
});
