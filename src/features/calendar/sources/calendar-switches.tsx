/*
 * Names a calendar source and draws a switch for each of its calendars. A flip goes straight to
 * the calendar settings, and the new value comes back through the source passed in.
 */
import {
  connectedGoogleAccounts,
  hiddenSourceCalendarIds,
} from '@/domain/calendar/connection/hidden-calendars';
import { providerLabel } from '@/domain/calendar/providers/calendar-kinds';
import type { CalendarSourceConnection } from '@/domain/records/calendar-connection';
import { toggleSourceCalendar } from '@/services/calendars/calendar-settings';
import { selectCalendarSources } from '@/store/selectors';
import { useStore } from '@/store/store';
import { SectionRows } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';

/**
 * `||` also skips an empty account label; the plain word is left for a provider without a label.
 */
export const sourceName = ({ accountLabel, provider }: CalendarSourceConnection) =>
  accountLabel || (providerLabel(provider) ?? 'Calendar');

/** The calendars of a source, each with a switch that says whether it is read. */
export function CalendarSwitches({ source }: { source: CalendarSourceConnection }) {
  const { provider, calendars } = source;
  const sources = useStore(selectCalendarSources);
  // Needs all sources, because a calendar is skipped on account of another source. It keeps its
  // switch and its own value; only the detail changes.
  const hidden = hiddenSourceCalendarIds(source, sources);
  // The first account is named. The default applies when the list is empty.
  const [account = 'your Google account'] = connectedGoogleAccounts(sources);
  return (
    <SectionRows>
      {calendars.map(({ id, name, selected }) => (
        <SectionRow
          key={id}
          label={name}
          detail={hidden.has(id) ? `Skipped: already read from ${account}` : undefined}
          toggle={{ value: selected, onValueChange: () => toggleSourceCalendar(provider, id) }}
        />
      ))}
    </SectionRows>
  );
}
