import { composeAsync, isAvailableAsync } from 'expo-mail-composer';
import { Linking, Platform } from 'react-native';
import { appActivity } from './app-activity';
import { clock } from './clock';
import type { Mail, MailApp } from './mail-app.types';

/** Opens nothing that is addressed as the composer does it, which says "sent" all the same. */
const ANDROID_13 = 33;

export const mailApp: MailApp = {
  get takesFiles() {
    return Platform.Version !== ANDROID_13;
  },

  open: (mail) => (mail.attachment ? compose(mail, mail.attachment) : openAddress(mail.url)),
};

async function compose({ to, subject, body }: Mail, attachment: string): Promise<boolean> {
  // Without a mail app, composing would throw.
  if (!(await isAvailableAsync())) return false;
  await composeAsync({ recipients: to ? [to] : [], subject, body, attachments: [attachment] });
  return true;
}

async function openAddress(url: string): Promise<boolean> {
  try {
    await Linking.openURL(url);
  } catch {
    return false;
  }
  await userIsBack();
  return true;
}

/** How long the mail app may take to cover this one. On a split screen, it never does. */
const LEAVING_MS = 2000;

function userIsBack(): Promise<void> {
  return new Promise((resolve) => {
    let hasLeft = appActivity.current() === 'background';
    const goOn = () => {
      stopWaiting();
      unsubscribe();
      resolve();
    };
    const unsubscribe = appActivity.subscribe((state) => {
      if (state === 'background') hasLeft = true;
      else if (hasLeft) goOn();
    });
    const stopWaiting = clock.after(LEAVING_MS, () => {
      if (!hasLeft) goOn();
    });
  });
}
