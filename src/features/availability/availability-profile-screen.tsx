/*
 * Lets a physician describe the work they want and shows what recruiters would see of it. One form
 * state feeds the whole screen: the field cards get its control and write through it, while the
 * preview card draws the public profile that the form derives. Review marks are handed down
 * through a provider around the screen instead of through each card. Whether the profile is shared
 * is read from the store, not from the form. The choices in the fields come from the domain's
 * value lists and label tables.
 */
import { useRouter } from 'expo-router';
import { View } from 'react-native';
import {
  BOARD_STATUS_LABELS,
  CONTACT_PREFERENCE_LABELS,
  describePublicProfile,
  SHIFT_TIME_LABELS,
  SPECIALTY_LABELS,
  TRAVEL_RANGE_LABELS,
} from '@/domain/availability/profile-texts';
import type { PublicAvailabilityProfile } from '@/domain/availability/public-profile';
import { pathTo } from '@/domain/paths';
import { parseUsState } from '@/domain/places/locations';
import {
  BOARD_STATUSES,
  CONTACT_PREFERENCES,
  SHIFT_LENGTHS,
  SHIFT_TIMES,
  SPECIALTIES,
  TRAVEL_RANGES,
} from '@/domain/records/availability-profile';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { Icon } from '@/ui/components/icon';
import { InfoNote } from '@/ui/components/info-note';
import { Screen } from '@/ui/components/screen';
import { FormReviewProvider } from '@/ui/forms/field-review';
import { FormChoiceChips, FormMultiChips, FormSegmented } from '@/ui/forms/form-choices';
import { FormMoneyField } from '@/ui/forms/form-money-field';
import { FormTokenField } from '@/ui/forms/form-token-field';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { OpenDatesCard } from './open-dates-card';
import { useProfileForm, type ProfileFormState } from './use-profile-form';
import { VisibilityCard } from './visibility-card';

/**
 * Pairs each value with its label and keeps the order of the values, which is the order in which
 * the choices appear. The label table is keyed by the same type as the values, so a value without
 * a label is a type error and not a blank choice.
 */
function optionsOf<Value extends string>(
  values: readonly Value[],
  labels: Readonly<Record<Value, string>>,
) {
  return values.map((value) => ({ value, label: labels[value] }));
}

const SPECIALTY_OPTIONS = optionsOf(SPECIALTIES, SPECIALTY_LABELS);
const BOARD_OPTIONS = optionsOf(BOARD_STATUSES, BOARD_STATUS_LABELS);
const TIME_OPTIONS = optionsOf(SHIFT_TIMES, SHIFT_TIME_LABELS);
/**
 * The lengths have no label table: the stored value is itself the text on the chip, so changing a
 * value changes what the user reads.
 */
const LENGTH_OPTIONS = SHIFT_LENGTHS.map((value) => ({ value, label: value }));
const TRAVEL_OPTIONS = optionsOf(TRAVEL_RANGES, TRAVEL_RANGE_LABELS);
const CONTACT_OPTIONS = optionsOf(CONTACT_PREFERENCES, CONTACT_PREFERENCE_LABELS);
/**
 * The const assertion keeps 'hour' and 'shift' as literal types. Without it they would widen to
 * string and could no longer be checked against the values that the field accepts.
 */
const RATE_UNIT_OPTIONS = [
  { value: 'hour', label: 'Per hour' },
  { value: 'shift', label: 'Per shift' },
] as const;

