/*
 * Shows one assignment for creating or editing, with what surrounds it: timesheets, close-out,
 * invoices, shifts and receipts. The outer component turns the route's id into a stored record, or
 * into none for a new assignment, and hands the inner editor its starting values and what to do
 * after saving or deleting. The editor keeps the typed values in a form and works out pay,
 * expected earnings and notes from them together with the stored records, so the cards show the
 * effect of an edit before it is saved. Cards that need a stored record are left out while a new
 * assignment is being made.
 */
import { Stack, useRouter } from 'expo-router';
import { useMemo, useState } from 'react';
import { startForShift, type AssignmentStart } from '@/domain/assignments/assignment-start';
import { leftOutNotes } from '@/domain/billing/invoice-doubts';
import { effectivePay, hasRate } from '@/domain/billing/pay';
import { expectedPay } from '@/domain/billing/priced-shifts';
import type { RateSince } from '@/domain/billing/raises';
import { movedLastDay } from '@/domain/dates/calendar-days';
import { pathTo } from '@/domain/paths';
import type { Assignment } from '@/domain/records/assignment';
import { takesPlace } from '@/domain/shifts/confirmation';
import type { DateKey } from '@/domain/values/date-key';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { isValidDateKey } from '@/domain/values/valid-date-key';
import { selectWorkRecords } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { confirmDelete } from '@/ui/feedback/dialog';
import { deleteUndoably } from '@/ui/feedback/undo';
import { ASSIGNMENT_STATUS_META } from '@/ui/format/badges';
import { FormDateField } from '@/ui/forms/form-date-field';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';
import {
  CredentialGapsCard,
  useAssignmentCredentialGaps,
} from '../credentials/credential-gaps-card';
import { InvoicesCard } from '../invoices/invoices-card';
import { openInvoice } from '../invoices/open-invoice';
import { useActiveShifts } from '../shifts/use-shifts';
import { MissingReceiptsOf } from '../statements/missing-receipts';
import { AssignmentDetails } from './assignment-details';
import { lostWithAssignmentText, payAsEdited } from './assignment-edit';
import { AssignmentHeading } from './assignment-heading';
import { AssignmentShifts } from './assignment-shifts';
import { HospitalPicker } from './hospital-fields';
import { PayCard } from './pay-card';
import { assignmentPayFromForm } from './pay-form';
import { useAssignmentForm } from './use-assignment-form';
import { useAssignmentWork, useCloseoutSummary } from './use-assignments';

/**
 * `id` is a stored assignment's id or the word `new`. The others only matter for how the form
 * opens: `startDate` and `shiftId` set its dates, and `field=rate` puts the focus on the rate.
 */
type Params = { id: string; startDate?: string; shiftId?: string; field?: string };

/** Adds an assignment, or changes one. */
export function AssignmentScreen() {
  const { id, startDate, shiftId, field } = usePathParams<Params>();
  const leave = useLeave(pathTo('shifts'));
  const stored = useStore(({ assignments }) => findById(assignments, id));
  const { record: assignment, close } = useClosingRecord(stored, leave);
  const start = useStart(startDate, shiftId);

  // A missing record is normal for `new` and an error for every other id. This return has to stay
  // below the hooks, which must run in the same order on each render.
  if (!assignment && id !== 'new') return <RecordNotFound kind="assignment" />;

  // The warning is built from the store as it is when the button is pressed, so it needs no
  // subscription. The removal itself runs inside `close`, and only once the user has confirmed.
  const askToRemove = (deleted: Assignment) =>
    confirmDelete('Delete assignment?', lostWithAssignmentText(deleted, useStore.getState()), () =>
      close(() => remove(deleted.id)),
    );

  return (
    <>
      <Stack.Screen options={{ title: assignment ? 'Assignment' : 'New assignment' }} />
      <AssignmentEditor
        assignment={assignment}
        start={start}
        focusRate={field === 'rate'}
        onSaved={() => leave()}
        onDelete={assignment && (() => askToRemove(assignment))}
      />
    </>
  );
}

