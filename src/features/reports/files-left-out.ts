import { plural, pluralVerb } from '@/domain/text/phrases';
import { showDialog } from '@/ui/feedback/dialog';

/** Says what the archive lacks that was just shared: photos may still be on another phone. */
export function tellOfFilesLeftOut(count: number): void {
  if (count === 0) return;
  const they = pluralVerb(count, 'It isn’t', 'They aren’t');
  showDialog(`${plural(count, 'file')} left out`, `${they} on this phone, or can’t be opened.`);
}
