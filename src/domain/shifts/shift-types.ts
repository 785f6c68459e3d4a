import type { z } from 'zod';
import { SHIFT_TYPES, type ShiftType } from '../records/shift';
import { remembered } from '../values/remembered';
import type {
  ShiftTitleSchema,
  ShiftTypeGuessSchema,
  ShiftTypeInputSchema,
  ShiftTypePolicySchema,
} from './shift-type-schema';

/** What tells the type of a shift, and how the types are called. */
export type ShiftTypePolicy = z.infer<typeof ShiftTypePolicySchema>;
type ClockBand = ShiftTypePolicy['clockBands'][number];

export const SHIFT_TYPE_POLICY: ShiftTypePolicy = {
  titleWords: {
    night: ['night', 'nights', 'noc', 'nocturnist', 'overnight', 'overnights'],
    swing: ['swing', 'swings', 'mid', 'mids', 'evening', 'evenings'],
    call: ['call', 'oncall', 'backup'],
    day: ['day', 'days', 'am'],
  },
  titlePatterns: [
    {
      type: '24h',
      // The blanks around the hyphen are grouped with it, so that a long run of blanks is read once
      // and not once for each way to share it out.
      pattern: '(?<![0-9])24\\s*(?:-\\s*)?(?:h|hr|hrs|hour|hours)(?![a-z])',
      word: '24 hours',
      yieldsTo: ['call'],
    },
  ],
  longShiftHours: 18,
  longShiftType: '24h',
  clockBands: [
    { from: 5, to: 10, type: 'day' },
    { from: 11, to: 16, type: 'swing' },
    { from: 17, to: 4, type: 'night' },
  ],
  clockBorderHours: 1,
  allDayType: null,
  assignmentBlockMinDays: 3,
  confidence: {
    title: 0.9,
    callBesideWork: 0.6,
    longShift: 0.85,
    clock: 0.85,
    clockBorder: 0.6,
    allDay: 0.6,
  },
  labels: {
    day: { name: 'Day', phrase: 'a day shift', unit: ['day', 'days'] },
    swing: { name: 'Swing', phrase: 'a swing shift', unit: ['swing', 'swings'] },
    night: { name: 'Night', phrase: 'a night shift', unit: ['night', 'nights'] },
    '24h': {
      name: '24-hour',
      phrase: 'a 24-hour shift',
      unit: ['24-hour shift', '24-hour shifts'],
    },
    call: { name: 'Call', phrase: 'call', unit: ['call', 'calls'] },
  },
};

const { labels } = SHIFT_TYPE_POLICY;

export const SHIFT_TYPE_LABELS: Readonly<Record<ShiftType, string>> = {
  day: labels.day.name,
  swing: labels.swing.name,
  night: labels.night.name,
  '24h': labels['24h'].name,
  call: labels.call.name,
};

/** A title as the type rules read it: its tokens, and its text in normal form. */
export type ShiftTitle = z.infer<typeof ShiftTitleSchema>;
/** What is known of an event or a shift when its type is guessed. */
export type ShiftTypeInput = z.infer<typeof ShiftTypeInputSchema>;
/** A guessed type, with the reason the user reads. */
export type ShiftTypeGuess = z.infer<typeof ShiftTypeGuessSchema>;

type TitleFinding = { type: ShiftType; word: string };

/** The type that a title names, unless it names two. */
export function typeFromTitle(
  title: ShiftTitle,
  policy: ShiftTypePolicy = SHIFT_TYPE_POLICY,
): TitleFinding | undefined {
  if (title.isCallBesideWork) return undefined;
  const { typeOfWord, patterns } = titleRulesOf(policy);
  const findings: TitleFinding[] = [];
  for (const word of title.words) {
    const type = typeOfWord.get(word);
    if (type) findings.push({ type, word });
  }
  for (const { type, word, yieldsTo, expression } of patterns) {
    const yields = findings.some((finding) => yieldsTo.includes(finding.type));
    if (!yields && expression.test(title.text)) findings.push({ type, word });
  }
  const first = findings[0];
  return findings.every((finding) => finding.type === first?.type) ? first : undefined;
}

