/*
 * Tells whether the build has a demo sign-in and recognises it: the address matches whatever its
 * case or outer spaces, the password only exactly.
 */
import { settings } from '../config';

const { reviewDemoEmail: email, reviewDemoPassword: password } = settings;

/** Off, and null, unless the build sets both. */
export const reviewDemo = email && password ? { email, password } : null;
export const reviewDemoEnabled = reviewDemo !== null;

const plain = (address: string) => address.trim().toLowerCase();

export function isReviewDemoSignIn(givenEmail: string, givenPassword: string): boolean {
  if (!reviewDemo) return false;
  return plain(givenEmail) === plain(reviewDemo.email) && givenPassword === reviewDemo.password;
}
