/*
 * Runs the sign-in schema on pairs of email and password and compares the messages in order.
 * Spaces around an email pass, a space inside it does not, and a single space counts as a
 * password.
 */
import { expect, it } from 'vitest';
import { formIssues } from '@/ui/forms/form-issues';
import { signInFormSchema } from './sign-in-form';

it.each([
  [' ana@harborhealth.example ', ' ', []],
  ['ana@harborhealth', 'secret', ['Enter a valid email']],
  ['ana lee@harborhealth.example', 'secret', ['Enter a valid email']],
  ['', '', ['Enter a valid email', 'Enter your password']],
])('checks "%s"', (email, password, messages) => {
  const issues = formIssues(signInFormSchema, { email, password });
  expect(issues.map(({ message }) => message)).toEqual(messages);
});
