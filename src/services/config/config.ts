import { CALENDAR_POLICY } from '@/domain/calendar/policy';
import type { BuildSettings } from '@/platform/build-settings.types';
import {
  googleOAuthClientId,
  isGoogleCalendarConfigured,
  microsoftOAuthClientId,
} from './client-ids';
import type { Settings } from './read-settings';

/** What a build is told about the world around it. Nothing changes it while the app runs. */
export type Config = {
  /** The app's server, without a slash at its end, as all addresses here. */
  readonly apiUrl: string;
  /** The web site that opens share links. */
  readonly shareViewerUrl: string;
  readonly homepageUrl: string;
  readonly legal: {
    readonly privacyUrl: string;
    /** Null when there are no terms of service. */
    readonly termsUrl: string | null;
    readonly contactEmail: string;
  };
  /** An empty client id means that its calendars are not offered. */
  readonly google: {
    readonly webClientId: string;
    readonly iosClientId: string;
    readonly calendarAvailable: boolean;
  };
  readonly microsoft: { readonly clientId: string };
  readonly syncWindowDays: { readonly past: number; readonly future: number };
  /** The age at which a receipt is worth a reminder. */
  readonly agingReceiptDays: number;
  /** Reports are off unless both the endpoint and the key are set. */
  readonly errorReporting: {
    readonly endpoint: string;
    readonly key: string;
    /** The app's version and the build's id; empty when the build doesn't know its version. */
    readonly versionName: string;
    readonly nativeCrashReports: boolean;
  };
};

export function createConfig(settings: Settings, build: BuildSettings): Config {
  const webClientId = googleOAuthClientId(settings.googleWebClientId);
  const iosClientId = googleOAuthClientId(settings.googleIosClientId);

  return {
    apiUrl: settings.serverUrl,
    shareViewerUrl: settings.websiteUrl,
    homepageUrl: settings.websiteUrl,
    legal: {
      privacyUrl: settings.privacyUrl || `${settings.websiteUrl}/privacy`,
      termsUrl: null,
      contactEmail: settings.contactEmail,
    },
    google: {
      webClientId,
      iosClientId,
      calendarAvailable: isGoogleCalendarConfigured({
        platform: build.platform,
        webClientId,
        iosClientId,
      }),
    },
    microsoft: { clientId: microsoftOAuthClientId(settings.microsoftClientId) },
    // Read when a calendar is, since the policy takes a while to load.
    get syncWindowDays() {
      const { pastDays, futureDays } = CALENDAR_POLICY.sync.window;
      return { past: pastDays, future: futureDays };
    },
    agingReceiptDays: 7,
    errorReporting: {
      endpoint: settings.reportsUrl,
      key: settings.reportsKey,
      versionName: build.version ? `${build.version}-${settings.buildId}` : '',
      nativeCrashReports: true,
    },
  };
}
