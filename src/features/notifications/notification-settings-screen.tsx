/*
 * Lets the user choose which categories raise alerts, how early a shift reminder comes and when
 * alerts pause. The stored preferences become form values, the switches edit those, and Save
 * writes them to the store, has the notifications refreshed and leaves. One table of categories
 * decides both which cards there are and which switches stand on them. The device's permission is
 * handled apart from the form, so turning alerts on takes effect without Save.
 */
import { Fragment } from 'react';
import { View } from 'react-native';
import {
  NOTIFICATION_CATEGORY_INFO,
  type NotificationCategory,
} from '@/domain/notifications/notification-categories';
import {
  notificationPreferencesOf,
  notificationSettingsFormSchema,
  notificationSettingsFormValues,
  SHIFT_STARTING_LEAD_LABELS,
} from '@/domain/notifications/notification-settings';
import { pathTo } from '@/domain/paths';
import { SHIFT_STARTING_LEADS } from '@/domain/records/notification-preferences';
import { Text } from '@/platform/text';
import { refreshNotificationsAfter } from '@/services/notifications/delivery';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { Screen } from '@/ui/components/screen';
import { FormChoiceChips } from '@/ui/forms/form-choices';
import { FormSwitch } from '@/ui/forms/form-switch';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useLeave } from '@/ui/navigation/use-leave';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { AllowAlerts } from './allow-alerts';
import { useNotificationPermission } from './use-notification-permission';

/** The card on which each switch stands, in the order of the screen. */
const CARD_OF = {
  shift_discovered: 'Shifts',
  sync_problem: 'Shifts',
  shift_starting: 'Shifts',
  shift_completed: 'Shifts',
  receipt_forwarded: 'Receipts and pay',
  receipt_unmatched: 'Receipts and pay',
  timesheet_due: 'Receipts and pay',
  closeout_ready: 'Receipts and pay',
  invoice_overdue: 'Receipts and pay',
  credential_expiring: 'Credentials and deadlines',
  cme_due: 'Credentials and deadlines',
  retirement_deadline: 'Credentials and deadlines',
  tax_estimate_due: 'Credentials and deadlines',
  offer_received: 'Offers',
  backup_failed: 'Backup',
  // Nothing tells of the first yet, and the second is switched with each recurring cost.
  recruiter_message: null,
  recurring_receipt_due: null,
} as const satisfies Readonly<Record<NotificationCategory, string | null>>;

/**
 * Object.keys keeps the order in which the table is written, so moving a line there moves its
 * switch. The cast is needed because keys are typed as plain strings. The two categories without a
 * card are in here too, but match no card when the screen filters.
 */
const SWITCHED = Object.keys(CARD_OF) as NotificationCategory[];
/**
 * A Set keeps the first occurrence of each value, so the fifteen categories with a card give five
 * titles: Shifts, Receipts and pay, Credentials and deadlines, Offers, Backup. Null is removed, or
 * it would become a card without a title.
 */
const CARDS = [...new Set(Object.values(CARD_OF))].filter((card) => card !== null);

/**
 * The choices keep the order of SHIFT_STARTING_LEADS.
 */
const LEADS = SHIFT_STARTING_LEADS.map((value) => ({
  value,
  label: SHIFT_STARTING_LEAD_LABELS[value],
}));

/**
 * The preferences draw on more than the record of that name: the timesheet nudges and the
 * retirement inputs lie elsewhere in the state, and are named here beside it.
 */
const selectPreferences = selector(
  ['notificationPreferences', 'timesheetNudgesEnabled', 'retirementInputs'],
  (state) => notificationPreferencesOf(state),
);

