import { DEFAULT_FILTER_RULES } from '../calendar/default-filter-rules';
import type { SettingStamps } from '../records/setting-stamps';
import {
  COMBINED_SETTINGS,
  FIRST_VALUES,
  SETTING_PARTS,
  STAMPED_SETTINGS,
  type StampedSetting,
} from '../storage/stored-data';
import { isSnapshotRecord, objectOf, type Snapshot } from '../values/snapshot';
import { stableJson } from '../values/stable-json';
import { timestampAfter, TimestampSchema, type Timestamp } from '../values/timestamp';
import { profileOf } from './profile-stamp';
import { contentText } from './same-content';
import { withLaterSet, withSetTimes } from './setting-parts';

export const SETTING_STAMPS_KEY = 'settingStamps';

/** The fields of a setting that each phone has for itself, and what a new phone begins with. */
const DEVICE_PARTS = new Map<string, Snapshot>([
  ['filterRules', { calendarIds: DEFAULT_FILTER_RULES.calendarIds, autoAdd: undefined }],
]);

/** The part of a setting that phones share. */
export function syncedPartOf(setting: string, value: unknown): unknown {
  const devicePart = DEVICE_PARTS.get(setting);
  if (!devicePart || !isSnapshotRecord(value)) return value;
  return Object.fromEntries(Object.entries(value).filter(([field]) => !(field in devicePart)));
}

/** Tells the values of a setting that phones begin with, and that nobody chose. */
export function firstValueTest(setting: string): (value: unknown) => boolean {
  const textOf = (value: unknown) => stableJson(syncedPartOf(setting, value));
  const texts = FIRST_VALUES.get(setting)?.map(textOf) ?? [];
  return (value) => texts.length > 0 && texts.includes(textOf(value));
}

/** Whether the user has set it. What was cleared counts as not set. */
export function isSettingChosen(setting: string, snapshot: Snapshot): boolean {
  const value = snapshot[setting];
  if (value === undefined || value === null) return false;
  return settingStampsOf(snapshot)[setting] !== undefined || !firstValueTest(setting)(value);
}

/** A setting's shared part, completed by what this phone has for itself. */
export function withDevicePart(setting: string, value: unknown, current: unknown): unknown {
  const devicePart = DEVICE_PARTS.get(setting);
  const synced = syncedPartOf(setting, value);
  if (!devicePart || !isSnapshotRecord(synced)) return value;

  const own = objectOf(current);
  const completed: Record<string, unknown> = { ...synced };
  for (const [field, fallback] of Object.entries(devicePart)) {
    const kept = own[field] ?? fallback;
    if (kept !== undefined) completed[field] = kept;
  }
  return completed;
}

/** The stamps of a snapshot that can be read as times. */
export function settingStampsOf(snapshot: Snapshot): SettingStamps {
  const valid: SettingStamps = {};
  for (const [setting, value] of Object.entries(objectOf(snapshot[SETTING_STAMPS_KEY]))) {
    const stamp = TimestampSchema.safeParse(value).data;
    if (stamp !== undefined) valid[setting] = stamp;
  }
  return valid;
}

/** The last edit of any setting or of the profile, in milliseconds; -Infinity without any. */
export function latestEditTime(snapshot: Snapshot): number {
  const stamps = Object.values(settingStampsOf(snapshot));
  const profileStamp = profileOf(snapshot)?.editedAt;
  if (profileStamp !== undefined) stamps.push(profileStamp);
  return Math.max(...stamps.map((stamp) => Date.parse(stamp)));
}

/** The stamp of an edit made now, later than every stamp so far. */
export function nextEditStamp(
  state: { readonly settingStamps: unknown; readonly availabilityProfile: unknown },
  now: Timestamp,
): Timestamp {
  return timestampAfter(latestEditTime(state), now);
}

