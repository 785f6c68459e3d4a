import type { ErrorBoundaryProps } from 'expo-router';
import { Suspense, use, useEffect, type ComponentType } from 'react';
import { ActivityIndicator } from 'react-native';
import { clock } from '@/platform/clock';
import { Screen } from '@/ui/components/screen';
import { colors } from '@/ui/theme/colors';
import { ErrorBoundary } from './error-boundary';
import routeNames from './route-names';

// The route files as the router asks for them in a browser, which has to fetch code before it can
// run it. The layouts and the screens that the app opens with come first. All others are one more
// file, fetched once the first screen shows: the app opens as fast, however many screens it has.

type RouteFile = { readonly default: ComponentType; readonly ErrorBoundary: typeof ErrorBoundary };
export type RouteFiles = { (name: string): RouteFile; keys(): readonly string[] };

const firstRoutes = (
  require as unknown as { context(folder: string, deep: boolean, pattern: RegExp): RouteFiles }
).context('../routes', true, /^\.\/((\(tabs\)\/)?(_layout|index)|sign-in)\.tsx$/);

type LaterCode = typeof import('./later-routes');

let later: LaterCode | undefined;
let fetching: Promise<LaterCode> | undefined;

function fetchLaterCode(): Promise<LaterCode> {
  fetching ??= import('./later-routes').then((code) => (later = code));
  return fetching;
}

/** Only now: React asks twice for what has failed, and gives up when it is the same promise. */
function forgetFailure(): void {
  fetching = undefined;
}

const RETRY_MS = 5_000;

/** For what the user can't ask for again: waits for a connection, as long as it takes. */
async function waitForLaterCode(): Promise<LaterCode> {
  try {
    return await fetchLaterCode();
  } catch {
    forgetFailure();
    await new Promise<void>((resolve) => void clock.after(RETRY_MS, resolve));
    return waitForLaterCode();
  }
}

/** What `import()` gives in the app's own code: see scripts/late-imports.cjs. */
export async function laterModule(name: string): Promise<unknown> {
  const { laterModules } = await waitForLaterCode();
  return laterModules[name]?.();
}

function LaterError(props: ErrorBoundaryProps) {
  // The next screen that opens asks for the code again, and so does the next try of this one.
  useEffect(forgetFailure, [props.error]);
  return <ErrorBoundary {...props} />;
}

const laterFiles = new Map<string, RouteFile>();

function laterRoute(name: string): RouteFile {
  let file = laterFiles.get(name);
  if (!file) {
    const Fetched = (props: object) => {
      const { default: Screen } = (later ?? use(fetchLaterCode())).laterRoutes(name);
      return <Screen {...props} />;
    };
    const LaterScreen = (props: object) => (
      <Suspense fallback={<Fetching />}>
        <Fetched {...props} />
      </Suspense>
    );
    file = { default: LaterScreen, ErrorBoundary: LaterError };
    laterFiles.set(name, file);
  }
  return file;
}

function Fetching() {
  return (
    <Screen centered>
      <ActivityIndicator aria-label="Loading" color={colors.primary} size="large" />
    </Screen>
  );
}

const SOON_MS = 500;
clock.after(SOON_MS, () => {
  fetchLaterCode().catch(forgetFailure);
});

export const ctx: RouteFiles = Object.assign(
  (name: string) => (firstRoutes.keys().includes(name) ? firstRoutes(name) : laterRoute(name)),
  { keys: () => routeNames },
);
