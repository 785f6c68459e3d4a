import { pathTo } from '@/domain/paths';
import { HeaderButton } from '@/ui/components/header-button';

/** Opens the time off from the header of another screen. */
export function TimeOffHeaderButton() {
  return (
    <HeaderButton
      label="Time off"
      hint="Blocks days you can’t work and sets the travel buffer between shifts"
      href={pathTo('time-off')}
    />
  );
}
