/*
 * Draws the shifts of a timesheet, either as rows that fold open for correcting or as plain
 * summaries once it is with the approver. The editor reads the form's raw text on each render, so
 * the day, details and hours in its row follow the typing before anything is saved. Both variants
 * share the wording of days and details, and the remark on a shift that is gone or called off.
 */
import type { Control } from 'react-hook-form';
import { StyleSheet, View } from 'react-native';
import { hoursOnCall } from '@/domain/billing/pay';
import { HOUR_MS } from '@/domain/dates/durations';
import { formatTime } from '@/domain/dates/format-dates';
import { dateInZone } from '@/domain/dates/zone-times';
import type { TimeZone } from '@/domain/places/time-zones';
import type { TimesheetLine } from '@/domain/records/timesheet';
import { formatHours } from '@/domain/text/phrases';
import { callFields, lineBreakMinutes, lineWorkedHours } from '@/domain/timesheets/hours';
import type { DateKey } from '@/domain/values/date-key';
import { toTimestamp } from '@/domain/values/timestamp';
import { Button } from '@/ui/components/button';
import { Fold } from '@/ui/components/fold';
import { SectionRow } from '@/ui/components/section-row';
import { shortDate, weekday } from '@/ui/format/dates';
import { fieldArrayPath } from '@/ui/forms/field-binding';
import { FormTextField } from '@/ui/forms/form-text-field';
import { FormZoneTimeField } from '@/ui/forms/form-zone-time-field';
import { space } from '@/ui/theme/tokens';
import { statusLabel } from '../calendar/entry-looks';
import { useShiftEntry } from '../calendar/use-calendar-entries';
import {
  typedBreakMinutes,
  typedCallHours,
  typedHoursWorked,
  typedLines,
  type TimesheetForm,
  type TimesheetFormOutput,
  type TimesheetLineForm,
} from './timesheet-form';

/** The length of most shifts, by which the picker of an end starts. */
const USUAL_MS = 12 * HOUR_MS;
const SEVEN_MS = 7 * HOUR_MS;

type EditorProps = {
  control: Control<TimesheetForm, unknown, TimesheetFormOutput>;
  /**
   * The line's place in the form's `lines`, from which the field paths are built; `line` has to be
   * the value at that same place, or the row would describe another shift than its inputs change.
   */
  index: number;
  /** As the form holds it now. */
  line: TimesheetLineForm;
  zone: TimeZone | undefined;
  /** Its shift is gone since. */
  isWithdrawn: boolean;
  onRemove: () => void;
};

/** A shift of a timesheet: a row, until its times are to be corrected. */
export function TimesheetLineEditor(props: EditorProps) {
  const { control, index, line, zone, isWithdrawn, onRemove } = props;
  const { start, stored } = line;
  const later = (at: string, milliseconds: number) =>
    toTimestamp(new Date(Date.parse(at) + milliseconds));
  // A line without times is stored from midnight, so its start picker opens at 07:00 and, while
  // the start is empty, its end picker twelve hours later at 19:00. Once a start is entered, the
  // end picker counts from that.
  const morning = later(stored.start, SEVEN_MS);
  const { day, details, hours } = lineTexts(line, zone);
  const remark = useRemark(line, isWithdrawn);
  // The issue mark comes from running this line alone through the schema that also guards saving.
  // Which inputs show depends on `onCall`: a shift on call takes the hours worked, from which
  // breaks and call hours follow, while other shifts take these two directly.
  return (
    <Fold
      label={day}
      detail={[details, remark].filter(Boolean).join(' · ')}
      value={hours}
      hasIssue={!typedLines([line])}
    >
      <FormZoneTimeField
        control={control}
        name={fieldArrayPath('lines', index, 'start')}
        label="Start"
        zone={zone}
        opensAt={morning}
      />
      <FormZoneTimeField
        control={control}
        name={fieldArrayPath('lines', index, 'end')}
        label="End"
        zone={zone}
        opensAt={later(start ?? morning, USUAL_MS)}
      />
      {line.onCall ? (
        <FormTextField
          control={control}
          name={fieldArrayPath('lines', index, 'hoursWorked')}
          label="Hours worked"
          placeholder="0 if you weren’t called in"
          keyboardType="decimal-pad"
        />
      ) : (
        <View style={styles.numbers}>
          <View style={styles.number}>
            <FormTextField
              control={control}
              name={fieldArrayPath('lines', index, 'breakMinutes')}
              label="Breaks (min)"
              placeholder="0"
              keyboardType="number-pad"
            />
          </View>
          <View style={styles.number}>
            <FormTextField
              control={control}
              name={fieldArrayPath('lines', index, 'callHours')}
              label="Call hours"
              placeholder="0"
              keyboardType="decimal-pad"
            />
          </View>
        </View>
      )}
      <FormTextField
        control={control}
        name={fieldArrayPath('lines', index, 'notes')}
        label="Note (optional)"
        placeholder="Stayed 1 h past shift for a transfer"
        autoCapitalize="sentences"
      />
      <Button
        label="Remove"
        accessibilityLabel={`Remove: ${day}`}
        icon="remove-circle-outline"
        variant="dangerGhost"
        size="sm"
        onPress={onRemove}
      />
    </Fold>
  );
}

