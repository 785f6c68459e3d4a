/*
 * Renders one settings row that opens the credentials path; it takes no props and keeps no state.
 */
import { pathTo } from '@/domain/paths';
import { SectionRow } from '@/ui/components/section-row';

/** Leads to the credentials. */
export function CredentialsSettingRow() {
  return (
    <SectionRow
      label="Licenses & certifications"
      detail="Expiry reminders and a credential packet"
      href={pathTo('credentials')}
    />
  );
}
