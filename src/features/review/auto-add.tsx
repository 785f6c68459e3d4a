/*
 * Lets the user have confident calendar shifts added without being asked about each one. It gives
 * a settings row for turning this on or off, and an offer that appears when the acceptance rule
 * says it is due. Both work on the store, so neither keeps an answer of its own.
 */
import { View } from 'react-native';
import { autoAddOfferDue } from '@/domain/calendar/auto-add';
import { BUILD_POLICY } from '@/services/calendars/build-policy';
import { calendarAutoAddAvailable } from '@/services/config';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Callout } from '@/ui/components/callout';
import { SectionRow } from '@/ui/components/section-row';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';

/**
 * Read once when the module loads, as is the availability below, so neither changes while the app
 * runs.
 */
const { autoAdd: POLICY } = BUILD_POLICY;

/** Whether this build can add shifts without review at all. */
export const autoAddSettingAvailable: boolean = POLICY.enabled && calendarAutoAddAvailable;

export function useAutoAddEnabled(): boolean {
  return useStore((state) => state.calendarAutoAdd.enabled);
}

/**
 * The listed slices are the ones that the function takes apart. Keep the two in step when the rule
 * comes to need more of the store.
 */
const selectOfferDue = selector(
  ['calendarAutoAdd', 'candidates', 'shifts'],
  ({ calendarAutoAdd: settings, candidates, shifts }) =>
    autoAddOfferDue({ settings, candidates, shifts, available: calendarAutoAddAvailable }, POLICY),
);

/** Whether the app has been right so often that it may offer to go on without asking. */
export function useAutoAddOfferDue(): boolean {
  return useStore(selectOfferDue);
}

export function AutoAddSetting() {
  const value = useAutoAddEnabled();
  // Only the action is taken from `getState`, which does not subscribe. The value comes through
  // the hook above, so the switch still follows the store.
  const { setCalendarAutoAdd } = useStore.getState();
  if (!autoAddSettingAvailable) return null;
  return (
    <SectionRow
      label="Add shifts automatically"
      detail="Confident calendar shifts are added and marked, with undo. They stay out of invoices, timesheets and shares until you confirm them."
      toggle={{ value, onValueChange: setCalendarAutoAdd }}
    />
  );
}

/** Made once, whatever the answer. */
export function AutoAddOffer() {
  const { answerAutoAddOffer } = useStore.getState();
  // Neither button hides the offer itself. Each writes its answer to the store, and the offer goes
  // when the rule no longer finds it due.
  if (!useAutoAddOfferDue()) return null;
  // The number in the text comes from the same policy that the rule is given, so changing the
  // threshold changes the wording with it.
  return (
    <View style={styles.offer}>
      <Callout
        tone="primary"
        icon="flash-outline"
        title="Add shifts like these automatically?"
        body={[
          `You accepted ${POLICY.offer.minUneditedAccepts} calendar shifts without changes. Velno can add the confident ones for you, marked “Added automatically”, with undo.`,
          'They stay out of invoices, timesheets and shares until you confirm them. You can change this in Settings.',
        ]}
      />
      <ButtonRow>
        <Button
          label="No thanks"
          variant="secondary"
          size="md"
          width="fill"
          onPress={() => answerAutoAddOffer('declined')}
        />
        <Button
          label="Turn on"
          icon="checkmark"
          size="md"
          width="fill"
          haptic="success"
          onPress={() => answerAutoAddOffer('accepted')}
        />
      </ButtonRow>
    </View>
  );
}

const styles = themedStyles(() => ({ offer: { gap: space.sm } }));
