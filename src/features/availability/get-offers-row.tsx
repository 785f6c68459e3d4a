/*
 * Draws a settings row whose texts come from the stored profile: visibility picks between the
 * sharing texts and the invitation, then the open dates or a pending removal decide the wording.
 */
import { useEffect } from 'react';
import { pathTo } from '@/domain/paths';
import { retryPendingUnpublish } from '@/services/availability/withdraw-profile';
import { useStore } from '@/store/store';
import { SectionRow } from '@/ui/components/section-row';
import { useToday } from '@/ui/now';

export function GetOffersRow() {
  const { deletePending, openRanges, visibility } = useStore((state) => state.availabilityProfile);
  const today = useToday();
  const isShared = visibility === 'anonymous';
  // Recruiters look for weeks: without any, nobody finds the user.
  const sharing = openRanges.some(({ to }) => to >= today)
    ? 'Visible to recruiters, anonymously'
    : 'Your open dates are over: add new ones';
  const invitation = deletePending
    ? 'Removing your summary from our server…'
    : 'Let recruiters find you, anonymously';
  // Runs once per mount. The void makes the effect return undefined, as React would take a
  // returned value for a cleanup function.
  useEffect(() => void retryPendingUnpublish(), []);
  return (
    <SectionRow
      label="Get offers"
      detail={isShared ? sharing : invitation}
      value={isShared ? 'On' : 'Off'}
      href={pathTo('get-offers')}
    />
  );
}
