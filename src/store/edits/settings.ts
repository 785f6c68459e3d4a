import { nextEditStamp, stampSetting } from '@/domain/backup/setting-stamps';
import type { SettingStamps } from '@/domain/records/setting-stamps';
import type { StampedSetting } from '@/domain/storage/stored-data';
import type { Timestamp } from '@/domain/values/timestamp';
import { nowIso } from '@/platform/clock';
import type { StoreState } from '../state';

/** For a setting that is to reach other phones, but to give way to any edit there. */
export const NEVER_EDITED: Timestamp = '1970-01-01T00:00:00.000Z';

/** The stamp of an edit made now, later than every stamp so far. */
export function editStampNow(state: StoreState): Timestamp {
  return nextEditStamp(state, nowIso());
}

/** The stamps once the setting has this value: a new one if that is an edit. */
function stampedSettings<Setting extends StampedSetting>(
  state: StoreState,
  setting: Setting,
  value: StoreState[Setting],
): SettingStamps {
  return stampSetting(state.settingStamps, setting, state[setting], value, editStampNow(state));
}

/** A setting's new value, and the stamp of the user's edit if it is one. */
export function editedSetting<Setting extends StampedSetting>(
  state: StoreState,
  setting: Setting,
  value: StoreState[Setting],
): Partial<StoreState> {
  return { [setting]: value, settingStamps: stampedSettings(state, setting, value) };
}
