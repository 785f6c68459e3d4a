import { nextEditStamp, stampSetting, withPartsSet } from '@/domain/merging/setting-stamps';
import { STAMPED_SETTINGS, type StampedSetting } from '@/domain/storage/stored-data';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import type { StoreState } from '../state';

/** For a setting that is to reach other phones, but to give way to any edit there. */
export const NEVER_EDITED: Timestamp = '1970-01-01T00:00:00.000Z';

/** The stamp of an edit made now, later than every stamp so far. */
export function editStampNow(state: StoreState): Timestamp {
  return nextEditStamp(state, nowIso());
}

/** The stamps after an edit of a setting: the very same ones when its shared part didn't change. */
function stampedSettings<Setting extends StampedSetting>(
  state: StoreState,
  setting: Setting,
  value: StoreState[Setting],
): StoreState['settingStamps'] {
  return stampSetting(state.settingStamps, setting, state[setting], value, editStampNow(state));
}

/**
 * Stamps the settings that a change edits, so that they reach other phones. What brings the stamps
 * is no edit that may win over another phone's, and stays as it is.
 */
export function withEditStamps(
  state: StoreState,
  change: Partial<StoreState>,
): Partial<StoreState> {
  if (change.settingStamps) return change;
  const stamped: Record<string, unknown> = {};
  let { settingStamps } = state;
  for (const setting of STAMPED_SETTINGS) {
    const value = change[setting];
    if (value === undefined) continue;
    const stamps = stampedSettings({ ...state, settingStamps }, setting, value);
    const stamp = stamps[setting];
    if (stamps === settingStamps || !stamp) continue;
    const before = { value: state[setting], stamp: settingStamps[setting] };
    stamped[setting] = withPartsSet(setting, before, value, stamp);
    settingStamps = stamps;
  }
  return settingStamps === state.settingStamps ? change : { ...change, ...stamped, settingStamps };
}
