import { router } from 'expo-router';
import { pathTo } from '@/domain/paths';

/** What an empty list of receipts offers. */
export const SCAN_A_RECEIPT = {
  label: 'Scan a receipt',
  icon: 'camera-outline',
  onPress: () => router.push(pathTo('receipt', 'capture')),
} as const;
