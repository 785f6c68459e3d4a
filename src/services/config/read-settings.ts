/**
 * The settings of the build, by their names in `extra` of app.config.ts, and their usual values.
 * The usual addresses are stand-ins that lead nowhere. What has no usual value is off until the
 * build sets it.
 */
const USUAL_SETTINGS = {
  serverUrl: 'https://api.velno.example',
  websiteUrl: 'https://velno.example',
  privacyUrl: '',
  contactEmail: 'contact@velno.example',
  reportsUrl: '',
  reportsKey: '',
  buildId: 'a01dea98',
  googleWebClientId: '',
  googleIosClientId: '',
  microsoftClientId: '',
  signInProvider: '',
  reviewDemoEmail: '',
  reviewDemoPassword: '',
  features: '',
  uiReview: '',
};
export type Settings = Readonly<typeof USUAL_SETTINGS>;

/**
 * Never fails: a setting that can't be read is the usual one, and so is an empty one, as which an
 * unset environment variable may come.
 */
export function readSettings(values: unknown): Settings {
  const given = Object.entries(values ?? {}).filter(
    ([name, value]) => name in USUAL_SETTINGS && typeof value === 'string' && value !== '',
  );
  return { ...USUAL_SETTINGS, ...Object.fromEntries(given) };
}