function remove(assignmentId: Id): void {
  deleteUndoably('Assignment', () => useStore.getState().deleteAssignment(assignmentId));
}

/** A new assignment begins on the day asked for, or on that of the shift that it is made for. */
function useStart(asked = '', shiftId?: Id): AssignmentStart {
  const today = useToday();
  // The initializer runs on the first render only, so the start stays fixed while the screen is
  // open. A passing midnight or a change to the shift does not alter the defaults under the user's
  // hands.
  const [start] = useState(() => {
    const records = useStore.getState();
    // The day comes from a route parameter and can be any text. An invalid one counts as not asked
    // for.
    const askedDay = isValidDateKey(asked) ? asked : undefined;
    const shift = findById(records.shifts, shiftId);
    // A shift id that finds nothing in the store falls back to the plain start: the asked day if
    // it was valid, or else today.
    return shift ? startForShift(shift, records, askedDay) : { startDate: askedDay ?? today };
  });
  return start;
}

type EditorProps = {
  /**
   * Undefined while a new assignment is being made.
   */
  assignment: Assignment | undefined;
  start: AssignmentStart;
  /** Whether the user has come to enter the rate. */
  focusRate: boolean;
  onSaved: () => void;
  /**
   * Without it, no delete button is shown.
   */
  onDelete?: () => void;
};

