import { nextEditStamp, stampSetting, withPartsSet } from '@/domain/merging/setting-stamps';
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

/** A setting's new value, and the stamp of the user's edit if it is one. */
export function editedSetting<Setting extends StampedSetting>(
  state: StoreState,
  setting: Setting,
  value: StoreState[Setting],
): Partial<StoreState> {
  const { settingStamps: stamps, [setting]: before } = state;
  const stamp = editStampNow(state);
  const settingStamps = stampSetting(stamps, setting, before, value, stamp);
  const edited =
    settingStamps === stamps
      ? value
      : withPartsSet(setting, { value: before, stamp: stamps[setting] }, value, stamp);
  return { [setting]: edited, settingStamps };
}
