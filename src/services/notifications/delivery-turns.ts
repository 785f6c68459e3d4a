import { createTurns } from '@/domain/values/turns';

/**
 * For all that tells the phone of alerts, or would cut that short. Two deliveries at once would tell
 * the same twice, and undo each other's alerts.
 */
export const inDeliveryTurn = createTurns();