function AssignmentEditor(props: EditorProps) {
  const { assignment, start, focusRate, onSaved, onDelete } = props;
  const router = useRouter();
  const editor = useAssignmentForm(assignment, start);
  const { control, values, issues, hospital } = editor;
  const credentialGaps = useAssignmentCredentialGaps(values, hospital);

  const report = useCloseoutSummary(assignment?.id)?.report;
  // A new assignment has no id and so no report, which counts as nothing spent.
  const spentCents = report?.totals.allCents ?? 0;
  const allShifts = useActiveShifts();
  // The first check matters for a new assignment: its id is undefined, and so is that of a shift
  // without an assignment. Comparing alone would list all those loose shifts here.
  const shifts = useMemo(
    () => allShifts.filter(({ assignmentId }) => assignmentId && assignmentId === assignment?.id),
    [allShifts, assignment?.id],
  );
  const records = useStore(selectWorkRecords);
  const today = useToday();
  // The typed pay is merged with the stored records, since a changed rate may leave an earlier one
  // in force for past days. A new assignment has no such past, so its form alone decides.
  const { ownPay, isRaise } = useMemo(() => {
    const own = assignmentPayFromForm(values.pay);
    if (!assignment) return { ownPay: own, isRaise: false };
    const paySince = (since: RateSince) =>
      payAsEdited(records, assignment.id, { own, hospital, since, endDate: values.endDate });
    return {
      ownPay: paySince(values.rateSince),
      isRaise: paySince(values.rateSince || today)?.earlier !== undefined,
    };
  }, [assignment, hospital, records, today, values.endDate, values.pay, values.rateSince]);
  const stored = useAssignmentWork(assignment?.id);
  // The stored work is reckoned again with the pay and hospital from the form, so the totals
  // follow the typing. Other unsaved fields, such as the title, are not put in. Without stored
  // work there are no shifts to count, and the result is zero.
  const { expected, leftOut } = useMemo(() => {
    if (!stored) return { expected: { shifts: 0, cents: 0 }, leftOut: [] };
    const work = { ...stored, assignment: { ...stored.assignment, pay: ownPay }, hospital };
    return { expected: expectedPay(work), leftOut: leftOutNotes(work) };
  }, [hospital, ownPay, stored]);

  // The hospital's terms are taken into account too, so an assignment without pay of its own need
  // not be unpaid.
  const isPaid = hasRate(effectivePay(ownPay, hospital?.pay));
  // On a phone, the button below shows long before the rate does.
  const unpaidNote = isPaid || isRaise ? undefined : 'Without a rate, no pay is counted.';

  // Read during render because the form library tracks only the state that a render has read.
  const { isDirty } = editor.form.formState;
  /** An invoice is reckoned with the terms as they are saved, so what was typed here is saved first. */
  const openInvoiceOf = (stored: Assignment) => (invoiceId: Id) => {
    const open = () => openInvoice({ assignment: stored, invoice: { id: invoiceId } });
    // Unlike the Save button, this does not leave the screen, so the form lives on after the save
    // and must not keep an answer that has been used.
    const openSaved = () => {
      // It was the answer for the rate that is stored by now.
      editor.form.setValue('rateSince', '');
      open();
    };
    // With issues the form can't be saved, so the invoice opens on the stored terms and the typing
    // stays unsaved.
    if (isDirty && issues.length === 0) editor.save(openSaved)();
    else open();
  };

  /** The end moves with the start, unless it is known and still fits. */
  const moveEnd = (startDate: DateKey) => {
    const isKnown = assignment || start.shiftId || editor.form.getFieldState('endDate').isTouched;
    // Date keys compare as text in calendar order. A stored assignment that ends on 2026-03-28
    // keeps its end when the start moves to 2026-03-10, but not when it moves to 2026-03-30.
    if (isKnown && values.endDate >= startDate) return;
    // This marks the end as dirty but not as touched, so in a new assignment it goes on following
    // later changes of the start.
    editor.form.setValue('endDate', movedLastDay(startDate, values), { shouldDirty: true });
  };

  // The footer has room for one note: the first issue goes before the one about a missing rate.
  // Saving is blocked by an issue, but not by a missing rate.
  return (
    <Screen
      footerNote={issues[0]?.message ?? unpaidNote}
      footer={
        <Button
          label={assignment ? 'Save' : 'Create assignment'}
          disabled={issues.length > 0}
          haptic="success"
          onPress={editor.save(onSaved)}
        />
      }
    >
      {assignment ? (
        <AssignmentHeading
          assignment={assignment}
          shifts={shifts.filter(takesPlace).length}
          expectedCents={expected.cents}
          spentCents={spentCents}
        />
      ) : null}
      {assignment ? (
        <Card>
          <ListRow
            icon="time-outline"
            title="Timesheets"
            subtitle="Weekly hours with approver sign-off"
            onPress={() => router.push(pathTo('timesheets', assignment.id))}
          />
          <ListRow
            icon="checkmark-done-outline"
            title={assignment.status === 'active' ? 'Close out' : 'Reimbursement'}
            subtitle={ASSIGNMENT_STATUS_META[assignment.status].label}
            onPress={() => router.push(pathTo('closeout', assignment.id))}
          />
        </Card>
      ) : null}
      <HospitalPicker editor={editor} />
      {/* Before a new one has a name, a warning would be the first that a new user reads. */}
      {hospital?.name.trim() ? (
        <CredentialGapsCard
          gaps={credentialGaps}
          onAddState={values.hospitalMode === 'pick' ? editor.editHospital : undefined}
        />
      ) : null}
      <FormDateField control={control} name="startDate" label="Start date" onChange={moveEnd} />
      <FormDateField control={control} name="endDate" label="End date" />
      <PayCard
        editor={editor}
        focusRate={focusRate}
        isRaise={isRaise}
        earlier={ownPay?.earlier}
        defaults={hospital?.pay}
        defaultPayer={hospital?.agency?.trim() || hospital?.name.trim()}
        expected={expected}
        leftOut={leftOut}
      />
      {assignment ? (
        <InvoicesCard
          assignmentId={assignment.id}
          pay={ownPay}
          onOpen={openInvoiceOf(assignment)}
        />
      ) : null}
      <AssignmentDetails editor={editor} report={report} />
      {assignment ? (
        <>
          <AssignmentShifts assignment={assignment} shifts={shifts} spentCents={spentCents} />
          <MissingReceiptsOf assignment={assignment} />
        </>
      ) : null}
      {onDelete ? (
        <Button
          label="Delete assignment"
          icon="trash-outline"
          variant="dangerGhost"
          onPress={onDelete}
        />
      ) : null}
    </Screen>
  );
}
