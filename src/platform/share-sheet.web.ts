import { files } from './files';
import type { ShareSheet } from './share-sheet.types';

/** In a browser, sharing a file means downloading it. */
export const shareSheet: ShareSheet = {
  async available() {
    return true;
  },

  async shareFile(uri, { mimeType }) {
    const url = URL.createObjectURL(new Blob([await files.readBytes(uri)], { type: mimeType }));
    const link = document.createElement('a');
    link.href = url;
    link.download = decodeURIComponent(uri.slice(uri.lastIndexOf('/') + 1));
    link.click();
    // The download still reads from the URL after the click.
    setTimeout(() => URL.revokeObjectURL(url), 60_000);
  },
  async shareText(text, title) {
    // Firefox on a computer shares nothing.
    if (navigator.share) {
      await navigator.share({ title, text });
      return 'shared';
    }
    await navigator.clipboard.writeText(text);
    return 'copied';
  },
};
