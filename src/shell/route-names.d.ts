/** The route files by name, as "./(tabs)/index.tsx". metro.config.js lists them for each build. */
declare const routeNames: readonly string[];
export default routeNames;
