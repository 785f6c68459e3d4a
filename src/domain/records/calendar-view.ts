import { z } from 'zod';

/** How much the calendar screen shows at once. */
export const AgendaViewSchema = z.enum(['day', 'week', 'month']);
export type AgendaView = z.infer<typeof AgendaViewSchema>;

/** What the user chose to see on the calendar screen. */
export const CalendarViewPrefsSchema = z.object({
  agendaView: AgendaViewSchema,
  showIgnoredEntries: z.boolean(),
});
export type CalendarViewPrefs = z.infer<typeof CalendarViewPrefsSchema>;

export const DEFAULT_CALENDAR_VIEW_PREFS: CalendarViewPrefs = {
  agendaView: 'day',
  showIgnoredEntries: false,
};
