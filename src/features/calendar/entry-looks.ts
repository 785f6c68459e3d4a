/*
 * Maps shift types, verification states, filters and places to the labels, icons and colours that
 * the calendar draws. The tables are keyed by their union types, so a new member fails to compile
 * until it has a look. statusLabel falls back to the table of states when nothing more specific
 * applies.
 */
import { CONFIDENCE_DROPPED_REASON } from '@/domain/calendar/auto-add';
import type { ShiftType } from '@/domain/records/shift';
import type { CalendarEntry, CalendarFilter, Verification } from '@/domain/shifts/calendar-entries';
import type { PlaceBadge } from '@/domain/shifts/place-badges';
import { placeToken } from '@/domain/theme/place-tokens';
import { NEEDS_REVIEW_META } from '@/ui/format/badges';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { themed } from '@/ui/theme/themed';
import { tones, type ToneColors } from '@/ui/theme/tones';

// How every calendar view writes and colours the kinds of shifts, their states and their places.

export const SHIFT_TYPE_META: Readonly<Record<ShiftType, { icon: IconName; label: string }>> = {
  day: { icon: 'sunny', label: 'Day shift' },
  swing: { icon: 'partly-sunny', label: 'Swing shift' },
  night: { icon: 'moon', label: 'Night shift' },
  '24h': { icon: 'time', label: '24-hour shift' },
  call: { icon: 'call', label: 'Call' },
};

type StateLook = ToneColors & { readonly label: string; readonly icon: IconName };

/**
 * The colours are copied in by the factory, so it has to run again for a change of theme to reach
 * them. Ignored entries have no tone and name their two colours themselves.
 */
export const VERIFICATION_META: Readonly<Record<Verification, StateLook>> = themed(() => ({
  verified: { label: 'Verified', icon: 'checkmark-circle', ...tones.primary },
  detected: { label: NEEDS_REVIEW_META.label, icon: 'help-circle-outline', ...tones.warn },
  changed: { label: 'Changed', icon: 'alert-circle', ...tones.warn },
  ignored: { label: 'Ignored', icon: 'eye-off-outline', fg: colors.muted, bg: colors.bg },
}));

export const FILTER_LABELS: Readonly<Record<CalendarFilter, string>> = {
  all: 'All',
  review: 'Needs review',
  verified: 'Verified',
};

export const AUTO_ADDED_LABEL = 'Added automatically';

/** The colour that a place has on all calendar views. */
export function placeColor(badge: PlaceBadge | undefined): string {
  // An entry without a badge gets the colour of slot 0, the same as the place that holds that
  // slot.
  return colors[placeToken(badge?.slot ?? 0)];
}

/** Where an entry stands, in a few words. */
export function statusLabel(
  entry: Pick<
    CalendarEntry,
    'verification' | 'cancelled' | 'listedTwice' | 'relisted' | 'autoAdded' | 'confidenceDropped'
  >,
): string {
  // The first match wins, so the order is the priority: an entry that is both listed twice and
  // cancelled reads "Listed twice".
  const { verification, cancelled, listedTwice, relisted, autoAdded, confidenceDropped } = entry;
  if (confidenceDropped) return CONFIDENCE_DROPPED_REASON;
  if (listedTwice) return 'Listed twice';
  // A cancelled event outranks a relisted one; any other change gets the last label.
  if (verification === 'changed') {
    if (cancelled) return 'Cancelled in calendar';
    return relisted ? 'Back in calendar' : 'Moved in calendar';
  }
  // Reached only by entries without a pending change, so a shift that was added automatically and
  // then changed shows the change instead.
  if (verification === 'verified' && autoAdded) return AUTO_ADDED_LABEL;
  return VERIFICATION_META[verification].label;
}
