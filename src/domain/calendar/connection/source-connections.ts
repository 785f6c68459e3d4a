import { DAY_MS } from '../../dates/durations';
import type {
  AddSourceError,
  CalendarConnection,
  CalendarSourceConnection,
} from '../../records/calendar-connection';
import type { CalendarProviderId } from '../../records/calendar-event';
import { err, ok, type Result } from '../../values/result';
import { CALENDAR_POLICY, type SourceDedupePolicy } from '../policy';
import { CALENDAR_KINDS } from '../providers/calendar-kinds';
import { canSync, connectionStateOf, needsReconnect } from './connection-state';

type PrecedenceTiers = SourceDedupePolicy['precedence'];

/** All connected sources, the one in the connection's own fields first. */
export function sourceConnectionsOf(connection: CalendarConnection): CalendarSourceConnection[] {
  const further = (connection.connections ?? []).filter(
    (source) => source.provider !== connection.provider,
  );
  const primary = primarySourceOf(connection);
  return primary === undefined ? further : [primary, ...further];
}

/** A connected source, whether it is the first one or came later. */
export function connectedSource(
  connection: CalendarConnection,
  id: CalendarProviderId,
): CalendarSourceConnection | undefined {
  return sourceConnectionsOf(connection).find(({ provider }) => provider === id);
}

export function hasSource(connection: CalendarConnection, id: CalendarProviderId): boolean {
  return connectedSource(connection, id) !== undefined;
}

/** Whether a calendar of the user's own is connected: the sample is none. */
export function hasOwnSource(connection: CalendarConnection): boolean {
  return sourceConnectionsOf(connection).some(({ provider }) => !CALENDAR_KINDS[provider].isSample);
}

/** Whether a sync has several sources to bring together. */
export function multiSourceActive({ connections = [] }: CalendarConnection): boolean {
  return connections.length > 0;
}

export function withSourceConnection(
  connection: CalendarConnection,
  added: CalendarSourceConnection,
): Result<Pick<CalendarConnection, 'connections'>, AddSourceError> {
  if (hasSource(connection, added.provider)) return err('already_connected');
  return ok({ connections: [...(connection.connections ?? []), added] });
}

/** What to change in the stored connection so that one source takes `update`'s values. */
export function updateSourceConnection(
  connection: CalendarConnection,
  provider: CalendarProviderId,
  update: (source: CalendarSourceConnection) => Partial<CalendarSourceConnection>,
): Partial<CalendarConnection> {
  const primary = primarySourceOf(connection);
  if (primary?.provider === provider) return update(primary);
  const further = connection.connections ?? [];
  if (!further.some((source) => source.provider === provider)) return {};
  return {
    connections: further.map((source) =>
      source.provider === provider ? { ...source, ...update(source) } : source,
    ),
  };
}

/** The whole connection without one source; another source takes a removed primary's place. */
export function withoutSource(
  connection: CalendarConnection,
  provider: CalendarProviderId,
  tiers: PrecedenceTiers = CALENDAR_POLICY.sync.dedupe.precedence,
): CalendarConnection {
  const { connections } = withoutSourceConnection(connection, provider);
  if (provider !== connection.provider) return { ...connection, connections };
  return withPromotedPrimary(primarySlot(undefined, connections), tiers);
}

export function withoutSourceConnection(
  connection: CalendarConnection,
  provider: CalendarProviderId,
): { connections: CalendarSourceConnection[] } {
  const further = connection.connections ?? [];
  return { connections: further.filter((source) => source.provider !== provider) };
}

/** The source of the earliest tier, the first one among equals. */
export function nextPrimaryOf(
  sources: readonly CalendarSourceConnection[],
  tiers: PrecedenceTiers = CALENDAR_POLICY.sync.dedupe.precedence,
): CalendarSourceConnection | undefined {
  const rankOf = (source: CalendarSourceConnection) => {
    const tier = tiers.findIndex((providers) => providers.includes(source.provider));
    return tier === -1 ? tiers.length : tier;
  };
  let best = sources[0];
  for (const source of sources) {
    if (best !== undefined && rankOf(source) < rankOf(best)) best = source;
  }
  return best;
}

/** Moves a further source into an empty primary slot. */
export function withPromotedPrimary(
  connection: CalendarConnection,
  tiers: PrecedenceTiers = CALENDAR_POLICY.sync.dedupe.precedence,
): CalendarConnection {
  if (connection.provider !== null) return connection;
  const further = connection.connections ?? [];
  const promoted = nextPrimaryOf(further, tiers);
  if (promoted === undefined) return connection;
  return primarySlot(
    promoted,
    further.filter((source) => source !== promoted),
  );
}

export function sourceNeedingReconnect(
  sources: readonly CalendarSourceConnection[],
): CalendarSourceConnection | undefined {
  return sources.find((source) => needsReconnect(connectionStateOf(source)));
}

/** A source that fails for this long will hardly recover by itself. */
const LONG_SILENCE_MS = 2 * DAY_MS;

/** The first source that is still asked with each sync, but has not answered for days. */
export function silentSource(
  sources: readonly CalendarSourceConnection[],
  nowMs: number,
): CalendarSourceConnection | undefined {
  return sources.find((source) => {
    const { lastError, lastSyncAt } = source;
    const isRecent = nowMs - Date.parse(lastSyncAt ?? '') < LONG_SILENCE_MS;
    return lastError !== null && !isRecent && canSync(connectionStateOf(source));
  });
}

export function selectedCalendarIdsOf(sources: readonly CalendarSourceConnection[]): string[] {
  const selected = sources.flatMap((source) =>
    source.calendars.filter((calendar) => calendar.selected).map((calendar) => calendar.id),
  );
  return [...new Set(selected)];
}

function primarySourceOf(connection: CalendarConnection): CalendarSourceConnection | undefined {
  const { provider, accountLabel, calendars, lastSyncAt, lastError } = connection;
  const { state, backoff, pushChannels } = connection;
  if (provider === null) return undefined;
  return {
    provider,
    calendars,
    lastSyncAt,
    lastError,
    ...(accountLabel !== undefined && { accountLabel }),
    ...(state !== undefined && { state }),
    ...(backoff !== undefined && { backoff }),
    ...(pushChannels !== undefined && { pushChannels }),
  };
}

/**
 * A connection with every field named, also those without a value: it is merged into the stored
 * one, where a field left out would keep what the old primary source had.
 */
function primarySlot(
  source: CalendarSourceConnection | undefined,
  connections: CalendarSourceConnection[],
): CalendarConnection {
  return {
    provider: source?.provider ?? null,
    accountLabel: source?.accountLabel,
    calendars: source?.calendars ?? [],
    lastSyncAt: source?.lastSyncAt ?? null,
    lastError: source?.lastError ?? null,
    state: source?.state,
    backoff: source?.backoff,
    pushChannels: source?.pushChannels ?? [],
    changesSyncedThrough: undefined,
    connections,
  };
}
