import { pathTo } from '@/domain/paths';
import { HeaderButton } from '@/ui/components/header-button';

/** Opens the comparison of job offers from the header of another screen. */
export function OffersHeaderButton() {
  return (
    <HeaderButton
      label="Offers"
      hint="Compares locum offers by what they pay per hour after travel and housing costs"
      href={pathTo('offers')}
    />
  );
}
