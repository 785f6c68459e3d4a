/*
 * Lists the connected calendar sources as rows and offers to add more. The store's list of sources
 * drives everything: each source gets a heading with its state, its calendar switches and a way to
 * remove it, and the connection state decides whether a reconnect block is put in between. Sources
 * that are read through a link take a pasted link in a form, others go through the connect hook.
 * What can still be added follows from the same stored connection.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { connectionStateOf, needsReconnect } from '@/domain/calendar/connection/connection-state';
import { CALENDAR_KINDS, providerLabel } from '@/domain/calendar/providers/calendar-kinds';
import type {
  CalendarConnectionState,
  CalendarSourceConnection,
} from '@/domain/records/calendar-connection';
import { Text } from '@/platform/text';
import { addableSourceProviders } from '@/services/calendars/calendar-settings';
import { icsFeedAvailable } from '@/services/calendars/feed-connection';
import { selector } from '@/store/selector';
import { selectCalendarSources } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Callout } from '@/ui/components/callout';
import { Fold } from '@/ui/components/fold';
import { SectionRows } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { relative } from '@/ui/format/dates';
import { useNow } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { CalendarSwitches, sourceName } from './calendar-switches';
import { FEED_ADD_HINT, FeedLinkForm, ReplaceFeedForm } from './feed-link-form';
import { reconnectCopy } from './reconnect-copy';
import { useConnectCalendar } from './use-connect-calendar';
import { removalTexts, useRemoveSource } from './use-remove-source';

/** The connected calendar sources with all that can be done about them, as rows of a section. */
export function CalendarSources() {
  const sources = useStore(selectCalendarSources);
  return (
    <SectionRows>
      {sources.map((source, index) => (
        <SourceRows key={source.provider} source={source} isPrimary={index === 0} />
      ))}
      <AddSource />
    </SectionRows>
  );
}

type SourceProps = {
  source: CalendarSourceConnection;
  /**
   * True for the first source in the store's list. It matters only when a link source has to be
   * reconnected.
   */
  isPrimary: boolean;
};

/**
 * A state without an entry gives undefined, which detailOf drops, so it adds no words.
 * 'needs_reauth' is missing on purpose of the lookup: its text depends on the provider and comes
 * from reconnectCopy.
 */
const STATES: Readonly<Partial<Record<CalendarConnectionState, string>>> = {
  syncing: 'Syncing…',
  error: 'Last sync failed',
  degraded: 'Backing off after repeated errors, retries on its own',
  paused: 'Sync paused',
  consent_blocked: 'Blocked by your organization',
  disconnected: 'Disconnected',
};

/**
 * Joins whatever applies. A source in state 'error' that never synced, with the last error
 * "Timeout" and a name that begins with its provider's label, reads "Last sync failed · Not synced
 * yet · Timeout". An unknown label becomes an empty string, with which every name begins, so it is
 * left out as well.
 */
function detailOf(source: CalendarSourceConnection): string {
  const { provider, lastSyncAt, lastError } = source;
  const state = connectionStateOf(source);
  const label = providerLabel(provider) ?? '';
  return [
    // A feed's name begins with it.
    !sourceName(source).startsWith(label) && label,
    state === 'needs_reauth' ? reconnectCopy(provider).state : STATES[state],
    lastSyncAt ? `Last synced ${relative(lastSyncAt)}` : 'Not synced yet',
    lastError,
  ]
    .filter(Boolean)
    .join(' · ');
}

function SourceRows({ source, isPrimary }: SourceProps) {
  // The value is not used. The call is there for the render it brings, as the detail words the
  // last sync relative to the current time.
  useNow();
  const { provider } = source;
  const { access } = CALENDAR_KINDS[provider];
  const name = sourceName(source);
  // Keeps the two ways to enter a link apart: a source that is off gets the reconnect block, and
  // only a link source that is not off gets the row for replacing its feed.
  const isOff = needsReconnect(connectionStateOf(source));
  // While a removal runs, the row below changes its label and loses its handler, so a second press
  // cannot start another one.
  const { isRemoving, askToRemove } = useRemoveSource(provider, removalTexts(source));
  return (
    <SectionRows>
      <SectionRow label={name} detail={detailOf(source)} tone="heading" />
      {isOff ? <SourceReconnect source={source} isPrimary={isPrimary} /> : null}
      <CalendarSwitches source={source} />
      {access === 'link' && !isOff ? <FeedReplace /> : null}
      <SectionRow
        label={isRemoving ? `Removing ${name}…` : `Remove ${name}`}
        tone="destructive"
        onPress={isRemoving ? undefined : askToRemove}
      />
    </SectionRows>
  );
}

