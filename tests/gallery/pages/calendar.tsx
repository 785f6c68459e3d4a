import { CalendarScreen } from '@/features/calendar/calendar-screen';
import { useStore } from '@/store/store';
import { physician } from '../../physician';

useStore.setState(physician('2026-03-10'));

/** Lets a test change the calendar as a sync does: at any moment, behind the user's back. */
Object.assign(globalThis, { calendarStore: useStore });

export default CalendarScreen;
