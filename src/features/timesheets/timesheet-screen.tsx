/*
 * Shows one stored timesheet and lets it be edited, signed by the approver, exported, reopened or
 * deleted. TimesheetScreen finds the record by the id in the path and mounts TimesheetEditor,
 * which calls useTimesheetEditor once and hands the editor to the parts below, so that they share
 * one form for the draft and one for the sign-off. The parts read values from the editor and call
 * its actions. A draft gets editable fields, any other status gets read-only lines, and the
 * sign-off card stays until the status is approved.
 */
import { Stack } from 'expo-router';
import { hoursOnCall } from '@/domain/billing/pay';
import { formatDateRange } from '@/domain/dates/format-dates';
import { pathTo } from '@/domain/paths';
import type { Timesheet } from '@/domain/records/timesheet';
import { formatHours, keepDots, plural } from '@/domain/text/phrases';
import { TIMESHEET_STATUS_LABELS } from '@/domain/timesheets/sign-off';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { SignatureImage } from '@/ui/components/signature-image';
import { confirmDelete, showDialog } from '@/ui/feedback/dialog';
import { showToast } from '@/ui/feedback/toast';
import { deleteUndoably } from '@/ui/feedback/undo';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { FormSegmented } from '@/ui/forms/form-choices';
import { FormSignaturePad } from '@/ui/forms/form-signature-pad';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { type } from '@/ui/theme/text-styles';
import { NamelessPdfNote } from '../reports/nameless-pdf-note';
import { TimesheetLineEditor, TimesheetLineSummary } from './timesheet-lines';
import { useTimesheetEditor, type TimesheetEditorState } from './use-timesheet-editor';

/** What was worked in one pay week, up to the approver's signature. */
export function TimesheetScreen() {
  const { id } = usePathParams<{ id: string }>();
  // The selector follows the list in the store, so a saved, approved or reopened record flows back
  // here and down to the editor.
  const stored = useStore(({ timesheets }) => findById(timesheets, id));
  // Leaving goes to the timesheets of the record's assignment, or to the shifts when the id finds
  // nothing, since there is then no assignmentId to build the path from.
  const leave = useLeave(stored ? pathTo('timesheets', stored.assignmentId) : pathTo('shifts'));
  // From here on the screen uses the record that useClosingRecord returns, not stored. The hook
  // stands above the early return because React needs the same hooks in the same order on each
  // render.
  const { record: timesheet, close } = useClosingRecord(stored, leave);
  if (!timesheet) return <RecordNotFound kind="timesheet" />;

  const remove = () => deleteUndoably('Timesheet', () => useStore.getState().deleteTimesheet(id));

  return (
    <TimesheetEditor
      // Each status has its own screen, which starts from what is stored.
      key={`${id}:${timesheet.status}`}
      timesheet={timesheet}
      onDelete={() => close(remove)}
    />
  );
}

/**
 * onDelete runs after the user has confirmed, so whoever passes it needs no question of its own.
 */
type EditorProps = { timesheet: Timesheet; onDelete: () => void };

/**
 * The timesheet prop is the stored record and decides status and signature, while the editor
 * carries what is typed, which may be ahead of it until a save.
 */
