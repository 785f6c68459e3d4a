/*
 * Shows the connected schedule feed or a form to connect one, chosen by the feed's record in the
 * store. Without a record the add form appears; a record that needs reconnecting brings up a form
 * for a new link; otherwise the saved feed shows, with buttons to replace or remove it. The host
 * in the texts is not part of that record: it is read asynchronously from the stored link and may
 * be missing, so each text that names it also has a wording without it.
 */
import { Redirect } from 'expo-router';
import { useEffect, useState, type ComponentProps } from 'react';
import { View } from 'react-native';
import { connectionStateOf, needsReconnect } from '@/domain/calendar/connection/connection-state';
import { connectedSource } from '@/domain/calendar/connection/source-connections';
import { icsFeedHost, normalizeIcsFeedUrl } from '@/domain/calendar/feeds/feed-link';
import { pathTo } from '@/domain/paths';
import type { CalendarSourceConnection } from '@/domain/records/calendar-connection';
import { Text } from '@/platform/text';
import { icsFeedAvailable } from '@/services/calendars/feed-connection';
import { readIcsFeedUrl } from '@/services/calendars/stored-feed-link';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Screen } from '@/ui/components/screen';
import { relative } from '@/ui/format/dates';
import { useNow } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { FEED_ADD_HINT, FeedLinkForm, ReplaceFeedForm } from './feed-link-form';
import { useRemoveSource } from './use-remove-source';

/** The feed's own record: it may be connected first, or beside other calendars. */
const selectFeed = selector(['calendar'], ({ calendar }) => connectedSource(calendar, 'ics'));

/** Whose schedule the stored link leads to. Undefined until it is read, null without a link. */
export function useIcsFeedHost(): string | null | undefined {
  // Without a feed the empty object leaves all three values undefined, so the hook can still run
  // its effect.
  const { provider, accountLabel, state } = useStore(selectFeed) ?? {};
  const [host, setHost] = useState<string | null>();
  // The link is read by an asynchronous call and not from the store, so nothing announces a new
  // one here. These three fields of the record serve as the signal to read it again.
  useEffect(() => {
    // Each run of the effect has its own flag. A slow read from an earlier run finds it false and
    // can't overwrite the host of a later one, or set state after the component is gone.
    let isCurrent = true;
    readIcsFeedHost().then((read) => {
      if (isCurrent) setHost(read);
    });
    return () => {
      isCurrent = false;
    };
  }, [provider, accountLabel, state]);
  return host;
}

async function readIcsFeedHost(): Promise<string | null> {
  // A read that fails and a link that isn't there both go on as an empty string, so the effect
  // above needs no error handling for the read.
  const link = normalizeIcsFeedUrl((await readIcsFeedUrl().catch(() => null)) ?? '');
  // A refused link gives false and a link without a host may give an empty value; both become null
  // here, so the caller has one value for "no host".
  return (link.ok && icsFeedHost(link.value)) || null;
}

type ConnectProps = Pick<ComponentProps<typeof FeedLinkForm>, 'submitVariant'>;

/** The schedule feed, or the way to connect it. */
export function IcsFeedConnect({ submitVariant }: ConnectProps) {
  const feed = useStore(selectFeed);
  // The hooks stand above the first return because React needs them in the same order at every
  // render, whichever branch is shown.
  const host = useIcsFeedHost();
  const [isReplacing, setIsReplacing] = useState(false);
  if (!feed) {
    return (
      <FeedLinkForm
        title="Schedule feed"
        hint={FEED_ADD_HINT}
        submitLabel="Add feed"
        submitVariant={submitVariant}
      />
    );
  }
  // Checked before isReplacing, so if the link is refused while the replace form is open, this
  // form takes its place. It has no cancel button, as there is no working feed to go back to.
  if (needsReconnect(connectionStateOf(feed))) {
    return (
      <FeedLinkForm
        title={`${host ? `Feed from ${host}` : 'Schedule feed'} needs a new link`}
        hint="The scheduling app no longer accepts the saved link, often after a password change. Velno goes on trying. If this stays, copy the current calendar link from the app and paste it here. Your calendar choices stay as they are."
        submitLabel="Update link"
      />
    );
  }
  if (isReplacing) return <ReplaceFeedForm onClose={() => setIsReplacing(false)} />;
  return <SavedFeed feed={feed} host={host} onReplace={() => setIsReplacing(true)} />;
}

/**
 * A host of undefined (not read yet) and one of null (no link) are treated alike: both give the
 * general wording.
 */
type SavedFeedProps = {
  feed: CalendarSourceConnection;
  host?: string | null;
  onReplace: () => void;
};

function SavedFeed({ feed: { lastSyncAt, lastError }, host, onReplace }: SavedFeedProps) {
  useNow();
  const { isRemoving, askToRemove } = useRemoveSource('ics', {
    title: host ? `Remove the feed from ${host}?` : 'Remove the schedule feed?',
    message: 'The link is deleted from this phone. Shifts you already added stay in Velno.',
    failure: 'Could not remove the feed',
  });
  // Feeds the small line below, where filter drops a missing error so that no separator is left
  // hanging. Without a sync or an error it reads "Schedule feed · Not synced yet".
  const synced = lastSyncAt ? `Last synced ${relative(lastSyncAt)}` : 'Not synced yet';
  return (
    <View style={styles.feed}>
      <View style={styles.texts}>
        <Text style={type.body}>{host ? `Feed from ${host}` : 'Schedule feed'}</Text>
        <Text style={type.small}>
          {['Schedule feed', synced, lastError].filter(Boolean).join(' · ')}
        </Text>
      </View>
      <ButtonRow primary="first">
        <Button
          label="Replace"
          icon="swap-horizontal"
          variant="secondary"
          size="md"
          width="fill"
          disabled={isRemoving}
          onPress={onReplace}
        />
        <Button
          label="Remove"
          variant="dangerGhost"
          size="md"
          width="fill"
          loading={isRemoving}
          onPress={askToRemove}
        />
      </ButtonRow>
    </View>
  );
}

/** The screen on which the link of a feed is added and renewed. */
export function CalendarFeed() {
  // The route can be opened without a check beforehand: reconnecting a source of the link kind
  // pushes it directly. So the screen checks for itself and redirects.
  if (!icsFeedAvailable()) return <Redirect href={pathTo()} />;
  return (
    <Screen>
      <IcsFeedConnect />
    </Screen>
  );
}

const styles = themedStyles(() => ({
  feed: { gap: space.md },
  texts: { gap: 2 },
}));
