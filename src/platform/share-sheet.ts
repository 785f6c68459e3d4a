import { isAvailableAsync, shareAsync } from 'expo-sharing';
import type { ShareSheet } from './share-sheet.types';

export const shareSheet: ShareSheet = {
  available: () => isAvailableAsync(),
  shareFile: (uri, { mimeType, dialogTitle }) => shareAsync(uri, { mimeType, dialogTitle }),
};
