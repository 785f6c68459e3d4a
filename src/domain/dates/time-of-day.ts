import { z } from 'zod';

export const TIME_OF_DAY_PATTERN = /^([01]\d|2[0-3]):[0-5]\d$/;

/** A local time of day, as "22:00". */
export const TimeOfDaySchema = z
  .string()
  .regex(TIME_OF_DAY_PATTERN, 'Use a 24-hour time, e.g. 22:00.');
