/*
 * Holds the four cards of the offer form: facility, pay, schedule and costs. They keep no state of
 * their own; all get the same form state, bind their fields to its control by name and show its
 * errors by those names. Some fields come and go with the current values, and the parsing of the
 * form follows similar conditions, so a change to what is asked here needs a look at
 * offerInputFromForm as well.
 */
import { View } from 'react-native';
import type { OfferTravelMode } from '@/domain/records/offer';
import type { PayUnit } from '@/domain/records/pay-terms';
import { Text } from '@/platform/text';
import { Card } from '@/ui/components/card';
import { Divided } from '@/ui/components/divided';
import type { ChoiceOption } from '@/ui/components/segmented';
import { FieldError } from '@/ui/forms/field-error';
import { FormSegmented } from '@/ui/forms/form-choices';
import { FormDateField } from '@/ui/forms/form-date-field';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';
import type { OfferForm } from './offer-form';
import type { OfferFormState } from './use-offer-form';

// The form of an offer, in the order in which recruiters tell of one.

type Props = { form: OfferFormState };

/**
 * The state may be longer than its code, since a name such as "texas" is read as TX. Agency and
 * city show no error: any text will do, and a blank one is left out of the offer.
 */
export function FacilityCard({ form: { control, errors } }: Props) {
  return (
    <Card title="Facility">
      <FormTextField
        control={control}
        name="facility"
        label="Facility"
        placeholder="Lakeside Medical Center"
        autoCapitalize="words"
        error={errors.facility}
      />
      <FormTextField
        control={control}
        name="agency"
        label="Agency (optional)"
        autoCapitalize="words"
      />
      <FormTextField
        control={control}
        name="location"
        label="City (optional)"
        placeholder="Austin, TX"
        autoCapitalize="words"
      />
      <FormTextField
        control={control}
        name="state"
        label="State (optional)"
        placeholder="TX"
        autoCapitalize="characters"
        maxLength={20}
        error={errors.state}
      />
    </Card>
  );
}

/**
 * The values are those of PayUnit and are stored as they stand; the labels are free to change.
 */
const PAY_UNITS: readonly ChoiceOption<PayUnit>[] = [
  { value: 'hour', label: 'Per hour' },
  { value: 'shift', label: 'Per shift' },
  { value: 'day', label: 'Per day' },
];

/**
 * The call rate is asked for once call hours are typed, and spaces alone don't count. Clearing the
 * hours hides the field but leaves its value in the form: a rate above zero is still saved with
 * the offer, while one that is negative is dropped, since its error could not be seen.
 */
export function PayCard({ form: { control, errors, values } }: Props) {
  return (
    <Card title="Pay">
      <FormSegmented
        control={control}
        name="unit"
        accessibilityLabel="Pay unit"
        options={PAY_UNITS}
      />
      <FormMoneyField
        control={control}
        name="rateCents"
        label="Rate"
        placeholder="250"
        error={errors.rateCents}
      />
      <FormMoneyField
        control={control}
        name="stipendCents"
        label="Stipends and bonuses (optional)"
        error={errors.stipendCents}
      />
      <FormTextField
        control={control}
        name="callHours"
        label="Call or overtime hours (optional)"
        keyboardType="decimal-pad"
        error={errors.callHours}
      />
      {values.callHours.trim() ? (
        <FormMoneyField
          control={control}
          name="callRateCents"
          label="Call rate per hour"
          error={errors.callRateCents}
        />
      ) : null}
    </Card>
  );
}

/**
 * A change of the first day also calls moveLastDay, so the last day can follow it. The error of
 * the last day has a line of its own below both dates.
 */
export function ScheduleCard({ form: { control, errors, moveLastDay } }: Props) {
  // With large text the two short fields stand one above the other. The equal shares of the width
  // apply just to the pair side by side.
  const large = useLargeText();
  return (
    <Card title="Schedule">
      <FormDateField control={control} name="startDate" label="First day" onChange={moveLastDay} />
      <FormDateField control={control} name="endDate" label="Last day" />
      <FieldError error={errors.endDate} />
      <View style={large ? styles.stack : styles.pair}>
        <View style={!large && styles.half}>
          <FormTextField
            control={control}
            name="shiftCount"
            label="Shifts"
            keyboardType="number-pad"
            error={errors.shiftCount}
          />
        </View>
        <View style={!large && styles.half}>
          <FormTextField
            control={control}
            name="shiftHours"
            label="Hours each"
            keyboardType="decimal-pad"
            error={errors.shiftHours}
          />
        </View>
      </View>
      <FormTextField
        control={control}
        name="shiftStartTime"
        label="Shift start (24 h)"
        placeholder="07:00"
        keyboardType="numbers-and-punctuation"
        error={errors.shiftStartTime}
      />
    </Card>
  );
}

