import { composeAsync, isAvailableAsync } from 'expo-mail-composer';
import type { MailApp } from './mail-app.types';

export const mailApp: MailApp = {
  takesFiles: true,

  async open({ to, subject, body, attachment }) {
    // Without a mail app, composing would throw.
    if (!(await isAvailableAsync())) return false;
    await composeAsync({
      recipients: to ? [to] : [],
      subject,
      body,
      attachments: attachment ? [attachment] : [],
    });
    return true;
  },
};
