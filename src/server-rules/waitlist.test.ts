/*
 * Pins the rule that ties `organization` to `role`: the same sign-up without one fails for a
 * recruiter and passes for a physician.
 */
import { expect, test } from 'vitest';
import { WaitlistRequestSchema } from './waitlist';

test('only hiring teams have to name their organization', () => {
  const signUp = { email: ' Ann@Clinic.org ', role: 'recruiter', consent: true };
  expect(WaitlistRequestSchema.safeParse(signUp).error?.issues[0]?.message).toContain(
    'is required for hiring teams',
  );
  expect(WaitlistRequestSchema.safeParse({ ...signUp, role: 'physician' }).success).toBe(true);
});
