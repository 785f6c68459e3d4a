/*
 * Joins two forms, the draft's and the approver's, with the actions that change the stored
 * timesheet. The stored record is combined with the assignment's work and becomes the form's
 * defaults, and what is typed flows back out as totals and as the statement to be signed.
 * Submitting, approving and exporting pass through withSaved, so that they act on a saved draft
 * or, past that status, on the stored record. The approver's form is told of the lines and the
 * statement, and drops its confirmation when either changes.
 */
import { useEffect, useMemo, useRef } from 'react';
import type { TimeZone } from '@/domain/places/time-zones';
import type { Timesheet, TimesheetLine } from '@/domain/records/timesheet';
import { billingTimeZone, clockNameThere } from '@/domain/shifts/hospital-days';
import { plural } from '@/domain/text/phrases';
import { timesheetTotals } from '@/domain/timesheets/hours';
import { isWithdrawn, presentTimesheet, timesheetLinesToAdd } from '@/domain/timesheets/lines';
import {
  approveTimesheet,
  reopenTimesheet,
  shiftsAheadNote,
  submitTimesheet,
  timesheetSignOffDrawing,
  timesheetSignOffStatement,
  timesheetSignOffSummary,
} from '@/domain/timesheets/sign-off';
import { hasUnassignedShift } from '@/domain/timesheets/worked-weeks';
import { findById } from '@/domain/values/find-by-id';
import { isSame } from '@/domain/values/is-same';
import type { Result } from '@/domain/values/result';
import { nowIso } from '@/platform/clock';
import { useStore } from '@/store/store';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useNow } from '@/ui/now';
import { useScreenReaderEnabled } from '@/ui/theme/accessibility-settings';
import { useAssignmentWork } from '../assignments/use-assignments';
import {
  timesheetSignOff,
  timesheetSignOffFormDefaults,
  timesheetSignOffFormSchema,
} from './sign-off-form';
import { saveDraft, shareTimesheet } from './timesheet-actions';
import {
  timesheetFormDefaults,
  timesheetFormSchema,
  timesheetLineFormDefaults,
  typedLines,
  type TimesheetLineForm,
} from './timesheet-form';

/** Hears what keeps a timesheet from being submitted or signed. */
type OnRefused = (message: string) => void;

export type TimesheetEditorState = ReturnType<typeof useTimesheetEditor>;