/** Where the user says what work they want, and sees and decides what recruiters know of it. */
export function AvailabilityProfileScreen() {
  // This is the one place where the form state is created. The cards have to share it, since a
  // second call in a card would not be the state that the preview and the issues here are taken
  // from.
  const form = useProfileForm();
  // One message is shown at a time, the first in the list. An empty list leaves this undefined,
  // and the line below the cards is not drawn.
  const [issue] = form.issues;
  // The provider has to stand around every card with fields, because those cards are given the
  // control and nothing about the review. The note on answers to check goes away once nothing is
  // pending.
  return (
    <FormReviewProvider review={form.review}>
      <Screen>
        <Hero />
        <VisibilityCard form={form} />
        <PreviewCard profile={form.preview} />
        {form.pending.length > 0 ? (
          <InfoNote text="We started this from your calendar, licenses and past assignments. Confirm or change each answer marked Check before you turn sharing on." />
        ) : null}
        <PracticeCard control={form.control} />
        <OpenDatesCard control={form.control} />
        <WorkCards control={form.control} />
        {issue ? <Text style={styles.issue}>{issue.message}</Text> : null}
        <InfoNote text="Recruiter access is opening in beta. Offers will appear here when it does." />
      </Screen>
    </FormReviewProvider>
  );
}

/**
 * These lines tell the user what is shared and when, so they must stay in step with what the
 * public profile holds and with what turning sharing off does. The titles serve as React keys and
 * must differ from one another.
 */
const PROMISES: readonly { icon: IconName; title: string; line: string }[] = [
  {
    icon: 'eye-off-outline',
    title: 'Anonymous by default',
    line: 'No name, photo, email or phone. Recruiters see your state, not your city, and weeks, not dates.',
  },
  {
    icon: 'hand-left-outline',
    title: 'You choose who hears from you',
    line: 'Your details are shared only when you tap Interested on an offer.',
  },
  {
    icon: 'lock-closed-outline',
    title: 'Your records stay private',
    line: 'Recruiters never see your receipts, income, taxes or calendar. They see only the summary below.',
  },
  {
    icon: 'pause-outline',
    title: 'Off whenever you like',
    line: 'Turning sharing off deletes the summary from our server.',
  },
];

/**
 * The introduction has fixed text and takes no props, so it looks the same whether sharing is on
 * or off.
 */
function Hero() {
  return (
    <Card>
      <Icon name="briefcase-outline" size={28} color={colors.primary} />
      <Text accessibilityRole="header" style={type.h2}>
        Let the right offers come to you
      </Text>
      <Text style={type.body}>
        Share an anonymous snapshot of when and where you want to work. Verified recruiters send
        offers; you decide who learns your name.
      </Text>
      {PROMISES.map(({ icon, title, line }) => (
        <View key={title} style={styles.promise}>
          <Icon name={icon} size={20} color={colors.primary} />
          <View style={styles.texts}>
            <Text style={type.label}>{title}</Text>
            <Text style={type.small}>{line}</Text>
          </View>
        </View>
      ))}
      <Text style={type.small}>Free for physicians. No placement fees.</Text>
    </Card>
  );
}

/**
 * Draws the public profile, not the form's raw answers, so the user judges the rounded weeks and
 * the state in the form in which they are described to recruiters. The lines come ready from
 * describePublicProfile, and a new public detail has to be added there to appear here.
 */
function PreviewCard({ profile }: { profile: PublicAvailabilityProfile }) {
  // The badge goes by the visibility in the store, while the lines come from the profile passed
  // in. The selector gives a plain boolean, so edits to other parts of the profile leave its
  // result the same.
  const isShared = useStore((state) => state.availabilityProfile.visibility === 'anonymous');
  // Each label is also the key of its line, so two lines with the same label would clash. Marking
  // a line as accessible makes a screen reader read label and value together as one element.
  return (
    <Card footer="Dates are rounded to weeks and location to your state. Licenses come from Licenses & certifications.">
      <View style={styles.heading}>
        <Text accessibilityRole="header" style={[type.section, styles.title]}>
          What recruiters see
        </Text>
        {isShared ? (
          <Badge label="Shared" tone="success" icon="eye-outline" />
        ) : (
          <Badge label="Preview" icon="eye-off-outline" />
        )}
      </View>
      <View style={styles.person}>
        <Icon name="person-circle-outline" size={24} color={colors.muted} />
        <Text style={type.label}>Anonymous physician</Text>
      </View>
      {describePublicProfile(profile).map(({ label, value }) => (
        <View key={label} accessible style={styles.line}>
          <Text style={type.small}>{label}</Text>
          <Text style={type.body}>{value}</Text>
        </View>
      ))}
    </Card>
  );
}

