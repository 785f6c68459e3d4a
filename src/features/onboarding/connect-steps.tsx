/*
 * Renders the two onboarding steps that bring in a calendar: one offers the providers available
 * here as buttons, the other takes a calendar link. Neither step decides what comes next. The
 * caller's `outcomes` hear how a scan went, and the other callbacks handle leaving. In the first
 * step, a failed connection is dealt with on the spot, as a warning above the buttons, so that the
 * user can try another way.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { hasOwnSource } from '@/domain/calendar/connection/source-connections';
import type { CalendarProviderId } from '@/domain/records/calendar-event';
import { availableProviders } from '@/services/calendars/calendar-providers';
import { demoCalendarProvider } from '@/services/calendars/demo-calendar';
import { deviceCalendarProvider } from '@/services/calendars/device-calendar';
import { googleCalendarProvider } from '@/services/calendars/google-calendar';
import { icsCalendarProvider } from '@/services/calendars/schedule-feed';
import { useStore } from '@/store/store';
import { Button, type ButtonVariant } from '@/ui/components/button';
import { Callout } from '@/ui/components/callout';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import type { IconName } from '@/ui/theme/icon-name';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';
import { FEED_ADD_HINT, FeedLinkForm } from '../calendar/sources/feed-link-form';
import {
  firstEventsNote,
  useConnectCalendar,
  type ConnectOutcomes,
} from '../calendar/sources/use-connect-calendar';
import { StepLayout } from './step-layout';

type Way = {
  readonly id: CalendarProviderId;
  readonly label: string;
  readonly icon?: IconName;
  readonly variant: ButtonVariant;
};

/** The calendars to connect here; the first real one stands out, or the sample without any. */
function waysToConnect(): { own: Way[]; sample: Way; hasFeed: boolean } {
  // The order of the checks sets the order of the buttons and which is primary. With both the
  // phone and Google, the phone is primary and the rest secondary; with Google alone, Google is;
  // with neither, the sample is.
  const providers = availableProviders();
  const own: Way[] = [];
  if (providers.includes(deviceCalendarProvider)) {
    const label = "Use my phone's calendar";
    const { id } = deviceCalendarProvider;
    own.push({ id, label, icon: 'phone-portrait-outline', variant: 'primary' });
  }
  if (providers.includes(googleCalendarProvider)) {
    const { id, label } = googleCalendarProvider;
    const variant = own.length > 0 ? 'secondary' : 'primary';
    own.push({ id, label: `Connect ${label}`, variant });
  }
  const sample: Way = {
    id: demoCalendarProvider.id,
    label: 'Try a sample calendar',
    variant: own.length > 0 ? 'secondary' : 'primary',
  };
  // The link isn't one of `own`: it opens a form instead of connecting at a press, and it doesn't
  // take the emphasis from the sample.
  return { own, sample, hasFeed: providers.includes(icsCalendarProvider) };
}

type ConnectProps = {
  outcomes: ConnectOutcomes;
  onFeed: () => void;
  onAddByHand: () => void;
  onSkip: () => void;
};

export function ConnectStep({ outcomes, onFeed, onAddByHand, onSkip }: ConnectProps) {
  const [hasFailed, setHasFailed] = useState(false);
  const { connecting, connect } = useConnectCalendar({
    ...outcomes,
    // Set after the spread, so this handler holds whatever `outcomes` contains.
    onFailed: () => setHasFailed(true),
  });
  const { own, sample, hasFeed } = waysToConnect();
  // Hides the sample once a calendar of the user's own is connected, as can be the case on coming
  // back to this step.
  const isOwnConnected = useStore(({ calendar }) => hasOwnSource(calendar));
  const large = useLargeText();

  // Clears the last failure first, so the warning doesn't stay up during a new attempt and shows
  // again only if that one fails too.
  const start = (id: CalendarProviderId) => {
    setHasFailed(false);
    void connect(id);
  };
  // `connecting` holds the id being connected, or null. That button shows as loading while all of
  // them are disabled, so a second connection can't be started meanwhile; skipping stays possible.
  const wayButton = ({ id, ...look }: Way) => (
    <Button
      key={id}
      {...look}
      loading={connecting === id}
      disabled={connecting !== null}
      onPress={() => start(id)}
    />
  );

  // Built once and placed in one of two spots, among the step's actions or in its body, depending
  // on the text size.
  const ways = (
    <>
      {/* Right above what was pressed: anywhere else it may be out of sight. */}
      {hasFailed ? (
        <View accessibilityRole="alert" accessibilityLiveRegion="polite">
          <Callout
            tone="warn"
            title="Calendar not connected"
            body="That's fine. You can try again, add shifts yourself, or connect later in Settings."
          />
        </View>
      ) : null}
      {own.map(wayButton)}
      {hasFeed ? (
        <Button
          label="Add a calendar link"
          icon="link-outline"
          variant="secondary"
          disabled={connecting !== null}
          onPress={() => {
            // The warning could otherwise still be there on return, since this step may stay
            // mounted beneath the next one.
            setHasFailed(false);
            onFeed();
          }}
        />
      ) : null}
      {isOwnConnected ? null : wayButton(sample)}
      <Button
        label="Add shifts myself"
        variant="ghost"
        disabled={connecting !== null}
        onPress={onAddByHand}
      />
    </>
  );

  return (
    <StepLayout
      icon="calendar-outline"
      title="Start with your calendar"
      message="Connect the calendar you keep shifts in. We'll look for them and show you what we find."
      onSkip={onSkip}
      actions={large ? undefined : ways}
    >
      {/* At the bottom, so many buttons would leave large text no room above them. */}
      {large ? <View style={styles.ways}>{ways}</View> : null}
      <Card>
        <ListRow
          icon="eye-outline"
          title="Read-only"
          subtitle="We never create, change or delete calendar events."
        />
        <ListRow
          icon="checkmark-circle-outline"
          title="You decide"
          subtitle="Nothing becomes a shift until you accept it."
        />
        <ListRow icon="time-outline" title="From last month on" subtitle={firstEventsNote()} />
        <ListRow
          icon="unlink-outline"
          title="Disconnect anytime"
          subtitle="Turn calendar access off in Settings whenever you like."
        />
      </Card>
    </StepLayout>
  );
}

type FeedProps = { outcomes: ConnectOutcomes; onBack: () => void; onSkip: () => void };

/**
 * Has no failure state of its own: the form is given the outcomes directly.
 */
export function FeedStep({ outcomes, onBack, onSkip }: FeedProps) {
  return (
    <StepLayout
      icon="link-outline"
      title="Add a calendar link"
      message="Your scheduling app can share your shifts as a calendar link. We'll read it and show you what we find."
      onSkip={onSkip}
    >
      <FeedLinkForm
        title="Schedule feed"
        hint={FEED_ADD_HINT}
        submitLabel="Add feed"
        cancelLabel="Back"
        onCancel={onBack}
        outcomes={outcomes}
      />
    </StepLayout>
  );
}

const styles = StyleSheet.create({ ways: { gap: space.sm } });
