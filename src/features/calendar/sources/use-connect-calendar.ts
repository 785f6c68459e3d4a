import { useNavigation, useRouter } from 'expo-router';
import { useState } from 'react';
import { hasSource } from '@/domain/calendar/connection/source-connections';
import { describeSourceError } from '@/domain/calendar/connection/source-errors';
import { CALENDAR_KINDS, providerLabel } from '@/domain/calendar/providers/calendar-kinds';
import {
  CalendarPermissionDenied,
  CalendarScanError,
  SourceFailure,
} from '@/domain/calendar/providers/source-failures';
import { pathTo } from '@/domain/paths';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { messageOf } from '@/domain/values/message-of';
import { systemSettings } from '@/platform/system-settings';
import { enterReview } from '@/services/calendars/review-presence';
import { config } from '@/services/config';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { useStore } from '@/store/store';
import { showDialog } from '@/ui/feedback/dialog';

// Only a button asks for these, and the first screen shows before their code is there.
const connections = () => import('@/services/calendars/connect-calendar');
const feeds = () => import('@/services/calendars/feed-connection');
const removals = () => import('@/features/calendar/sources/use-remove-source');
const calendars = () => import('@/services/calendars/calendar-providers');

export const ICS_FEED_ROUTE = pathTo('calendar-feed');

/** Who starts in January would miss the shifts of last year without a word. */
export function firstEventsNote(): string {
  const { past } = config.syncWindowDays;
  return `We read events of the last ${past} days and those ahead. Enter earlier shifts by hand.`;
}

/** What a screen does itself once a calendar is connected, or isn't. */
export type ConnectOutcomes = {
  /** Hears how many shifts wait for review; without it, the review opens when there are any. */
  readonly onScanned?: (newCandidates: number) => void;
  /** The calendar is connected, and only its first sync failed. */
  readonly onScanFailed?: () => void;
  readonly onFailed?: () => void;
};

/**
 * Connects calendars from a screen. `connecting` names the source that this screen is connecting;
 * its buttons wait meanwhile. The actions tell whether they worked, and say themselves why not.
 */
export function useConnectCalendar(outcomes: ConnectOutcomes = {}) {
  const router = useRouter();
  const navigation = useNavigation();
  const [connecting, setConnecting] = useState<CalendarProviderId | null>(null);

  /** Signing in takes its time: who has gone elsewhere meanwhile is not called away. */
  function openReviewWhenFound(newCandidates: number): void {
    if (newCandidates > 0 && navigation.isFocused()) router.push(pathTo('review'));
  }

  async function run(
    id: CalendarProviderId,
    flow: () => Promise<number>,
    failureTitle: string,
  ): Promise<boolean> {
    const { onScanned = openReviewWhenFound, onScanFailed, onFailed } = outcomes;
    const isConnected = () => hasSource(useStore.getState().calendar, id);
    const isNew = !isConnected();
    setConnecting(id);
    // What the first sync finds is on the screen next: an alert would only come before it.
    const leaveReview = enterReview(() => navigation.isFocused());
    try {
      onScanned(await flow());
      return true;
    } catch (error) {
      if (error instanceof CalendarPermissionDenied) showPermissionDialog(error.message);
      else if (error instanceof CalendarScanError && onScanFailed) onScanFailed();
      else if (onFailed) onFailed();
      else showDialog(failureTitle, failureText(error, id));
      return false;
    } finally {
      leaveReview();
      setConnecting(null);
      if (isNew && isConnected()) void removals().then(({ askAboutSample }) => askAboutSample());
    }
  }

  const connect = (id: CalendarProviderId) =>
    run(id, async () => (await connections()).connectCalendar(id), 'Could not connect');

  const connectFeed = (link: string) =>
    run('ics', async () => (await feeds()).connectIcsFeed(link), 'Could not add the feed');

  const addSource = (id: CalendarProviderId) =>
    run(id, async () => (await connections()).addCalendarSource(id), 'Could not add the calendar');

  /** Connects the source that was connected first. */
  async function reconnect(): Promise<boolean> {
    const { provider } = useStore.getState().calendar;
    return provider !== null && reconnectSource(provider);
  }

  async function reconnectSource(id: CalendarProviderId): Promise<boolean> {
    if (CALENDAR_KINDS[id].access === 'link') {
      router.push(ICS_FEED_ROUTE);
      return false;
    }
    const isFirst = id === useStore.getState().calendar.provider;
    const flow = async () => {
      const { reconnectCalendar, reconnectCalendarSource } = await connections();
      return isFirst ? reconnectCalendar() : reconnectCalendarSource(id);
    };
    return run(id, flow, 'Could not reconnect');
  }

  /** Asks which calendar to connect, unless there is but one. */
  async function connectAny(): Promise<void> {
    const { availableProviders } = await calendars();
    const { icsFeedAvailable } = await feeds();
    const providers = availableProviders().filter(({ id }) => CALENDAR_KINDS[id].access !== 'link');
    const real = providers.filter(({ id }) => !CALENDAR_KINDS[id].isSample);
    const offered = real.length > 0 ? real : providers;
    const openFeed = () => router.push(ICS_FEED_ROUTE);
    const buttons = [
      ...offered.map(({ id, label }) => ({ text: label, onPress: () => void connect(id) })),
      ...(icsFeedAvailable() ? [{ text: 'Add schedule feed', onPress: openFeed }] : []),
    ];
    const [only, ...others] = buttons;
    if (only && others.length === 0) {
      only.onPress();
      return;
    }
    const promise = `Read-only. Nothing becomes a shift until you accept it. ${firstEventsNote()}`;
    showDialog('Connect a calendar', promise, [...buttons, { text: 'Cancel', style: 'cancel' }]);
  }

  return { connecting, connect, connectFeed, reconnect, connectAny, addSource, reconnectSource };
}

/**
 * What to do about a source that could not be connected: unlike one in use, it is not tried again
 * later, and it has not been connected before.
 */
function failureText(error: unknown, id: CalendarProviderId): string {
  if (!(error instanceof SourceFailure)) return messageOf(error);
  const label = providerLabel(id) ?? error.label;
  switch (error.error.kind) {
    case 'network':
      return `Could not reach ${label}. Check your internet connection and try again.`;
    case 'auth_expired':
    case 'auth_revoked':
    case 'forbidden':
      return CALENDAR_KINDS[id].access === 'link'
        ? 'The scheduling app doesn’t accept this link. Copy the current one from there.'
        : `${label} didn’t let Velno read your calendars. Try again, and allow it when you’re asked.`;
    default:
      return describeSourceError(error.error, label);
  }
}

function showPermissionDialog(message: string): void {
  const openSettings = () => {
    systemSettings.openApp().catch(reportHandledAs('calendarSync', { level: 'warning' }));
  };
  showDialog('Calendar access is off', message, [
    { text: 'Not now', style: 'cancel' },
    { text: 'Open Settings', onPress: openSettings },
  ]);
}
