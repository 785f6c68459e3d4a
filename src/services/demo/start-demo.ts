import { useStore } from '@/store/store';
import { isReviewDemoSignIn } from '../session/review-demo';
import { signIn } from '../session/session';

/** Signs in; who reviews the app for a store finds it filled, unless it holds data already. */
export async function signInOrStartReviewDemo(email: string, password: string): Promise<void> {
  if (!isReviewDemoSignIn(email, password)) return signIn(email, password);
  starting ??= startReviewDemo(email, password).finally(() => (starting = undefined));
  return starting;
}

/** Enter and a tap on the button may both sign in, and the sample would be there twice. */
let starting: Promise<void> | undefined;

async function startReviewDemo(email: string, password: string): Promise<void> {
  const isEmpty = isPhoneEmpty();
  // Before signing in: the first steps would show for a moment.
  useStore.getState().setOnboarded(true);
  await signIn(email, password);
  if (!isEmpty) return;
  const { fillDemo } = await import('@/services/demo/fill-demo');
  await fillDemo();
}

/** What was deleted doesn't count: shifts stay in their list, marked as deleted. */
function isPhoneEmpty(): boolean {
  const { shifts, receipts, assignments, hospitals } = useStore.getState();
  return [shifts, receipts, assignments, hospitals].every((records) =>
    records.every(({ deletedAt }) => deletedAt !== undefined),
  );
}