function TimesheetEditor({ timesheet, onDelete }: EditorProps) {
  const editor = useTimesheetEditor(timesheet);
  const { week, editable, blocker, dirty } = editor;
  // Goes by the signature itself and not the status, so both dialogs speak of a lost sign-off only
  // where there is one. A submitted timesheet without signOff gets no message when reopened.
  const isSigned = timesheet.signOff !== undefined;

  // Nothing changes until Reopen is pressed. Once the stored status is another one, the key given
  // to this component changes too, and React mounts it afresh with new forms.
  const askToReopen = () =>
    showDialog(
      'Reopen for edits?',
      isSigned
        ? 'The approver’s sign-off is cleared, since it covers the times as signed.'
        : undefined,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Reopen', onPress: editor.reopen },
      ],
    );
  // Without a signature the first entry is false and filter drops it, so the message is the
  // sentence about shifts alone. With one, the two sentences are joined by a space.
  const askToDelete = () =>
    confirmDelete(
      'Delete timesheet?',
      [
        isSigned && 'The approver’s sign-off is deleted with it.',
        'Shifts are kept; you can start this week again from them.',
      ]
        .filter(Boolean)
        .join(' '),
      onDelete,
    );

  // For a draft, Save draft stays disabled while the form has a blocker, whose text is then the
  // footer note, and also while nothing has changed. In any other status the blocker isn't shown,
  // as there are no draft fields in which to resolve it.
  return (
    <Screen
      footerNote={editable ? blocker : undefined}
      footer={
        editable ? (
          <Button
            label="Save draft"
            haptic="success"
            disabled={blocker !== undefined || !dirty}
            onPress={() => editor.save(() => showToast('Timesheet saved'))}
          />
        ) : (
          <Button
            label="Reopen for edits"
            icon="create-outline"
            variant="secondary"
            onPress={askToReopen}
          />
        )
      }
    >
      <Stack.Screen options={{ headerTitle: formatDateRange(week.from, week.to) }} />
      <Summary timesheet={timesheet} editor={editor} />
      {editable ? (
        <DraftFields editor={editor} />
      ) : (
        <SentLines timesheet={timesheet} editor={editor} />
      )}
      {timesheet.status === 'approved' ? null : <SignOffCard editor={editor} />}
      <Button
        label="Delete timesheet"
        icon="trash-outline"
        variant="dangerGhost"
        onPress={askToDelete}
      />
    </Screen>
  );
}

type Part = { editor: TimesheetEditorState };

/**
 * Passed to submit and approve, which hand it the reason when they can't go on.
 */
const refuse = (message: string) => showDialog('Can’t do that yet', message);

/** The hours at a glance, and the signature. */
function Summary({ timesheet, editor }: Part & { timesheet: Timesheet }) {
  // The totals follow the form while its lines can be read, so the title changes as a draft is
  // edited, before it is saved. Signature text and drawing come from the stored sign-off and are
  // absent without one.
  const { totals, signedText, signedDrawing, exportPdf } = editor;
  const { busy, run } = useBusyAction('dataExport');
  const assignment = useStore(({ assignments }) => findById(assignments, timesheet.assignmentId));
  // Entries that don't apply are false or undefined and are filtered out before joining. With 3
  // shifts, no call hours and 30 break minutes, callHours > 0 is false, so the line has just the
  // assignment's title, the shifts and the breaks. An assignment that isn't found leaves out its
  // title.
  const details = [
    assignment?.title,
    plural(totals.shifts, 'shift'),
    totals.callHours > 0 && hoursOnCall(totals.callHours),
    totals.breakMinutes > 0 && `${totals.breakMinutes} min breaks`,
  ];
  const status = TIMESHEET_STATUS_LABELS[timesheet.status];
  return (
    <Card title={`${status} · ${formatHours(totals.workedHours)} worked`}>
      <Text style={type.small}>{keepDots(details.filter(Boolean).join(' · '))}</Text>
      {signedDrawing ? (
        <SignatureImage
          signature={signedDrawing}
          accessibilityLabel={`Signature of ${timesheet.signOff?.name ?? 'the approver'}`}
        />
      ) : null}
      {signedText ? <Text style={type.small}>{signedText}</Text> : null}
      <Button
        label="Export PDF"
        icon="share-outline"
        variant="secondary"
        loading={busy !== null}
        onPress={() => void run('timesheetPdf', exportPdf)}
      />
      <NamelessPdfNote />
    </Card>
  );
}

/**
 * Edits go through control into the editor's form, not into the store. Mark submitted is not
 * disabled by a blocker: pressing it then calls refuse with the message, and otherwise the draft
 * is saved before it is submitted.
 */
