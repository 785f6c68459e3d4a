import { DAY_MS } from '../dates/durations';
import type { NetworkKind } from '../network-kind';
import type { CloudBackupSettings } from '../records/cloud-backup-settings';
import type { Timestamp } from '../values/timestamp';

type GateInput = Pick<
  CloudBackupSettings,
  'autoSync' | 'codeChanged' | 'enabled' | 'lastBackgroundSyncAt'
> & {
  readonly rotationUnfinished: boolean;
  readonly busy: boolean;
  readonly network: NetworkKind;
};

const BACKGROUND_SYNC_MIN_INTERVAL_MS = DAY_MS;

export type BackgroundSyncObstacle =
  | 'off'
  | 'code_changed'
  | 'rotation_unfinished'
  | 'busy'
  | 'metered'
  | 'offline'
  | 'network_unknown'
  | 'recent';

/** Whether a phone that nobody looks at syncs with the vault now: once a day, where it is free. */
export function shouldRunBackgroundSync(
  input: GateInput,
  now: Timestamp,
): { run: true } | { run: false; reason: BackgroundSyncObstacle } {
  const reason = obstacle(input, now);
  return reason ? { run: false, reason } : { run: true };
}

function obstacle(input: GateInput, now: Timestamp): BackgroundSyncObstacle | null {
  const { network } = input;
  if (!input.enabled || !input.autoSync) return 'off';
  if (input.codeChanged) return 'code_changed';
  if (input.rotationUnfinished) return 'rotation_unfinished';
  if (input.busy) return 'busy';
  if (network !== 'unmetered') return network === 'unknown' ? 'network_unknown' : network;
  if (input.lastBackgroundSyncAt == null) return null;
  // Either way: the phone's date may have lain in the future then.
  const agoMs = Math.abs(Date.parse(now) - Date.parse(input.lastBackgroundSyncAt));
  return agoMs >= BACKGROUND_SYNC_MIN_INTERVAL_MS ? null : 'recent';
}