export function typeFromDuration(
  hours: number,
  policy: ShiftTypePolicy = SHIFT_TYPE_POLICY,
): ShiftType | undefined {
  return hours >= policy.longShiftHours ? policy.longShiftType : undefined;
}

export function typeFromClock(
  hour: number,
  policy: ShiftTypePolicy = SHIFT_TYPE_POLICY,
): ShiftType | undefined {
  return bandAt(hour, policy)?.type;
}

/** Whether shifts that start at this hour may as well be of the neighbouring type. */
export function isBorderHour(hour: number, policy: ShiftTypePolicy = SHIFT_TYPE_POLICY): boolean {
  const band = bandAt(hour, policy);
  if (!band) return false;
  const hours = hoursOf(band);
  const position = hours.indexOf(hour);
  const border = policy.clockBorderHours;
  return position < border || position >= hours.length - border;
}

/** Whether an all-day event is too long for a shift. */
export function isAssignmentBlock(
  days: number,
  policy: ShiftTypePolicy = SHIFT_TYPE_POLICY,
): boolean {
  return days > policy.assignmentBlockMinDays;
}

export function hourLabel(hour: number): string {
  return `${hour % 12 || 12} ${hour < 12 ? 'AM' : 'PM'}`;
}

/** Guesses a shift's type by its title, else by its length, else by the hour it starts. */
export function inferShiftType(
  input: ShiftTypeInput,
  policy: ShiftTypePolicy = SHIFT_TYPE_POLICY,
): ShiftTypeGuess | undefined {
  const { confidence } = policy;
  const phraseOf = (type: ShiftType) => policy.labels[type].phrase;

  if (input.allDay && input.days !== undefined && isAssignmentBlock(input.days, policy)) {
    return undefined;
  }

  if (input.title?.isCallBesideWork) {
    const reason = 'Title says “call” beside work: is all of it on call?';
    return { value: 'call', confidence: confidence.callBesideWork, reason };
  }

  const named = input.title && typeFromTitle(input.title, policy);
  if (named) {
    const reason = `Title says “${named.word}”`;
    return { value: named.type, confidence: confidence.title, reason };
  }

  if (input.allDay) {
    const type = policy.allDayType;
    if (!type) return undefined;
    return {
      value: type,
      confidence: confidence.allDay,
      reason: `All-day event, ${phraseOf(type)}`,
    };
  }

  const longType = typeFromDuration(input.hours, policy);
  if (longType) {
    const reason = `${Math.round(input.hours)}-hour event, ${phraseOf(longType)}`;
    return { value: longType, confidence: confidence.longShift, reason };
  }

  const { startHour } = input;
  const clockType = startHour === undefined ? undefined : typeFromClock(startHour, policy);
  if (startHour === undefined || !clockType) return undefined;
  return {
    value: clockType,
    confidence: isBorderHour(startHour, policy) ? confidence.clockBorder : confidence.clock,
    reason: `Starts ${hourLabel(startHour)}, ${phraseOf(clockType)}`,
  };
}

/** The hours at which shifts of a band start. */
export function hoursOf({ from, to }: ClockBand): number[] {
  const length = ((to - from + 24) % 24) + 1;
  return Array.from({ length }, (_, index) => (from + index) % 24);
}

function bandAt(hour: number, policy: ShiftTypePolicy): ClockBand | undefined {
  const hoursAfter = (from: number, to: number) => (to - from + 24) % 24;
  return policy.clockBands.find(({ from, to }) => hoursAfter(from, hour) <= hoursAfter(from, to));
}

type TitleRules = {
  typeOfWord: ReadonlyMap<string, ShiftType>;
  patterns: readonly (TitleFinding & { yieldsTo: readonly ShiftType[]; expression: RegExp })[];
};

// A sync types thousands of titles by one policy, so its words and patterns are made ready once.
const titleRulesOf = remembered((policy: ShiftTypePolicy): TitleRules => ({
  typeOfWord: new Map(
    SHIFT_TYPES.flatMap((type) =>
      (policy.titleWords[type] ?? []).map((word): [string, ShiftType] => [word, type]),
    ),
  ),
  patterns: policy.titlePatterns.map(({ pattern, ...rest }) => ({
    ...rest,
    expression: new RegExp(pattern),
  })),
}));
