import type { Session } from '@/domain/records/session';
import { SignInSchema } from '@/domain/sign-in';
import { nowIso } from '@/platform/clock';
import { useStore } from '@/store/store';
import { demoAuthProvider } from './auth-providers';
import { buildProvider } from './build-provider';
import { isReviewDemoSignIn } from './review-demo';
import { AUTH_UNAVAILABLE_MESSAGE } from './session-texts';

/** The session of someone who uses Velno without an account. */
export function createLocalSession(signedInAt: string): Session {
  return { userId: 'local-user', email: '', provider: 'local', signedInAt };
}

/**
 * A sign-in doesn't wait for the server to say whether it knows this phone, and works without one.
 * The check may come days later.
 */
function begin(session: Session): void {
  useStore.getState().setSession({ ...session, isAccountUnchecked: true });
}

export const isAccountCheckDue = () => useStore.getState().session?.isAccountUnchecked === true;

export function endAccountCheck(): void {
  const { session, setSession } = useStore.getState();
  if (session) setSession({ ...session, isAccountUnchecked: undefined });
}

/** Null when signed out. */
export function useSession(): Session | null {
  return useStore((state) => state.session);
}

/** Rejects with a message for the person who signs in; the session is then as it was. */
export async function signIn(email: string, password: string): Promise<void> {
  const { error } = SignInSchema.safeParse({ email, password });
  if (error) throw new Error(error.issues[0]?.message);

  const provider = isReviewDemoSignIn(email, password) ? demoAuthProvider : buildProvider;
  if (!provider) throw new Error(AUTH_UNAVAILABLE_MESSAGE);
  begin(await provider.signIn(email, password));
}

export function continueWithoutAccount(): void {
  begin(createLocalSession(nowIso()));
}
