import { z } from 'zod';
import { compareText } from '../text/compare-text';
import { err, ok, type Result } from '../values/result';
import { TimestampSchema, type Timestamp } from '../values/timestamp';

const FileNameSchema = z.string().min(1);

/**
 * Why a copy of the store file was made: the data was moved out of the way, or data was about to
 * be merged into it.
 */
export const SetAsideReasonSchema = z.enum(['set-aside', 'before-merge']);
export type SetAsideReason = z.infer<typeof SetAsideReasonSchema>;

/** What the name of a set-aside copy tells. Names are those of stored things, without ".enc". */
export const SetAsideFileSchema = z.strictObject({
  name: FileNameSchema,
  original: FileNameSchema,
  setAsideAt: TimestampSchema,
  reason: SetAsideReasonSchema,
});
export type SetAsideFile = z.infer<typeof SetAsideFileSchema>;

/** One step of setting aside or restoring stored data. */
export const FileMoveSchema = z.strictObject({ from: FileNameSchema, to: FileNameSchema });
export type FileMove = z.infer<typeof FileMoveSchema>;

export const RestoreRefusalSchema = z.enum([
  'not-set-aside',
  'missing',
  'unreadable',
  'invalid-target',
]);
export type RestoreRefusal = z.infer<typeof RestoreRefusalSchema>;

/** What decides whether and how a set-aside copy becomes the store file again. */
export const RestorePlanInputSchema = z.strictObject({
  present: z.array(z.string()).readonly(),
  live: z.array(z.string()).readonly(),
  target: z.string(),
  chosen: z.string(),
  at: TimestampSchema,
  /** Whether the chosen copy opened with the current store key and holds stored data. */
  opened: z.boolean(),
});
export type RestorePlanInput = z.infer<typeof RestorePlanInputSchema>;

const SET_ASIDE_NAME =
  /^(.+)\.(set-aside|before-merge)-(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)(\d{3})Z(?:-(?:[2-9]|[1-9]\d+))?$/s;

export function setAsideFileName(
  storedName: string,
  at: Timestamp,
  reason: SetAsideReason = 'set-aside',
): string {
  return `${storedName}.${reason}-${at.replace(/[^A-Za-z0-9]/g, '')}`;
}

export function parseSetAsideFileName(name: string): SetAsideFile | undefined {
  const match = SET_ASIDE_NAME.exec(name);
  if (!match) return undefined;

  const [, original, reason, year, month, day, hour, minute, second, millisecond] = match;
  const setAsideAt = `${year}-${month}-${day}T${hour}:${minute}:${second}.${millisecond}Z`;
  // The date parser rolls some impossible dates over instead of refusing them.
  const instant = new Date(setAsideAt);
  if (Number.isNaN(instant.getTime()) || instant.toISOString() !== setAsideAt) return undefined;

  return SetAsideFileSchema.safeParse({ name, original, setAsideAt, reason }).data;
}

const REASON_LABELS: Record<SetAsideReason, string> = {
  'set-aside': 'Set aside',
  'before-merge': 'Before merge',
};

/** A label for each file by its name; files of the same moment still get different ones. */
export function setAsideLabels(
  files: readonly SetAsideFile[],
  timeZone?: string,
): ReadonlyMap<string, string> {
  const minutes: Intl.DateTimeFormatOptions = {
    month: 'short',
    day: 'numeric',
    year: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
    timeZone,
  };
  const toMinute = new Intl.DateTimeFormat('en-US', minutes);
  const toSecond = new Intl.DateTimeFormat('en-US', { ...minutes, second: '2-digit' });
  const label = (file: SetAsideFile, format: Intl.DateTimeFormat) =>
    `${REASON_LABELS[file.reason]} · ${format.format(new Date(file.setAsideAt))}`;

  const sorted = [...files].sort((a, b) => compareText(a.name, b.name));
  const short = sorted.map((file) => label(file, toMinute));
  const sameMinute = repeated(short);
  const long = sorted.map((file, index) => {
    const first = short[index] ?? '';
    return sameMinute.has(first) ? label(file, toSecond) : first;
  });

  const sameSecond = repeated(long);
  const counts = new Map<string, number>();
  return new Map(
    sorted.map((file, index) => {
      const text = long[index] ?? '';
      if (!sameSecond.has(text)) return [file.name, text];
      const count = (counts.get(text) ?? 0) + 1;
      counts.set(text, count);
      return [file.name, `${text} (${count})`];
    }),
  );
}

/** The moves that put every store file in use out of the way. */
export function planSetAside(
  present: readonly string[],
  live: readonly string[],
  at: Timestamp,
): readonly FileMove[] {
  const taken = new Set(present);
  return live
    .filter((name) => present.includes(name))
    .map((from) => {
      const to = freeName(setAsideFileName(from, at), taken);
      taken.add(to);
      return { from, to };
    });
}

/** The name for a copy of the store file that is made before data is merged into it. */
export function planMergeSnapshot(
  present: readonly string[],
  storeFileName: string,
  at: Timestamp,
): string {
  return freeName(setAsideFileName(storeFileName, at, 'before-merge'), new Set(present));
}

/** The moves that make a set-aside copy the store file, with the files in use set aside first. */
export function planRestore(input: RestorePlanInput): Result<readonly FileMove[], RestoreRefusal> {
  const { present, live, target, chosen, at, opened } = input;
  if (!parseSetAsideFileName(chosen)) return err('not-set-aside');
  if (!present.includes(chosen)) return err('missing');
  if (!live.includes(target)) return err('invalid-target');
  if (!opened) return err('unreadable');
  return ok([...planSetAside(present, live, at), { from: chosen, to: target }]);
}

function repeated(labels: readonly string[]): ReadonlySet<string> {
  return new Set(labels.filter((label, index) => labels.indexOf(label) !== index));
}

function freeName(name: string, taken: ReadonlySet<string>): string {
  if (!taken.has(name)) return name;
  let suffix = 2;
  while (taken.has(`${name}-${suffix}`)) suffix += 1;
  return `${name}-${suffix}`;
}
