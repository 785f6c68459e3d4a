/** What the build was told, as app.config.ts put it into the app. */
export type BuildSettings = {
  /** Whether this is what users install, and not a build to develop with. */
  readonly release: boolean;
  /** The operating system that the build is for. */
  readonly platform: string;
  /** The version that app.config.ts gives the app. */
  readonly version: string | null;
  /** The settings by name. Whoever reads them checks them: a build may lack any of them. */
  readonly values: unknown;
};
