import type { PushChannel } from '../../records/calendar-connection';

/** Sorts the stored channels: those no longer wanted, those to keep, and of these the expiring. */
export function planChannelRenewal(
  channels: readonly PushChannel[],
  selectedCalendarIds: readonly string[],
  horizonMs: number,
): { deselected: PushChannel[]; kept: PushChannel[]; due: PushChannel[] } {
  const selected = new Set(selectedCalendarIds);
  const kept = channels.filter((channel) => selected.has(channel.calendarId));
  return {
    deselected: channels.filter((channel) => !selected.has(channel.calendarId)),
    kept,
    due: kept.filter((channel) => expiresBy(channel, horizonMs)),
  };
}

export function calendarsNeedingChannels(
  selectedCalendarIds: readonly string[],
  channels: readonly PushChannel[],
  horizonMs: number,
): string[] {
  const watched = new Set(
    channels
      .filter((channel) => !expiresBy(channel, horizonMs))
      .map((channel) => channel.calendarId),
  );
  return selectedCalendarIds.filter((id) => !watched.has(id));
}

/** Lets new channels take the place of the old ones of their calendars. */
export function settleChannels(
  kept: readonly PushChannel[],
  created: readonly PushChannel[],
): { replaced: PushChannel[]; stored: PushChannel[] } {
  const renewed = new Set(created.map((channel) => channel.calendarId));
  return {
    replaced: kept.filter((channel) => renewed.has(channel.calendarId)),
    stored: [...kept.filter((channel) => !renewed.has(channel.calendarId)), ...created],
  };
}

/** An unreadable expiry counts as far away: replacing such a channel would never end. */
function expiresBy(channel: PushChannel, horizonMs: number): boolean {
  return Date.parse(channel.expiresAt) <= horizonMs;
}
