import { pathTo } from '@/domain/paths';
import { useSession } from '@/services/session/session';
import { useStore } from '@/store/store';

/** The screens stand in three groups, of which one is open at a time. */
type ScreenGroup = 'sign-in' | 'onboarding' | 'main';

const FIRST_SCREENS: Readonly<Record<ScreenGroup, string>> = {
  'sign-in': pathTo('sign-in'),
  onboarding: pathTo('onboarding'),
  main: pathTo(),
};

export function useOpenGroup(): ScreenGroup {
  const signedIn = useSession() !== null;
  const onboarded = useStore((state) => state.onboarded);
  if (!signedIn) return 'sign-in';
  return onboarded ? 'main' : 'onboarding';
}

/** Where the app starts. The router goes nowhere when asked for a screen of a closed group. */
export function useStartPath(): string {
  return FIRST_SCREENS[useOpenGroup()];
}
