/*
 * Puts together the screen of one shift, whose id comes from the path. The shift is looked up
 * twice, as a calendar entry and as the stored record, and the screen needs both: they travel as
 * one `Subject` through `useClosingRecord` to the summary and the details. The cards for receipts
 * and mileage get the id alone and do their own reading. Nothing is edited here: the header and
 * some rows lead to the editor instead.
 */
import { Stack, useRouter } from 'expo-router';
import { View } from 'react-native';
import { hospitalOfShift } from '@/domain/assignments/shift-hospital';
import { expectedShiftPay } from '@/domain/billing/priced-shifts';
import { pathTo } from '@/domain/paths';
import { stateOfAddress } from '@/domain/places/locations';
import type { Shift } from '@/domain/records/shift';
import type { CalendarEntry } from '@/domain/shifts/calendar-entries';
import { shiftHours } from '@/domain/shifts/shift-details';
import { formatHours } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { selectWorkRecords } from '@/store/income-selectors';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { HeaderButton } from '@/ui/components/header-button';
import { Icon } from '@/ui/components/icon';
import { ListRow } from '@/ui/components/list-row';
import { NotesCard } from '@/ui/components/notes-card';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { entrySpan } from '@/ui/format/spans';
import { useClosingRecord } from '@/ui/navigation/use-closing-record';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { SHIFT_TYPE_META } from '../calendar/entry-looks';
import { useShiftEntry } from '../calendar/use-calendar-entries';
import { PastShiftNoticeBanner } from '../review/past-shift-notices';
import { ShiftReviewBanner, useShiftSourceLabel } from '../review/shift-review-banner';
import { payNote, PayRow } from './pay-row';
import { ShiftMileageCard, ShiftReceiptsCard } from './shift-cards';

/**
 * One shift in two forms. The entry tells how it stands in the calendar (its type, whether it is
 * cancelled or lasts all day), the record what was stored, such as title, notes and location.
 */
type Subject = { readonly shift: Shift; readonly entry: CalendarEntry };

/** One shift: when and where it is, what it pays, and what was spent for it. */
export function ShiftDetailScreen() {
  const { id = '' } = usePathParams<{ id: string }>();
  const leave = useLeave(pathTo('shifts'));
  const entry = useShiftEntry(id);
  const stored = useStore(({ shifts }) => findById(shifts, id));
  // With either half missing there is no subject to hand over, so the parts below never have to
  // deal with an entry without its record. `close` goes to the review banner, which calls it once
  // the shift was removed there.
  const { record: subject, close } = useClosingRecord<Subject>(
    entry && stored && { shift: stored, entry },
    leave,
  );

  // Comes after all hooks, and narrows `subject` for everything below it. The "Edit" button is
  // thereby set up only for a shift that was found.
  if (!subject) return <RecordNotFound kind="shift" />;

  return (
    <Screen>
      <Stack.Screen
        options={{
          headerRight: () => (
            <HeaderButton
              label="Edit"
              hint="Opens the shift editor"
              href={pathTo('shift', id, 'edit')}
            />
          ),
        }}
      />
      <ShiftReviewBanner entry={subject.entry} onRemoved={() => close()} />
      <PastShiftNoticeBanner shiftId={id} />
      <Summary {...subject} />
      <Details {...subject} />
      <NotesCard notes={subject.shift.notes} />
      <ShiftReceiptsCard shiftId={id} />
      <ShiftMileageCard shiftId={id} />
    </Screen>
  );
}

function Summary({ shift, entry }: Subject) {
  const today = useToday();
  const kind = entry.shiftType && SHIFT_TYPE_META[entry.shiftType];
  // A shift of whole days has no hours worth telling, so it shows its type at most.
  const facts = [kind?.label, entry.allDay ? undefined : formatHours(shiftHours(shift))];
  // Missing facts are dropped before joining, so the dot stands only between two of them. With
  // neither, the text is empty and the whole line is left out.
  const text = facts.filter(Boolean).join(' · ');
  return (
    <Card>
      <View style={styles.summary}>
        <Text accessibilityRole="header" style={[type.h2, entry.cancelled && styles.cancelled]}>
          {shift.title}
        </Text>
        {text ? (
          <View style={styles.kind}>
            {kind ? <Icon name={kind.icon} size={16} color={colors.muted} /> : null}
            <Text style={type.small}>{text}</Text>
          </View>
        ) : null}
        <Text style={styles.span}>{entrySpan(entry, today)}</Text>
      </View>
    </Card>
  );
}

function Details({ shift }: Subject) {
  const router = useRouter();
  const records = useStore(selectWorkRecords);
  const { assignments, hospitals } = records;
  const source = useShiftSourceLabel(shift);
  // Undefined both for a shift without an assignment and for one whose assignment can't be found.
  // The row then says "No assignment", and a tap opens the editor, where one can be chosen.
  const assignment = findById(assignments, shift.assignmentId);
  const hospital = hospitalOfShift(shift, { assignments, hospitals });
  // Taxes go by the state of the shift itself, which may be elsewhere than its hospital.
  const place = stateOfAddress(shift.location) ? shift.location : hospital?.location;
  // A location without a state, such as "Floor 4", gives way to the address of the hospital, and
  // comes back if the hospital has none. Without a hospital the location serves as the title of
  // the row, so the subtitle is left out, as it is when it would only repeat the hospital's name.
  const where = place || shift.location;
  const edit = () => router.push(pathTo('shift', shift.id, 'edit'));
  // Worked out once for both the note under the card and the pay row, so that the two can't
  // disagree.
  const pay = expectedShiftPay(shift, records);
  return (
    <Card mode="list" footer={payNote(pay)}>
      <ListRow
        icon="business-outline"
        readOnly
        title={hospital?.name ?? (shift.location || 'No hospital')}
        subtitle={hospital && where !== hospital.name ? where : undefined}
      />
      <ListRow
        icon="briefcase-outline"
        title={assignment?.title ?? 'No assignment'}
        subtitle="Assignment"
        onPress={assignment ? () => router.push(pathTo('assignment', assignment.id)) : edit}
      />
      <ListRow
        icon={shift.source === 'manual' ? 'create-outline' : 'calendar-outline'}
        readOnly
        title="Source"
        subtitle={source}
      />
      <PayRow estimate={pay} onEdit={edit} />
    </Card>
  );
}

/**
 * Given as a function, so that the colors are read when the styles are made and not when this
 * module loads.
 */
const styles = themedStyles(() => ({
  summary: { gap: space.xs },
  cancelled: { color: colors.muted, textDecorationLine: 'line-through' },
  span: { ...type.body, fontWeight: '600' },
  kind: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
}));