const TRAVEL_MODES: readonly ChoiceOption<OfferTravelMode>[] = [
  { value: 'fly', label: 'Fly' },
  { value: 'drive', label: 'Drive' },
];

/**
 * Ties a switch to the amount that is asked for when it is off. The value of covered becomes part
 * of a field name, as in "covered.lodging", and quote is both the name of the money field and the
 * key of its error, so both must match the form's fields.
 */
type QuotedCost = {
  readonly covered: keyof OfferForm['covered'];
  readonly label: string;
  readonly quote: 'airfareCents' | 'lodgingNightlyCents' | 'rentalDailyCents' | 'malpracticeCents';
  readonly quoteLabel: string;
  /** What a blank one counts as. */
  readonly placeholder?: string;
};

/**
 * Shown in a blank amount, to tell that blank doesn't mean free.
 */
const FROM_HISTORY = 'Estimate from history';

/**
 * Malpractice has no placeholder, and its label isn't marked as optional, unlike the other three.
 * The order is that of the switches on the card.
 */
const COSTS: readonly QuotedCost[] = [
  {
    covered: 'travel',
    label: 'Travel paid',
    quote: 'airfareCents',
    quoteLabel: 'Round-trip airfare (optional)',
    placeholder: FROM_HISTORY,
  },
  {
    covered: 'lodging',
    label: 'Housing paid',
    quote: 'lodgingNightlyCents',
    quoteLabel: 'Lodging per night (optional)',
    placeholder: FROM_HISTORY,
  },
  {
    covered: 'rentalCar',
    label: 'Rental car paid',
    quote: 'rentalDailyCents',
    quoteLabel: 'Rental car per day (optional)',
    placeholder: FROM_HISTORY,
  },
  {
    covered: 'malpractice',
    label: 'Malpractice covered',
    quote: 'malpracticeCents',
    quoteLabel: 'Your malpractice cost',
  },
];

/** Who pays for what, and what the user would pay for the rest. */
export function CostsCard({ form: { control, errors, values } }: Props) {
  // Who drives needs no rental car, so that entry is dropped, and travel asks for miles in place
  // of airfare. Say the user drives and nothing is covered: the card asks for miles, lodging and
  // malpractice. Parsing leaves out the airfare and the rental quote in the same case, so amounts
  // typed before the switch to driving stay in the form but don't reach the offer.
  const drives = values.travelMode === 'drive';
  const asked = COSTS.filter(({ covered }) => covered !== 'rentalCar' || !drives);
  return (
    <Card title="Costs">
      <FormSegmented
        control={control}
        name="travelMode"
        accessibilityLabel="Getting there"
        options={TRAVEL_MODES}
      />
      <Divided>
        {asked.map(({ covered, label, quote, quoteLabel, placeholder }) => (
          <View key={covered} style={styles.stack}>
            <FormSwitch control={control} name={`covered.${covered}`} label={label} />
            {values.covered[covered] ? null : covered === 'travel' && drives ? (
              <FormTextField
                control={control}
                name="driveMiles"
                label="One-way miles from home"
                placeholder="350"
                keyboardType="decimal-pad"
                error={errors.driveMiles}
              />
            ) : (
              <FormMoneyField
                control={control}
                name={quote}
                label={quoteLabel}
                placeholder={placeholder}
                error={errors[quote]}
              />
            )}
          </View>
        ))}
      </Divided>
      <Text style={type.small}>
        Blank costs use your past receipts, then GSA per diem, the IRS mileage rate or rough
        defaults.
      </Text>
    </Card>
  );
}

/**
 * The stack serves twice: for each cost with its field, and for the shift fields in large text.
 */
const styles = themedStyles(() => ({
  stack: { gap: space.md },
  pair: { flexDirection: 'row', gap: space.md },
  half: { flex: 1 },
}));
