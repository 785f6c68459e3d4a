import { pathTo } from '@/domain/paths';
import { HeaderIconButton } from '@/ui/components/header-icon-button';

/** Opens the search in all records from the header of another screen. */
export function SearchHeaderButton() {
  return (
    <HeaderIconButton
      icon="search"
      label="Search"
      hint="Searches shifts, receipts, trips, invoices, credentials and offers"
      href={pathTo('search')}
    />
  );
}
