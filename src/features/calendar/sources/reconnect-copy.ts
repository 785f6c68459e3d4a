import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import type { CalendarProviderId } from '@/domain/records/calendar-event';

/** What to say of a source that the user has to connect again. */
type ReconnectCopy = {
  readonly state: string;
  /** `isBlocked` when the user's organisation keeps the app out. */
  body(isBlocked: boolean): string;
  /** For who hears the button instead of seeing it. */
  hint(label: string): string;
};

const COPY: Readonly<Record<'signIn' | 'permission' | 'link', ReconnectCopy>> = {
  signIn: {
    state: 'Needs you to sign in again',
    body: (isBlocked) =>
      isBlocked
        ? 'Your organization blocks Velno from reading this calendar. Ask your IT admin to allow it, then tap to sign in again.'
        : 'Access expired or was removed, so new shifts aren’t picked up. Tap to sign in again; your calendar choices stay as they are.',
    hint: (label) => `Signs in to ${label} again`,
  },
  permission: {
    state: 'Calendar access is off',
    body: () =>
      'Calendar access is off, so new shifts aren’t picked up. Tap to allow it again; your calendar choices stay as they are.',
    hint: () => 'Asks to allow calendar access again',
  },
  link: {
    state: 'Needs a new link',
    body: () =>
      'The scheduling app no longer accepts the saved link, so new shifts aren’t picked up. Velno goes on trying. If this stays, tap to paste the current link.',
    hint: () => 'Opens the feed link to replace it',
  },
};

export function reconnectCopy(provider: CalendarProviderId): ReconnectCopy {
  return COPY[CALENDAR_KINDS[provider].access];
}