/** Connects a source again that lost its access. */
function SourceReconnect({ source, isPrimary }: SourceProps) {
  const { connecting, reconnectSource } = useConnectCalendar();
  const { provider } = source;
  const name = sourceName(source);
  // A link source that is not the first takes its new link right here. All others, a link source
  // in first place included, go on to the callout and reconnectSource.
  if (CALENDAR_KINDS[provider].access === 'link' && !isPrimary) {
    return (
      <View style={styles.block}>
        <FeedLinkForm
          title={`${name} needs a new link`}
          hint="The scheduling app no longer accepts the saved link, often after a password change. Velno goes on trying. If this stays, paste the current calendar link. Your choices stay as they are."
          submitLabel="Update link"
        />
      </View>
    );
  }
  const copy = reconnectCopy(provider);
  // Passed to the copy so that the body can differ when an organization's consent is what stands
  // in the way.
  const isBlocked = connectionStateOf(source) === 'consent_blocked';
  return (
    <View style={styles.block}>
      <Callout
        tone="warn"
        icon="refresh-circle"
        title={`Reconnect ${name}`}
        body={connecting ? 'Reconnecting…' : copy.body(isBlocked)}
        accessibilityHint={copy.hint(name)}
        onPress={connecting ? undefined : () => void reconnectSource(provider)}
      />
    </View>
  );
}

function FeedReplace() {
  // The form is rendered only while this is true. Closing it brings back the single row.
  const [isOpen, setIsOpen] = useState(false);
  if (!isOpen) {
    return <SectionRow label="Replace feed link" tone="action" onPress={() => setIsOpen(true)} />;
  }
  return (
    <View style={styles.block}>
      <ReplaceFeedForm onClose={() => setIsOpen(false)} />
    </View>
  );
}

/**
 * Made once at module level, so each render hands the store the same selector. The key names
 * `calendar` because that is the one part of the state it reads.
 */
const selectAddable = selector(['calendar'], ({ calendar }) => addableSourceProviders(calendar));

function AddSource() {
  // `connecting` holds the id of the provider being connected, or null. Any id disables all the
  // add buttons, but only the matching one shows that it is loading.
  const { connecting, addSource } = useConnectCalendar();
  const addable = useStore(selectAddable);
  const hasFeed = useStore(selectCalendarSources).some(
    ({ provider }) => CALENDAR_KINDS[provider].access === 'link',
  );
  // One feed at a time: once a source with link access exists, the fold disappears, and its link
  // is changed from that source's own rows.
  const isFeedOffered = icsFeedAvailable() && !hasFeed;
  return (
    <SectionRows>
      {addable.length > 0 ? (
        <View style={styles.block}>
          <View style={styles.texts}>
            <Text style={type.body}>Add another source</Text>
            <Text style={type.small}>
              Read-only. An event that shows up in two sources becomes one shift.
            </Text>
          </View>
          {addable.map(({ id, label }) => (
            <Button
              key={id}
              label={`Add ${label}`}
              icon="add-circle-outline"
              variant="secondary"
              size="md"
              loading={connecting === id}
              disabled={connecting !== null}
              onPress={() => void addSource(id)}
            />
          ))}
        </View>
      ) : null}
      {isFeedOffered ? (
        <Fold label="Add a schedule feed">
          <FeedLinkForm hint={FEED_ADD_HINT} submitLabel="Add feed" />
        </Fold>
      ) : null}
    </SectionRows>
  );
}

const styles = themedStyles(() => ({
  block: { gap: space.md, padding: space.lg },
  texts: { gap: 2 },
}));