/**
 * What must not be signed unseen: that a shift is gone, or was called off and the user has yet to keep
 * or remove it.
 */
function useRemark({ shiftId = '' }: Pick<TimesheetLine, 'shiftId'>, isWithdrawn: boolean) {
  // Stays above the returns because hooks must run on each render, even for a withdrawn line or
  // one without a shift.
  const entry = useShiftEntry(shiftId);
  // Being gone outranks being called off, so a line has one remark at most.
  if (isWithdrawn) return 'No longer a shift of this assignment';
  return entry?.cancelled ? statusLabel(entry) : undefined;
}

/** What the row of a line says. Its hours are missing while they can't be read. */
function lineTexts(line: TimesheetLineForm, zone?: TimeZone) {
  const { start, end, stored } = line;
  if (!start || !end) {
    // The stored end is the midnight after the last day, so one millisecond is taken off to land
    // on that day. From midnight on 2 March to midnight on 4 March this gives 2 and 3 March; for a
    // single day both dates are equal and the Set keeps one.
    const lastDay = dateInZone(Date.parse(stored.end) - 1, zone);
    const days = [...new Set([dateInZone(stored.start, zone), lastDay])].map(dayText);
    return { day: days.join(' – '), details: 'Enter the times worked' };
  }
  const { hours, ...fields } = typedHours(line, { start, end });
  return {
    day: dayText(dateInZone(start, zone)),
    details: detailsText({ start, end, ...fields, notes: line.notes.trim() }, zone),
    hours,
  };
}

function typedHours(line: TimesheetLineForm, times: Pick<TimesheetLine, 'start' | 'end'>) {
  const hoursWorked = typedHoursWorked(line.hoursWorked);
  const breakMinutes = typedBreakMinutes(line.breakMinutes);
  // On call, the time not worked is derived from the length: 62 hours with 3.5 worked leave 58.5
  // on call. Text that can't be read counts as 0 here, so the details can still be shown while
  // typing.
  const fields = line.onCall
    ? callFields(times, hoursWorked ?? 0)
    : { breakMinutes: breakMinutes ?? 0, callHours: typedCallHours(line.callHours) ?? 0 };
  // Tells a real 0, which blank text also gives, from text that can't be read. Only the field that
  // the worked hours rest on is asked: hours worked for a shift on call, breaks for others.
  const isReadable = (line.onCall ? hoursWorked : breakMinutes) !== undefined;
  const hours = isReadable ? formatHours(lineWorkedHours({ ...times, ...fields })) : undefined;
  return { ...fields, hours };
}

/** The year stands in the title of the screen. */
function dayText(day: DateKey): string {
  return `${weekday(day)}, ${shortDate(day)}`;
}

function detailsText(
  line: Pick<TimesheetLine, 'start' | 'end' | 'breakMinutes' | 'callHours' | 'onCall' | 'notes'>,
  zone?: TimeZone,
): string {
  const { start, end, callHours, notes } = line;
  // For a shift on call the raw breakMinutes holds all the time not worked, 3720 for 62 idle
  // hours, so it isn't shown as a break directly.
  const breakMinutes = lineBreakMinutes(line);
  // Parts that don't apply are false or empty and get filtered out, so a shift without break, call
  // or note shows just its times.
  return [
    `${formatTime(start, zone)} – ${formatTime(end, zone)}`,
    breakMinutes > 0 && `${breakMinutes} min break`,
    callHours > 0 && hoursOnCall(callHours),
    notes,
  ]
    .filter(Boolean)
    .join(' · ');
}

type SummaryProps = {
  line: TimesheetLine;
  zone: TimeZone | undefined;
  isWithdrawn: boolean;
  isSigned: boolean;
};

/** A shift of a timesheet that is with the approver or signed. */
export function TimesheetLineSummary({ line, zone, isWithdrawn, isSigned }: SummaryProps) {
  // Worked out even for a signed line, as it holds a hook, but shown only until the timesheet is
  // signed.
  const remark = useRemark(line, isWithdrawn);
  return (
    <SectionRow
      label={dayText(dateInZone(line.start, zone))}
      detail={[detailsText(line, zone), !isSigned && remark].filter(Boolean).join(' · ')}
      value={formatHours(lineWorkedHours(line))}
    />
  );
}

const styles = StyleSheet.create({
  numbers: { flexDirection: 'row', gap: space.md },
  number: { flex: 1 },
});
