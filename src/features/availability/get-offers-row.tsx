import { useEffect } from 'react';
import { pathTo } from '@/domain/paths';
import { retryPendingUnpublish } from '@/services/availability/withdraw-profile';
import { useStore } from '@/store/store';
import { SectionRow } from '@/ui/components/section-row';

export function GetOffersRow() {
  const { deletePending, visibility } = useStore((state) => state.availabilityProfile);
  const isShared = visibility === 'anonymous';
  const invitation = deletePending
    ? 'Removing your summary from our server…'
    : 'Let recruiters find you, anonymously';
  useEffect(() => void retryPendingUnpublish(), []);
  return (
    <SectionRow
      label="Get offers"
      detail={isShared ? 'Visible to recruiters, anonymously' : invitation}
      value={isShared ? 'On' : 'Off'}
      href={pathTo('get-offers')}
    />
  );
}