/** Records an edit of a setting; gives the very same stamps when its shared part didn't change. */
export function stampSetting(
  stamps: SettingStamps,
  setting: StampedSetting,
  before: unknown,
  after: unknown,
  stamp: Timestamp,
): SettingStamps {
  const textOf = (value: unknown) => stableJson(syncedPartOf(setting, value));
  return textOf(before) === textOf(after) ? stamps : { ...stamps, [setting]: stamp };
}

/** An edited setting, with the times of the parts that the edit sets. */
export function withPartsSet(
  setting: StampedSetting,
  before: { readonly value: unknown; readonly stamp: Timestamp | undefined },
  after: unknown,
  stamp: Timestamp,
): unknown {
  const parts = SETTING_PARTS.get(setting);
  return parts && isSnapshotRecord(after)
    ? withSetTimes(parts, { ...before, value: objectOf(before.value) }, after, stamp)
    : after;
}

export type StampedValue = { readonly value: unknown; readonly stamp: Timestamp };

/** The value that was edited last. Ties are decided by content, on every phone alike. */
export function newerStamped(
  current: StampedValue | undefined,
  incoming: StampedValue | undefined,
): StampedValue | undefined {
  if (!current || !incoming) return current ?? incoming;
  const later = Date.parse(incoming.stamp) - Date.parse(current.stamp);
  if (later > 0) return incoming;
  if (later < 0) return current;
  if (incoming.stamp !== current.stamp) return incoming.stamp > current.stamp ? incoming : current;
  return contentText(incoming.value) > contentText(current.value) ? incoming : current;
}

/** The value that stays, with what must not be lost of the other one. */
export function joinedSetting(setting: string, staying: unknown, other: unknown): unknown {
  if (staying === undefined || staying === null) return other ?? staying;
  if (other === undefined || other === null) return staying;
  return COMBINED_SETTINGS.get(setting)?.(staying, other) ?? staying;
}

/**
 * Picks every stamped setting from the side that edited it last. Gives those settings, as this
 * phone should have them, and their stamps; a setting that neither side stamped is left out.
 */
export function joinStampedSettings(current: Snapshot, incoming: Snapshot): Snapshot {
  const currentStamps = settingStampsOf(current);
  const incomingStamps = settingStampsOf(incoming);
  const joined: Record<string, unknown> = {};
  const stamps: SettingStamps = {};
  for (const setting of STAMPED_SETTINGS) {
    const own = stampedValue(current, setting, currentStamps);
    const winner = newerStamped(own, stampedValue(incoming, setting, incomingStamps));
    if (!winner) continue;
    const other = winner === own ? incoming[setting] : current[setting];
    const otherStamp = (winner === own ? incomingStamps : currentStamps)[setting];
    const staying = withOtherParts(setting, winner, { value: other, stamp: otherStamp });
    const value = staying.value === null ? null : joinedSetting(setting, staying.value, other);
    joined[setting] = withDevicePart(setting, value, current[setting]);
    stamps[setting] = staying.stamp;
  }
  return Object.keys(stamps).length > 0 ? { ...joined, [SETTING_STAMPS_KEY]: stamps } : joined;
}

function withOtherParts(
  setting: string,
  { stamp, value }: StampedValue,
  other: { readonly value: unknown; readonly stamp: Timestamp | undefined },
): StampedValue {
  const parts = SETTING_PARTS.get(setting);
  if (!parts || !isSnapshotRecord(value) || !isSnapshotRecord(other.value)) return { value, stamp };
  const joined = withLaterSet(parts, { value, stamp }, { ...other, value: other.value });
  return { value: joined.value, stamp: joined.stamp ?? stamp };
}

function stampedValue(
  snapshot: Snapshot,
  setting: StampedSetting,
  stamps: SettingStamps,
): StampedValue | undefined {
  const stamp = stamps[setting];
  const value = snapshot[setting];
  if (stamp === undefined || value === undefined) return undefined;
  return { value: syncedPartOf(setting, value), stamp };
}
