import { canRenewPush, connectionStateOf } from '@/domain/calendar/connection/connection-state';
import {
  calendarsNeedingChannels,
  planChannelRenewal,
  settleChannels,
} from '@/domain/calendar/connection/push-channels';
import {
  hasSource,
  sourceConnectionsOf,
  updateSourceConnection,
} from '@/domain/calendar/connection/source-connections';
import { DAY_MS } from '@/domain/dates/durations';
import type {
  CalendarConnection,
  CalendarSourceConnection,
  PushChannel,
} from '@/domain/records/calendar-connection';
import {
  CalendarPushProviderSchema,
  type CalendarPushProvider,
} from '@/domain/server/calendar-channels';
import { messageOf } from '@/domain/values/message-of';
import { clock } from '@/platform/clock';
import { useStore } from '@/store/store';
import { config } from '../config';
import { reportHandledAs } from '../error-reports/reporter';
import { api } from '../server/api';
import { ApiError } from '../server/api-error';
import { noteCalendar } from './calendar-debug';
import type { CalendarProvider, WatchRequest } from './calendar-provider';
import { getProvider } from './calendar-providers';
import { sourceVersion } from './source-versions';

// Google and Outlook tell the app's server when a calendar changes, through one channel for each
// calendar. Channels expire after a week, and are renewed or replaced in their last day.

const RENEWAL_LEAD_MS = DAY_MS;

type PushSource = CalendarProvider & {
  readonly id: CalendarPushProvider;
} & Required<Pick<CalendarProvider, 'watchEvents' | 'stopWatch'>>;

function isPushProvider(provider: CalendarProvider | null): provider is PushSource {
  return (
    CalendarPushProviderSchema.safeParse(provider?.id).success &&
    provider?.watchEvents !== undefined &&
    provider.stopWatch !== undefined
  );
}

/** The sources for which the server takes no more channels, until the app starts again. */
const full = new Set<string>();

let running: Promise<void> | undefined;
let queued: Promise<void> | undefined;

/**
 * Sees to it that every selected calendar has a channel, and no other. One pass runs at a time; all
 * who ask meanwhile share the next. Rejects when a source fails, after the others are done.
 */
export function ensurePushChannels(): Promise<void> {
  if (running) {
    queued ??= running
      .catch(() => undefined)
      .then(() => {
        queued = undefined;
        return ensurePushChannels();
      });
    queued.catch(() => undefined);
    return queued;
  }
  running = renewChannels().finally(() => {
    running = undefined;
  });
  // Whoever asked hears of a failure; it must not count as unhandled for those who share it.
  running.catch(() => undefined);
  return running;
}

async function renewChannels(): Promise<void> {
  // The calendar services send their notices to no other address.
  if (!config.apiUrl.startsWith('https://')) return;
  const sources = sourceConnectionsOf(useStore.getState().calendar);
  const results = await Promise.allSettled(sources.map(renewSourceChannels));
  const failed = results.find((result) => result.status === 'rejected');
  if (failed) throw failed.reason;
}

async function renewSourceChannels(source: CalendarSourceConnection): Promise<void> {
  const provider = getProvider(source.provider);
  if (!isPushProvider(provider) || !canRenewPush(connectionStateOf(source))) return;
  const version = sourceVersion(provider.id);
  const selected = source.calendars.filter((one) => one.selected).map(({ id }) => id);
  const horizon = clock.now().getTime() + RENEWAL_LEAD_MS;
  const { deselected, kept, due } = planChannelRenewal(
    source.pushChannels ?? [],
    selected,
    horizon,
  );

  const renewed = await renewInPlace(provider, due);
  const current = kept.map(
    (channel) => renewed.find(({ channelId }) => channelId === channel.channelId) ?? channel,
  );
  const unwatched = full.has(provider.id)
    ? []
    : calendarsNeedingChannels(selected, current, horizon);
  const results = await Promise.allSettled(unwatched.map((id) => watchCalendar(provider, id)));
  const created = results.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []));
  if (results.some((one) => one.status === 'rejected' && isLimitReached(one.reason))) {
    full.add(provider.id);
    const pause = 'renewal paused until app restart or reconnect';
    noteCalendar('push', `${provider.id} server channel limit reached; ${pause}`);
  }

  // Each change is saved, and a service that can't be reached is asked again whenever the app returns.
  if (created.length + deselected.length + renewed.length === 0) return;

  // The channels of a source that was left meanwhile, or has another account now, are of no use.
  const { calendar, setCalendarConnection } = useStore.getState();
  if (!hasSource(calendar, provider.id) || version !== sourceVersion(provider.id)) {
    await stopChannels(provider, created);
    return;
  }
  const { replaced, stored } = settleChannels(current, created);
  setCalendarConnection(
    updateSourceConnection(calendar, provider.id, () => ({ pushChannels: stored })),
  );
  await stopChannels(provider, [...deselected, ...replaced]);
}

