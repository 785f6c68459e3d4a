/*
 * Lets the user edit the list of open date ranges as one field of the profile form. The card holds
 * no state of its own: each edit builds a new array and hands it to change, and the form passes
 * the new list back as ranges. A row knows just its own range and reports a whole new one, which
 * the card puts in the old one's place.
 */
import { View } from 'react-native';
import { dateKeyToDate, toDateKey } from '@/domain/dates/local-dates';
import type { OpenRange } from '@/domain/records/availability-profile';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { DateField } from '@/ui/forms/date-field';
import { FieldLabel } from '@/ui/forms/field-label';
import { useFormPick } from '@/ui/forms/use-form-pick';
import { todayKey } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import type { ProfileFields, ProfileForm } from './profile-form';
import { rangesFromCalendar, type ProfileFormState } from './use-profile-form';

/** When the user is open to work. */
export function OpenDatesCard({ control }: Pick<ProfileFormState, 'control'>) {
  const {
    value: ranges,
    change,
    review,
  } = useFormPick<ProfileForm, ProfileFields, readonly OpenRange[], OpenRange[]>({
    control,
    name: 'openRanges',
  });
  // Finds the old range by object identity, so of two separate ranges with equal dates only the
  // one that was touched is swapped. It must therefore get an object from the current list, not a
  // copy.
  const replace = (old: OpenRange, range: OpenRange) =>
    change(ranges.map((other) => (other === old ? range : other)));
  // Starts where the last range in the list ends, or today when the list is empty. After
  // 2026-03-02 to 2026-03-06 the new range is 2026-03-06 to 2026-03-06, a single day that is valid
  // as it stands.
  const add = () => {
    const day = ranges.at(-1)?.to ?? todayKey();
    change([...ranges, { from: day, to: day }]);
  };
  // Replaces the whole list, including ranges that were entered by hand.
  const fillFromCalendar = () => change(rangesFromCalendar());
  return (
    <Card
      title="When you’re open"
      action={{ label: 'Fill from calendar', onPress: fillFromCalendar }}
      footer="Shifts and time off inside these dates are left out automatically."
    >
      {review ? <FieldLabel label="Suggested from your calendar" review={review} /> : null}
      {ranges.length === 0 ? (
        <Text style={type.small}>
          No open dates yet. Add a range, or fill them from the gaps in your calendar.
        </Text>
      ) : null}
      {ranges.map((range, index) => (
        <RangeFields
          key={index}
          range={range}
          number={index + 1}
          onChange={(changed) => replace(range, changed)}
          onRemove={() => change(ranges.filter((other) => other !== range))}
        />
      ))}
      <Button label="Add dates" icon="add" variant="secondary" size="md" onPress={add} />
    </Card>
  );
}

type RangeProps = {
  range: OpenRange;
  /** Counted from 1. */
  number: number;
  onChange: (range: OpenRange) => void;
  onRemove: () => void;
};

/**
 * The two dates are treated differently. A first day past the last one moves the last along, while
 * a last day before the first is passed on unchanged and shows the error, which leaves the choice
 * to the user.
 */
function RangeFields({ range: { from, to }, number, onChange, onRemove }: RangeProps) {
  // With 2026-03-02 to 2026-03-05, picking March 10 gives March 10 to March 10, and picking March
  // 4 keeps March 5 as the end. Year-month-day keys sort as strings in date order, so no dates
  // need to be parsed.
  const pickFirst = (date: Date) => {
    const first = toDateKey(date);
    onChange({ from: first, to: first > to ? first : to });
  };
  return (
    <View style={styles.range}>
      <View style={styles.dates}>
        <View style={styles.date}>
          <DateField label="From" value={dateKeyToDate(from)} onChange={pickFirst} />
        </View>
        <View style={styles.date}>
          <DateField
            label="To"
            value={dateKeyToDate(to)}
            onChange={(date) => onChange({ from, to: toDateKey(date) })}
            error={to < from ? 'The last open day must be on or after the first.' : undefined}
          />
        </View>
      </View>
      <View style={styles.remove}>
        <Button
          label="Remove"
          accessibilityLabel={`Remove open dates ${number}`}
          icon="trash-outline"
          variant="dangerGhost"
          size="sm"
          onPress={onRemove}
        />
      </View>
    </View>
  );
}

const styles = themedStyles(() => ({
  range: { gap: space.xs },
  dates: { flexDirection: 'row', flexWrap: 'wrap', gap: space.md },
  // Side by side only where both dates have room.
  date: { flexGrow: 1, flexBasis: 200 },
  remove: { alignItems: 'flex-end' },
}));
