import { z } from 'zod';
import { ShiftTypeSchema } from '../records/shift';
import { hoursOf } from './shift-types';

// What the rules in shift-types.ts may be, and what they take and give. A test checks the rules.

const share = z.number().min(0).max(1);
const hourOfDay = z.int().min(0).max(23);
const text = z.string().min(1);

/** Hours of the day at which shifts of one type start; a band may run on past midnight. */
const clockBandSchema = z.object({ from: hourOfDay, to: hourOfDay, type: ShiftTypeSchema });

const titlePatternSchema = z.object({
  type: ShiftTypeSchema,
  pattern: z.string().refine(isPattern, 'Not a valid regular expression'),
  /** What the reason quotes. */
  word: text,
  /** Types whose own words in the title leave this pattern no say. */
  yieldsTo: z.array(ShiftTypeSchema),
});

const labelSchema = z.object({
  name: text,
  /** As reasons say it. */
  phrase: text,
  /** For counting shifts: one and several. */
  unit: z.tuple([text, text]),
});

/** What tells the type of a shift, and how the types are called. */
export const ShiftTypePolicySchema = z
  .object({
    titleWords: z.partialRecord(
      ShiftTypeSchema,
      z.array(z.string().regex(/^[a-z0-9]+$/, 'A title word is one lower-case token')),
    ),
    titlePatterns: z.array(titlePatternSchema),
    longShiftHours: z.number().positive(),
    longShiftType: ShiftTypeSchema,
    clockBands: z.array(clockBandSchema).min(1),
    /** How many hours at each end of a band are less certain. */
    clockBorderHours: z.int().min(0),
    /** Null gives all-day events no type. */
    allDayType: ShiftTypeSchema.nullable(),
    /** An all-day event of more days is an assignment and not a shift. */
    assignmentBlockMinDays: z.int().min(1),
    confidence: z.object({
      title: share,
      callBesideWork: share,
      longShift: share,
      clock: share,
      clockBorder: share,
      allDay: share,
    }),
    labels: z.record(ShiftTypeSchema, labelSchema),
  })
  .superRefine((policy, context) => {
    for (let hour = 0; hour < 24; hour += 1) {
      const count = policy.clockBands.filter((band) => hoursOf(band).includes(hour)).length;
      if (count === 1) continue;
      context.addIssue({
        code: 'custom',
        path: ['clockBands'],
        message: `Hour ${hour} is in ${count} bands, not exactly one`,
      });
    }
    const words = Object.values(policy.titleWords).flat();
    const repeated = words.filter((word, index) => words.indexOf(word) !== index);
    if (repeated.length > 0) {
      context.addIssue({
        code: 'custom',
        path: ['titleWords'],
        message: `Words name more than one type: ${repeated.join(', ')}`,
      });
    }
  });

/** A title as the type rules read it: its tokens, and its text in normal form. */
export const ShiftTitleSchema = z.object({
  words: z.array(z.string()),
  text: z.string(),
  /** It names call and other work, which is paid otherwise: "Clinic + call". */
  isCallBesideWork: z.literal(true).optional(),
});

/** What is known of an event or a shift when its type is guessed. */
export const ShiftTypeInputSchema = z.object({
  title: ShiftTitleSchema.optional(),
  allDay: z.boolean(),
  /** How many days an all-day event covers. */
  days: z.number().optional(),
  hours: z.number(),
  /** The hour on the clock at which a timed event starts. */
  startHour: hourOfDay.optional(),
});

/** A guessed type, with the reason the user reads. */
export const ShiftTypeGuessSchema = z.object({
  value: ShiftTypeSchema,
  confidence: share,
  reason: z.string(),
});

function isPattern(pattern: string): boolean {
  try {
    return Boolean(new RegExp(pattern));
  } catch {
    return false;
  }
}