const isLimitReached = (error: unknown) => error instanceof ApiError && error.status === 409;

/** Gives the channels that now expire later. The others will be replaced. */
async function renewInPlace(provider: PushSource, due: readonly PushChannel[]) {
  if (!provider.renewWatch || due.length === 0) return [];
  const results = await Promise.allSettled(
    due.map(async (channel): Promise<PushChannel> => {
      const { channelId: id, resourceId } = channel;
      const renewal = await provider.renewWatch?.({ id, resourceId });
      return { ...channel, ...renewal };
    }),
  );
  const renewed = results.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : []));
  renewed.forEach(reportExpiry);
  if (renewed.length < due.length) {
    const count = `${renewed.length}/${due.length}`;
    noteCalendar('push', `${provider.id} renewed ${count} in place; replacing the rest`);
  }
  return renewed;
}

async function watchCalendar(provider: PushSource, calendarId: string): Promise<PushChannel> {
  const request = await openChannel(provider.id);
  try {
    if (!request.address.startsWith('https://')) {
      throw new Error(`Push address is not HTTPS: ${request.address}`);
    }
    const watch = await provider.watchEvents(calendarId, request);
    const channel = { calendarId, channelId: request.id, ...watch };
    reportExpiry(channel);
    return channel;
  } catch (error) {
    noteCalendar('push', `${provider.id} watch failed for ${calendarId}: ${messageOf(error)}`);
    api.deleteCalendarChannel(request.id).catch(reportPush('deleteChannel'));
    throw error;
  }
}

/** The server names the same things as the service that it stands for. */
async function openChannel(provider: CalendarPushProvider): Promise<WatchRequest> {
  const channel = await api.createCalendarChannel(provider);
  return 'clientState' in channel
    ? { id: channel.channelId, token: channel.clientState, address: channel.notificationUrl }
    : { id: channel.channelId, token: channel.channelToken, address: channel.address };
}

function reportExpiry({ channelId, expiresAt }: PushChannel): void {
  api.setCalendarChannelExpiry(channelId, expiresAt).catch(reportPush('channelExpiry'));
}

const reportPush = (operation?: string) =>
  reportHandledAs('calendarSync', { level: 'warning', detail: { event: 'push', operation } });

async function stopChannels(provider: PushSource, channels: readonly PushChannel[]) {
  await Promise.allSettled(
    channels.flatMap(({ channelId: id, resourceId }) => [
      provider.stopWatch({ id, resourceId }),
      api.deleteCalendarChannel(id),
    ]),
  );
}

/** Ends all channels of a source that the user leaves. Never rejects. */
export async function stopAllPushChannels(
  provider: CalendarProvider | null,
  channels: readonly PushChannel[] = [],
): Promise<void> {
  const hasAccount = useStore.getState().account !== null;
  await Promise.allSettled([
    ...(isPushProvider(provider) && hasAccount ? [api.deleteCalendarChannels(provider.id)] : []),
    ...channels.map(({ channelId: id, resourceId }) => provider?.stopWatch?.({ id, resourceId })),
  ]);
  if (provider) full.delete(provider.id);
}

/** For a new account: the server has forgotten the channels of the old one. */
export async function replacePushChannels(): Promise<void> {
  // A pass that is under way would store some of them again.
  await running?.catch(() => undefined);
  const { calendar, setCalendarConnection } = useStore.getState();
  const sources = sourceConnectionsOf(calendar);
  const without = (connection: CalendarConnection, { provider }: CalendarSourceConnection) => ({
    ...connection,
    ...updateSourceConnection(connection, provider, () => ({ pushChannels: undefined })),
  });
  setCalendarConnection(sources.reduce(without, calendar));
  await Promise.all(
    sources.map(({ provider, pushChannels }) =>
      stopAllPushChannels(getProvider(provider), pushChannels),
    ),
  );
  renewPushChannels();
}

/** For those who don't wait: a channel that is missing only delays the news. */
export function renewPushChannels(): void {
  ensurePushChannels().catch(reportPush());
}