function DraftFields({ editor }: Part) {
  // Lines are keyed by id but addressed by index. When the second of three is removed, the third
  // keeps its key, and with it its component state, while its index goes from 2 to 1, where the
  // form now holds it.
  const { control, values, zone, clockNote } = editor;
  return (
    <>
      <Section title="Shifts" footer={clockNote}>
        {values.lines.map((line, index) => (
          <TimesheetLineEditor
            key={line.id}
            control={control}
            index={index}
            line={line}
            zone={zone}
            isWithdrawn={editor.isWithdrawn(line)}
            onRemove={() => editor.removeLine(index)}
          />
        ))}
        <SectionRow
          label="Add missing shifts"
          tone="action"
          onPress={() => showToast(editor.addMissingShifts())}
        />
      </Section>
      <FormTextField
        control={control}
        name="approverName"
        label="Approver name"
        placeholder="Medical director or charge nurse"
        autoCapitalize="words"
      />
      <FormTextField
        control={control}
        name="approverEmail"
        label="Approver email (optional)"
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
      />
      <FormTextField control={control} name="notes" label="Notes" multiline />
      <Button
        label="Mark submitted"
        icon="paper-plane-outline"
        variant="secondary"
        onPress={() => editor.submit(refuse)}
      />
    </>
  );
}

/** What the approver has before them, or has signed. */
function SentLines({ timesheet, editor }: Part & { timesheet: Timesheet }) {
  const { lines, approverName, approverEmail } = timesheet;
  // Either part may be missing, and a lone one gets no dot. With neither, the approver note is
  // dropped as a whole, and the clock note, if there is one, stands alone.
  const approver = [approverName, approverEmail].filter(Boolean).join(' · ');
  const notes = [editor.clockNote, approver && `Approver: ${approver}`];
  return (
    <Section title="Shifts" footer={notes.filter(Boolean).join('\n')}>
      {lines.map((line) => (
        <TimesheetLineSummary
          key={line.id}
          line={line}
          zone={editor.zone}
          isWithdrawn={editor.isWithdrawn(line)}
          isSigned={timesheet.status === 'approved'}
        />
      ))}
    </Section>
  );
}

/**
 * SignOffCard compares the chosen method with 'drawn', so that value must stay the same in both
 * places. The const assertion keeps the values as literal types instead of plain strings.
 */
const METHODS = [
  { value: 'typed', label: 'Type name' },
  { value: 'drawn', label: 'Draw signature' },
] as const;

/** What the approver fills in, with the phone in their hand. */
function SignOffCard({ editor }: Part) {
  // signBlocker disables the button, and its text is shown beneath to say why. It holds the
  // shifts-ahead note or else the first issue of the sign-off form. What is wrong in the draft
  // itself is reported by approve through refuse instead.
  const { statement, signControl, signMethod, signBlocker, canDraw } = editor;
  const isDrawn = signMethod === 'drawn';
  const what = isDrawn ? 'name, drawn signature' : 'typed name';
  return (
    <Card
      title="Approver sign-off"
      footer={`Hand the phone to the approver. Their ${what} and the time are saved with the timesheet.`}
    >
      <Text style={type.body}>{keepDots(statement)}</Text>
      {canDraw ? (
        <FormSegmented
          control={signControl}
          name="method"
          accessibilityLabel="How the approver signs"
          options={METHODS}
        />
      ) : null}
      <FormTextField
        control={signControl}
        name="name"
        label={isDrawn ? 'Approver’s printed name' : 'Approver types their name'}
        autoCapitalize="words"
        autoCorrect={false}
      />
      <FormTextField
        control={signControl}
        name="title"
        label="Title (optional)"
        placeholder="Medical director"
        autoCapitalize="words"
      />
      {isDrawn ? (
        <FormSignaturePad
          control={signControl}
          name="signature"
          accessibilityLabel="Approver signature pad"
        />
      ) : null}
      <FormSwitch
        control={signControl}
        name="attested"
        label="I confirm these times are accurate"
      />
      <Button
        label="Sign and approve"
        icon="checkmark-done-outline"
        disabled={signBlocker !== undefined}
        onPress={() => editor.approve(refuse)}
      />
      {signBlocker ? <Text style={type.small}>{signBlocker}</Text> : null}
    </Card>
  );
}
