import { useEffect } from 'react';
import { pathTo } from '@/domain/paths';
import { retryPendingUnpublish } from '@/services/availability/withdraw-profile';
import { useStore } from '@/store/store';
import { SectionRow } from '@/ui/components/section-row';

export function GetOffersRow() {
  const isShared = useStore((state) => state.availabilityProfile.visibility === 'anonymous');
  useEffect(() => void retryPendingUnpublish(), []);
  return (
    <SectionRow
      label="Get offers"
      detail={
        isShared ? 'Visible to recruiters, anonymously' : 'Let recruiters find you, anonymously'
      }
      value={isShared ? 'On' : 'Off'}
      href={pathTo('get-offers')}
    />
  );
}
