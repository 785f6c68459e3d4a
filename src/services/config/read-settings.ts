import { z } from 'zod';

/** An unset environment variable and an empty one both mean "as usual". */
const setting = (usual = '') =>
  z
    .string()
    .optional()
    .transform((value) => value || usual);

/**
 * The settings of the build, by their names in `extra` of app.config.ts. The usual addresses are
 * stand-ins that lead nowhere. What has no usual value is off until the build sets it.
 */
const SettingsSchema = z.object({
  serverUrl: setting('https://api.velno.example'),
  websiteUrl: setting('https://velno.example'),
  privacyUrl: setting(),
  contactEmail: setting('contact@velno.example'),
  reportsUrl: setting(),
  reportsKey: setting(),
  buildId: setting('a01dea98'),
  googleWebClientId: setting(),
  googleIosClientId: setting(),
  microsoftClientId: setting(),
  signInProvider: setting(),
  reviewDemoEmail: setting(),
  reviewDemoPassword: setting(),
  uiReview: setting(),
});
export type Settings = z.infer<typeof SettingsSchema>;

/** Never fails: settings that can't be read are the usual ones. */
export function readSettings(values: unknown): Settings {
  const read = SettingsSchema.safeParse(values);
  return read.success ? read.data : SettingsSchema.parse({});
}