/** What the user hears of, and when. */
export function NotificationSettingsScreen() {
  const leave = useLeave(pathTo('settings'));
  const preferences = useStore(selectPreferences);
  // Serves both as the form's first values and as what it is compared with, so the form opens
  // unchanged and Save stays disabled until something differs.
  const stored = notificationSettingsFormValues(preferences);
  const form = useRecordForm(notificationSettingsFormSchema, { stored, initial: () => stored });
  // Both steer what is drawn while the user edits: the lead choices show as long as the shift
  // reminder is on, and the times as long as quiet hours are on or have an issue. Issues are
  // matched by the group quietHours, so a wrong start and a wrong end both count.
  const { control, values, issues } = form;

  const save = form.saveChanges((_changes, all) => {
    // All values are handed over, not just the changed ones. The store comes first, so that the
    // refresh finds the new settings there; leaving doesn't wait for the refresh to end.
    useStore.getState().applyNotificationSettings(all);
    refreshNotificationsAfter('refreshNotifications');
    leave();
  });

  // A wrong time keeps the form from being saved, so it must not go out of sight.
  const showsTimes =
    values.quietHours.enabled || issues.some(({ field }) => field === 'quietHours');
  // The field names are paths into the form's values, such as categories.shift_starting. The daily
  // limit at the bottom is read from the stored preferences, as no field here edits it.
  return (
    <Screen
      footer={
        <Button label="Save" haptic="success" disabled={!form.formState.isDirty} onPress={save} />
      }
    >
      <AlertPermission />
      {CARDS.map((card) => (
        <Card key={card} title={card} mode="content">
          {SWITCHED.filter((category) => CARD_OF[category] === card).map((category) => (
            <Fragment key={category}>
              <FormSwitch
                control={control}
                name={`categories.${category}`}
                label={NOTIFICATION_CATEGORY_INFO[category].label}
                hint={NOTIFICATION_CATEGORY_INFO[category].detail}
              />
              {category === 'shift_starting' && values.categories.shift_starting ? (
                <FormChoiceChips
                  control={control}
                  name="shiftStartingLead"
                  label="Remind me"
                  options={LEADS}
                />
              ) : null}
            </Fragment>
          ))}
        </Card>
      ))}
      <Card
        title="Quiet hours"
        mode="content"
        footer="Alerts that would arrive in this window wait until it ends. Nothing is lost. A shift reminder that would be late goes off on time."
      >
        <FormSwitch control={control} name="quietHours.enabled" label="Pause alerts overnight" />
        {showsTimes ? (
          <View style={styles.times}>
            <View style={styles.time}>
              <FormTextField
                control={control}
                name="quietHours.start"
                label="From"
                placeholder="22:00"
                keyboardType="numbers-and-punctuation"
              />
            </View>
            <View style={styles.time}>
              <FormTextField
                control={control}
                name="quietHours.end"
                label="Until"
                placeholder="07:00"
                keyboardType="numbers-and-punctuation"
              />
            </View>
          </View>
        ) : null}
      </Card>
      <Text style={type.small}>
        {`Up to ${preferences.dailyCap} alerts a day; the rest wait quietly in your notifications inbox.`}
      </Text>
    </Screen>
  );
}

/**
 * Has a text for each status that remains once alerts are known not to be on. A further status
 * would fail the type check where this is indexed.
 */
const OFF = {
  ask: 'Alerts are off. Everything still lands in your notifications inbox.',
  blocked: 'Alerts are off in system settings. Everything still lands in your notifications inbox.',
};

/**
 * The label for blocked shows only where the system's settings can be opened; elsewhere
 * AllowAlerts puts a text in place of the button.
 */
function AlertPermission() {
  const { status, enable } = useNotificationPermission();
  // The status is undefined until the device has answered. Drawing nothing avoids a moment in
  // which alerts are called off though they are on.
  if (!status) return null;
  // Returning here also narrows the status to ask or blocked, which the texts and AllowAlerts
  // require.
  if (status === 'on') return <Text style={type.small}>Alerts are on for this device.</Text>;
  return (
    <Card mode="content">
      <Text style={type.body}>{OFF[status]}</Text>
      <AllowAlerts
        status={status}
        labels={{ ask: 'Turn on alerts', blocked: 'Open system settings' }}
        enable={enable}
      />
    </Card>
  );
}

const styles = themedStyles(() => ({
  times: { flexDirection: 'row', gap: space.md },
  time: { flex: 1 },
}));