/** The form of a timesheet and that of its approver, with what their buttons do. */
export function useTimesheetEditor(stored: Timesheet) {
  const work = useAssignmentWork(stored.assignmentId);
  const timesheet = useMemo(() => (work ? presentTimesheet(stored, work) : stored), [stored, work]);
  const zone = billingTimeZone(work?.hospital);
  const editable = stored.status === 'draft';
  const week = { from: timesheet.periodStart, to: timesheet.periodEnd };

  const defaults = useMemo(() => timesheetFormDefaults(timesheet), [timesheet]);
  const form = useRecordForm(timesheetFormSchema, { stored: defaults, initial: () => defaults });
  const { values, issues } = form;
  const blocker = issues[0]?.message;
  // Removing and adding lines must count as a change, like typing: Save draft is disabled while
  // dirty is false, and shouldDirty is what sets it here.
  const setLines = (lines: TimesheetLineForm[]) =>
    form.setValue('lines', lines, { shouldDirty: true });

  // When typedLines gives nothing, the totals, the statement and the shifts-ahead note fall back
  // to the timesheet's own lines.
  const typed = useMemo(() => typedLines(values.lines), [values.lines]);
  const totals = useMemo(() => timesheetTotals(typed ?? timesheet.lines), [timesheet.lines, typed]);
  const statement = timesheetSignOffStatement(timesheet, totals);
  // Said before the phone is in the approver's hand.
  const aheadNote = shiftsAheadNote(typed ?? timesheet.lines, useNow().toISOString());
  const approval = useApproval(values.approverName.trim(), {
    lines: typed ?? values.lines,
    statement,
  });

  /** Goes on with the timesheet as the form holds it, which a draft is saved for. */
  const withSaved = (act: (saved: Timesheet) => void) => {
    if (!editable) {
      act(stored);
      return;
    }
    // saveChanges returns a function, hence the call at the end. If saveDraft gives no record
    // back, act is not run. The form is reset before act, so that the saved values no longer count
    // as edits.
    form.saveChanges((changes) => {
      const saved = saveDraft(stored.id, changes);
      if (!saved) return;
      form.reset(timesheetFormDefaults(saved));
      act(saved);
    })();
  };
  // The store changes only when the result is ok. A draft that was saved just before stays saved
  // even if the step after it is refused.
  const settle = (result: Result<Timesheet>, onRefused: OnRefused) => {
    if (result.ok) useStore.getState().replaceTimesheet(result.value);
    else onRefused(result.error);
  };

  // Order matters: signBlocker stands after the spread of approval and so replaces the one in it.
  // The form's first issue shows when there is no shifts-ahead note.
  return {
    control: form.control,
    values,
    zone,
    clockNote: clockNote(timesheet.lines, zone),
    week,
    blocker,
    totals,
    statement,
    editable,
    dirty: form.formState.isDirty,
    ...approval,
    signBlocker: aheadNote ?? approval.signBlocker,
    signedText: stored.signOff && timesheetSignOffSummary(stored.signOff, zone),
    signedDrawing: stored.signOff && timesheetSignOffDrawing(stored.signOff),

    /** Whether the shift of a line is gone, so that the user may want the line to go too. */
    isWithdrawn: ({ id }: Pick<TimesheetLine, 'id'>): boolean => {
      // Judged by the lines in the form, so unsaved removals and additions count. An unknown id,
      // or work that is absent, gives false.
      const line = findById(values.lines, id);
      if (!line || !work) return false;
      return isWithdrawn(asStored(line), values.lines.map(asStored), work);
    },
    removeLine: (index: number) => setLines(values.lines.filter((_, at) => at !== index)),
    /** Adds the shifts that the timesheet lacks, and says what came of it. */
    addMissingShifts: (): string => {
      // Read from the form at the time of the press, so that unsaved lines count as present.
      // Sorting works on a new array and goes by stored.start, because the typed start may be
      // empty.
      const lines = form.getValues('lines');
      const missing = work ? timesheetLinesToAdd(lines.map(asStored), work, week) : [];
      if (missing.length > 0) {
        // The approver reads them by their days.
        setLines(
          [...lines, ...missing.map(timesheetLineFormDefaults)].sort(
            (a, b) => Date.parse(a.stored.start) - Date.parse(b.stored.start),
          ),
        );
        return `Added ${plural(missing.length, 'shift')}`;
      }
      return work && hasUnassignedShift(work, week)
        ? 'A shift in this week has no assignment. Choose one for it first.'
        : 'Every shift in this week is already on the timesheet';
    },

    save: (onSaved: () => void) => withSaved(onSaved),
    submit: (onRefused: OnRefused) => {
      if (blocker) onRefused(blocker);
      else withSaved((saved) => settle(submitTimesheet(saved, nowIso()), onRefused));
    },
    approve: (onRefused: OnRefused) => {
      // A blocker counts only in a draft: in a later status withSaved passes on the stored record
      // and leaves the form aside.
      if (editable && blocker) {
        onRefused(blocker);
        return;
      }
      // The nesting sets the order: the sign-off form hands over its values, the draft is saved,
      // and only then is the saved record approved.
      approval.sign((signed) =>
        withSaved((saved) => {
          // One timestamp serves the signature and the approval. The statement is made again from
          // the saved lines, so that it matches the record being approved.
          const now = nowIso();
          const confirmed = timesheetSignOffStatement(saved, timesheetTotals(saved.lines));
          settle(approveTimesheet(saved, timesheetSignOff(signed, confirmed, now), now), onRefused);
        }),
      );
    },
    reopen: () => {
      // Takes the record from the store as it is at the press, not from the last render, and does
      // nothing if it is gone.
      const { timesheets, replaceTimesheet } = useStore.getState();
      const current = findById(timesheets, stored.id);
      if (current) replaceTimesheet(reopenTimesheet(current, nowIso()));
    },
    exportPdf: async () => {
      if (editable && blocker) throw new Error(blocker);
      await shareTimesheet(await new Promise<Timesheet>(withSaved));
    },
  };
}

/** The shift and the times of a line, also while what is typed can't be read. */
function asStored({ shiftId, stored, start, end }: TimesheetLineForm) {
  // The typed start and end only tell whether a time is missing; the times themselves come from
  // stored.
  return { shiftId, ...stored, timesMissing: !start || !end };
}

/** Whoever has flown home since would else wonder about the times. */
function clockNote(lines: readonly TimesheetLine[], zone?: TimeZone): string | undefined {
  const clockName = lines.map(({ start }) => clockNameThere(start, zone)).find(Boolean);
  return clockName && `Times are by the hospital’s clock: ${clockName}.`;
}

/** What the approver fills in. The name follows that of the timesheet until it is touched. */
function useApproval(
  approverName: string,
  confirmed: { lines: readonly object[]; statement: string },
) {
  const canDraw = !useScreenReaderEnabled();
  const defaults = timesheetSignOffFormDefaults(approverName);
  const form = useRecordForm(timesheetSignOffFormSchema, {
    stored: defaults,
    initial: () => defaults,
  });
  const { control, setValue, values, issues } = form;
  const { method, attested } = values;

  useEffect(() => {
    // A screen reader may be turned on after drawing was chosen. The choice of method is then no
    // longer shown, so it has to go back to typed here.
    if (!canDraw && method === 'drawn') setValue('method', 'typed');
  }, [canDraw, method, setValue]);

  // Who has confirmed 36 hours has not confirmed what they are changed to.
  const seen = useRef(confirmed);
  // Without a dependency list this runs after each render and compares by content, as confirmed is
  // a new object each time. The first run finds the same object and leaves the tick alone. seen is
  // updated before the tick is cleared, so the next render finds no difference and the approver
  // can tick again.
  useEffect(() => {
    if (isSame(seen.current, confirmed)) return;
    seen.current = confirmed;
    if (attested) setValue('attested', false);
  });

  return {
    signControl: control,
    signMethod: method,
    canDraw,
    signBlocker: issues[0]?.message,
    sign: (act: (signed: Parameters<typeof timesheetSignOff>[0]) => void) =>
      form.saveChanges((_changes, signed) => act(signed))(),
  };
}
