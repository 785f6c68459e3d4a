const GOOGLE_CLIENT_ID = /^[0-9]+-[a-z0-9]+\.apps\.googleusercontent\.com$/;
const MICROSOFT_CLIENT_ID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;

/** The id, or an empty text when it has not the form of one. Its calendars are then not offered. */
export function googleOAuthClientId(value: string | undefined): string {
  const id = value?.trim() ?? '';
  return GOOGLE_CLIENT_ID.test(id) ? id : '';
}

/** As `googleOAuthClientId`. */
export function microsoftOAuthClientId(value: string | undefined): string {
  const id = value?.trim() ?? '';
  return MICROSOFT_CLIENT_ID.test(id) ? id : '';
}

export function isGoogleCalendarConfigured(build: {
  readonly platform: string;
  readonly webClientId: string;
  readonly iosClientId: string;
}): boolean {
  return (build.platform === 'ios' ? build.iosClientId : build.webClientId) !== '';
}
