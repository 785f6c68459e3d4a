import type { Locale } from './locale.types';

type Weeks = { firstDay?: number };
/** Browsers name it in one way or the other, and some not at all. */
type LocaleWithWeeks = Intl.Locale & { getWeekInfo?: () => Weeks; weekInfo?: Weeks };

export const locale: Locale = {
  firstWeekday() {
    const { locale: name } = new Intl.DateTimeFormat().resolvedOptions();
    const user: LocaleWithWeeks = new Intl.Locale(name);
    return (user.getWeekInfo?.() ?? user.weekInfo)?.firstDay;
  },
};
