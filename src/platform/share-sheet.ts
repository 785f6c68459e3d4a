/*
 * Hands files to expo-sharing and texts to React Native's `Share`, and answers 'shared' once that
 * call resolves, whatever its result says.
 */
import { isAvailableAsync, shareAsync } from 'expo-sharing';
import { Share } from 'react-native';
import type { ShareSheet } from './share-sheet.types';

export const shareSheet: ShareSheet = {
  available: () => isAvailableAsync(),
  shareFile: (uri, { mimeType, dialogTitle }) => shareAsync(uri, { mimeType, dialogTitle }),

  async shareText(text, title) {
    await Share.share({ message: text, title }, { dialogTitle: title });
    return 'shared';
  },
};
