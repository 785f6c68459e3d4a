import * as Expo from 'expo-notifications';
import type { Notifications, PhoneNotification } from './notifications.types';

const CHANNEL = 'default';

/** Android shows nothing outside a channel, and lets the user silence it under its name. */
async function ensureChannel(): Promise<void> {
  await Expo.setNotificationChannelAsync(CHANNEL, {
    name: 'Shifts and receipts',
    importance: Expo.AndroidImportance.DEFAULT,
  });
}

let channel: Promise<void> | undefined;

/** Before Android 13, notifications may be on without anybody having asked for them. */
function channelReady(): Promise<void> {
  channel ??= ensureChannel().catch((error: unknown) => {
    channel = undefined;
    throw error;
  });
  return channel;
}

// While the app is in use, the system asks it what to do with a notification that arrives.
Expo.setNotificationHandler({
  handleNotification: async () => ({
    shouldShowBanner: true,
    shouldShowList: true,
    shouldPlaySound: false,
    shouldSetBadge: true,
  }),
});

async function send(
  { id, ...content }: PhoneNotification,
  trigger: Expo.NotificationTriggerInput,
): Promise<void> {
  await channelReady();
  await Expo.scheduleNotificationAsync({ identifier: id, content, trigger });
}

export const notifications: Notifications = {
  async permission() {
    const { status, granted, canAskAgain } = await Expo.getPermissionsAsync();
    if (status === 'granted') return 'on';
    return canAskAgain && !granted ? 'ask' : 'blocked';
  },

  async requestPermission() {
    // Android 13 asks only once there is a channel.
    await ensureChannel();
    return (await Expo.requestPermissionsAsync()).granted;
  },

  show: (notification) => send(notification, { channelId: CHANNEL }),

  schedule: (notification, date) =>
    send(notification, {
      type: Expo.SchedulableTriggerInputTypes.DATE,
      date,
      channelId: CHANNEL,
    }),

  async listScheduled() {
    const waiting = await Expo.getAllScheduledNotificationsAsync();
    return waiting.map(({ identifier, content: { title, body, data } }) => ({
      id: identifier,
      title,
      body,
      data,
    }));
  },

  cancel: (id) => Expo.cancelScheduledNotificationAsync(id),
  cancelAll: () => Expo.cancelAllScheduledNotificationsAsync(),
  dismissAll: () => Expo.dismissAllNotificationsAsync(),

  async setBadge(count) {
    // Android takes a 0 as a reason to remove every notification, also one that has just come.
    if (count === (await Expo.getBadgeCountAsync())) return;
    await Expo.setBadgeCountAsync(count);
  },

  onTap(listener) {
    // The system keeps the last tap until it is taken. One that started the app came before anybody
    // listened; left there, it would open its screen again whenever the app starts anew.
    const take = () => {
      const response = Expo.getLastNotificationResponse();
      if (!response) return;
      Expo.clearLastNotificationResponse();
      const { identifier, content } = response.notification.request;
      listener({ id: identifier, data: content.data });
    };
    const subscription = Expo.addNotificationResponseReceivedListener(take);
    take();
    return () => subscription.remove();
  },
};
