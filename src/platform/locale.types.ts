export interface Locale {
  /** The day on which weeks start for the user, from 1 (Monday) to 7 (Sunday), if known. */
  firstWeekday(): number | undefined;
}
