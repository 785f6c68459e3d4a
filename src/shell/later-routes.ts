import type { RouteFiles } from './route-files';

export { laterModules } from './later-modules';

/** The route files that the app can open without. Only these, and what they need, are in here. */
export const laterRoutes = (
  require as unknown as { context(folder: string, deep: boolean, pattern: RegExp): RouteFiles }
).context('../routes', true, /^\.\/(?!(\(tabs\)\/)?(_layout|index)\.tsx$|sign-in\.tsx$).+\.tsx$/);
