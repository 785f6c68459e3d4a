import type { MailApp } from './mail-app.types';

/** The system opens its mail app for such an address, which can name no file. */
export const mailApp: MailApp = {
  takesFiles: false,

  async open({ url }) {
    const link = document.createElement('a');
    link.href = url;
    link.click();
    return true;
  },
};
