/*
 * Works out which deletions to offer, from the user's stored data and from what this build has
 * switched on. Store selectors reduce the state to four yes-or-no signals, which are combined with
 * the live features and handed to the domain function that builds the hub. The page address is
 * exported too, as other deletion code needs the same one.
 */
import { useMemo } from 'react';
import { isAvailabilityProfileShared } from '@/domain/availability/restored-availability';
import { CALENDAR_KINDS } from '@/domain/calendar/providers/calendar-kinds';
import {
  deletionHub,
  type DeletionHub,
  type DeletionHubInput,
} from '@/domain/deletion/deletion-hub';
import { availableProviders } from '@/services/calendars/calendar-providers';
import { config, emailForwardingEnabled, hiringEnabled } from '@/services/config';
import type { StoreState } from '@/store/state';
import { useStore } from '@/store/store';

/** The page for whatever is found by an e-mail address only. */
export const DELETION_WEB_PAGE = `${config.homepageUrl}/delete-account`;

type Signals = DeletionHubInput['data'];

/** An address that waits for its confirmation may be anybody's. */
function hasConfirmedAddress(state: StoreState): boolean {
  const { account, forwardingAddresses, pendingForwardingAddresses: pending } = state;
  // One address that isn't pending is enough: with a and b stored and only b pending the answer is
  // true, with both pending it is false. Without an account it is false.
  return account !== null && forwardingAddresses.some((address) => !pending.includes(address));
}

function hasForwardedEmails(state: StoreState): boolean {
  const { account, consumedDraftIds, drafts, forwardingAddresses, pendingForwardingAddresses } =
    state;
  // Looser than the check above: a pending address or the id of a used draft counts as well, and
  // so does a single draft that came from an email.
  const traces = [forwardingAddresses, pendingForwardingAddresses, consumedDraftIds];
  return (
    account !== null &&
    (traces.some(({ length }) => length > 0) || drafts.some(({ source }) => source === 'email'))
  );
}

/** What the user can delete, which follows from what they have. */
export function useDeletionHub(): DeletionHub {
  // The selectors give booleans, so the hub below is rebuilt only when one of the answers flips,
  // not whenever a draft or an address changes.
  const confirmedForwardingAddress = useStore(hasConfirmedAddress);
  const forwardedEmails = useStore(hasForwardedEmails);
  const calendarConnection = useStore(({ calendar }) => calendar.provider !== null);
  const recruiterProfile = useStore((state) =>
    isAvailabilityProfileShared(state.availabilityProfile),
  );
  return useMemo(() => {
    const data: Signals = {
      confirmedForwardingAddress,
      forwardedEmails,
      calendarConnection,
      recruiterProfile,
    };
    // These values aren't among the dependencies, so they are read again only when a signal
    // changes. Sample calendars don't count: if they are the only providers, calendarSync is
    // false.
    const live: DeletionHubInput['live'] = {
      emailForwarding: emailForwardingEnabled,
      calendarSync: availableProviders().some(({ id }) => !CALENDAR_KINDS[id].isSample),
      hiring: hiringEnabled,
    };
    return deletionHub({ live, data }, DELETION_WEB_PAGE);
  }, [calendarConnection, confirmedForwardingAddress, forwardedEmails, recruiterProfile]);
}