/**
 * The field cards ask for the control alone. That keeps them from depending on the rest of the
 * form state, and the type follows the hook if its control changes.
 */
type FieldsProps = Pick<ProfileFormState, 'control'>;

/**
 * Specialty and board status are fields of this form, but licenses are not: they are kept on the
 * credentials screen, and the button leads there instead of editing them here.
 */
function PracticeCard({ control }: FieldsProps) {
  const router = useRouter();
  return (
    <Card title="Your practice">
      <FormChoiceChips
        control={control}
        name="specialty"
        label="Specialty"
        options={SPECIALTY_OPTIONS}
      />
      <FormSegmented
        control={control}
        name="boardStatus"
        label="Board status"
        accessibilityLabel="Board status"
        options={BOARD_OPTIONS}
      />
      <View style={styles.link}>
        <Button
          label="Manage licenses & certifications"
          icon="ribbon-outline"
          variant="link"
          size="sm"
          onPress={() => router.push(pathTo('credentials'))}
        />
      </View>
    </Card>
  );
}

/**
 * Holds the cards on shifts, rate, travel and contact, each bound to the form by field name. They
 * return as a fragment so that they become direct children of the screen and are spaced like the
 * other cards.
 */
function WorkCards({ control }: FieldsProps) {
  // The rate is held in two fields, an amount in cents and a unit, and neither means much without
  // the other: 20000 is $200 per hour or per shift depending on the unit. The unit has no visible
  // label, so its accessibility label is its only name. For the extra states, validate returns
  // undefined to accept an entry and a message to refuse it, so 'TX' passes and an entry that
  // parseUsState does not recognise gets the hint about two-letter codes.
  return (
    <>
      <Card title="Shifts you want" footer="Leave both empty if you’re flexible.">
        <FormMultiChips
          control={control}
          name="shiftTimes"
          label="Time of day"
          options={TIME_OPTIONS}
        />
        <FormMultiChips
          control={control}
          name="shiftLengths"
          label="Shift length"
          options={LENGTH_OPTIONS}
        />
      </Card>
      <Card
        title="Minimum rate"
        footer="Offers below this can be filtered out. Leave blank to hear every offer."
      >
        <FormMoneyField control={control} name="minRateCents" label="Rate" placeholder="Optional" />
        <FormSegmented
          control={control}
          name="minRateUnit"
          accessibilityLabel="Rate unit"
          options={RATE_UNIT_OPTIONS}
        />
      </Card>
      <Card
        title="Travel"
        footer="Measured from your tax-home state, which is all recruiters see of where you live."
      >
        <FormChoiceChips
          control={control}
          name="travelRange"
          label="How far you’ll go"
          options={TRAVEL_OPTIONS}
        />
        <FormTokenField
          control={control}
          name="willingStates"
          label="Also open to"
          placeholder="AZ"
          hint="States beyond that range you’d work in."
          validate={(entry) =>
            parseUsState(entry) ? undefined : 'Use a two-letter US state code, e.g. TX.'
          }
        />
      </Card>
      <Card
        title="How recruiters reach you"
        footer="Offers and messages arrive here in Velno, never by text or cold call. Your email or phone goes to a recruiter only if you choose to share it after tapping Interested."
      >
        <FormChoiceChips
          control={control}
          name="contactPreference"
          label="Contact"
          options={CONTACT_OPTIONS}
        />
      </Card>
    </>
  );
}

/**
 * The heading may wrap and its title may shrink, so that a long title in large text does not push
 * the badge out of the card. The texts of a promise take the width left beside the icon, which
 * makes them wrap there. The link is aligned to the start so that its button is as wide as its
 * label and does not stretch across the card.
 */
const styles = themedStyles(() => ({
  promise: { flexDirection: 'row', gap: space.md },
  texts: { flex: 1, gap: 2 },
  heading: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.sm,
  },
  title: { flexShrink: 1 },
  person: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  line: { gap: 2 },
  link: { alignItems: 'flex-start' },
  issue: { ...type.small, color: colors.warn },
}));
