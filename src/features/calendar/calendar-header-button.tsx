import { pathTo } from '@/domain/paths';
import { HeaderIconButton } from '@/ui/components/header-icon-button';

/** Opens the calendar from the header of another screen. */
export function CalendarHeaderButton() {
  return (
    <HeaderIconButton
      icon="calendar-outline"
      label="Calendar"
      hint="Shows detected and verified shifts by month"
      href={pathTo('calendar')}
    />
  );
}
