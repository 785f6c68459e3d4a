import { z } from 'zod';
import { CalendarEventSchema, type CalendarEvent } from '../../records/calendar-event';
import { IgnorePatternKindSchema } from '../../records/ignore-pattern';
import { ShiftTypeSchema, type Shift } from '../../records/shift';
import type { ShiftInference } from '../../records/shift-inference';
import { storedEvent } from '../../records/stored-event';
import { IdSchema } from '../../values/id';
import type { FieldEffect } from './extraction-rules';

const event = CalendarEventSchema;

/** A decision of the user's about a detected event, as a lesson for the detector. */
export const CorrectionSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('accepted'), event }),
  z.object({ kind: z.literal('ignored'), event, remember: IgnorePatternKindSchema }),
  /** The user took back a shift that was added without review. */
  z.object({ kind: z.literal('undoneAutoAdd'), event }),
  z.object({ kind: z.literal('typeChanged'), event, type: ShiftTypeSchema }),
  z.object({ kind: z.literal('hospitalChanged'), event, hospitalId: IdSchema }),
  z.object({ kind: z.literal('assignmentChanged'), event, assignmentId: IdSchema }),
  z.object({ kind: z.literal('timeEdited'), event }),
]);
export type Correction = z.infer<typeof CorrectionSchema>;

/** What the user chose differently from what was inferred. */
export function fieldCorrections(
  calendarEvent: CalendarEvent,
  inference: ShiftInference | undefined,
  { type, hospitalId, assignmentId }: FieldEffect,
): Correction[] {
  const stored = storedEvent(calendarEvent);
  const corrections: Correction[] = [];
  if (type !== undefined && type !== inference?.type?.value) {
    corrections.push({ kind: 'typeChanged', event: stored, type });
  }
  if (hospitalId !== undefined && hospitalId !== inference?.hospitalId?.value) {
    corrections.push({ kind: 'hospitalChanged', event: stored, hospitalId });
  }
  if (assignmentId !== undefined && assignmentId !== inference?.assignmentId?.value) {
    corrections.push({ kind: 'assignmentChanged', event: stored, assignmentId });
  }
  return corrections;
}

/** What an edit of an accepted shift teaches; fields that the edit left alone teach nothing. */
export function shiftEditCorrections(
  calendarEvent: CalendarEvent,
  inference: ShiftInference | undefined,
  before: Shift,
  after: Shift,
): Correction[] {
  return fieldCorrections(calendarEvent, inference, {
    type: after.type === before.type ? undefined : after.type,
    hospitalId: after.hospitalId === before.hospitalId ? undefined : after.hospitalId,
    assignmentId: after.assignmentId === before.assignmentId ? undefined : after.assignmentId,
  });
}
