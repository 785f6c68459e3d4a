import type { ErrorBoundaryProps } from 'expo-router';
import { use, type ComponentType } from 'react';
import { clock } from '@/platform/clock';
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

let fetched: Promise<RouteFiles> | undefined;

function fetchLaterRoutes(): Promise<RouteFiles> {
  if (fetched) return fetched;
  const fetching = import('./later-routes').then(({ laterRoutes }) => laterRoutes);
  fetched = fetching;
  fetching.then(
    // So marked, React reads it at once and draws no empty screen first.
    (value) => Object.assign(fetching, { status: 'fulfilled', value }),
    // React asks again for what has failed, and then shows it with `TryAgain`.
    () => undefined,
  );
  return fetching;
}

function forgetFailure(): void {
  fetched = undefined;
}

function TryAgain({ retry, ...props }: ErrorBoundaryProps) {
  const fetchAndRetry = () => {
    forgetFailure();
    return retry();
  };
  return <ErrorBoundary {...props} retry={fetchAndRetry} />;
}

const laterFiles = new Map<string, RouteFile>();

function laterRoute(name: string): RouteFile {
  let file = laterFiles.get(name);
  if (!file) {
    const LaterScreen = (props: object) => {
      const { default: Screen } = use(fetchLaterRoutes())(name);
      return <Screen {...props} />;
    };
    file = { default: LaterScreen, ErrorBoundary: TryAgain };
    laterFiles.set(name, file);
  }
  return file;
}

const SOON_MS = 500;
clock.after(SOON_MS, () => {
  fetchLaterRoutes().catch(forgetFailure);
});

export const ctx: RouteFiles = Object.assign(
  (name: string) => (firstRoutes.keys().includes(name) ? firstRoutes(name) : laterRoute(name)),
  { keys: () => routeNames },
);
