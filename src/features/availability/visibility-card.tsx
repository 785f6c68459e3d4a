/*
 * Draws the card with which the user lets recruiters see the profile or hides it. The stored
 * profile says what is wanted, the form says how its latest save is going, and statusOf folds both
 * into one line, used as the row's detail and as the visible text. The switch shows the stored
 * visibility and hands a change to the handler from useSharing, so the card keeps no state of its
 * own.
 */
import { StyleSheet, View } from 'react-native';
import { MINUTE_MS } from '@/domain/dates/durations';
import type { AvailabilityProfile } from '@/domain/records/availability-profile';
import { toTimestamp } from '@/domain/values/timestamp';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { SwitchRow } from '@/ui/components/switch-row';
import { relative } from '@/ui/format/dates';
import { useNow, useNowMovesAt } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { hit, space } from '@/ui/theme/tokens';
import type { ProfileFormState } from './use-profile-form';
import { useSharing } from './use-sharing';

/**
 * The card compares the status with this very constant to pick the warning colour, so statusOf
 * must return it unaltered.
 */
const FAILED = 'Couldn’t update just now. We’ll try again on your next change.';

/**
 * The order decides: a pending deletion outranks the rest, and sync counts only while visibility
 * isn't 'off'. With visibility 'off' and sync 'failed', the line still speaks of being off, not of
 * the failed update.
 */
function statusOf(profile: AvailabilityProfile, sync: ProfileFormState['sync']): string {
  if (profile.deletePending) return 'Off · removing your summary from our server…';
  if (profile.visibility === 'off') {
    return profile.endedElsewhere
      ? 'Off · your answers changed on another phone'
      : 'Off · this phone shares nothing';
  }
  if (sync === 'saving') return 'Updating…';
  if (sync === 'failed') return FAILED;
  return `On · anonymous · updated ${relative(profile.publishedAt)}`;
}

/** Whether recruiters see the profile, and the switch for it. */
export function VisibilityCard({ form }: { form: ProfileFormState }) {
  const profile = useStore((state) => state.availabilityProfile);
  const toggle = useSharing(form);
  // "5m ago" moves on.
  useNowMovesAt(toTimestamp(new Date(useNow().getTime() + MINUTE_MS)));
  const status = statusOf(profile, form.sync);
  return (
    <Card mode="content">
      <SwitchRow
        label="Visible to recruiters"
        detail={status}
        // Also while a request is on its way: who wants to be hidden never has to wait.
        toggle={{ value: profile.visibility === 'anonymous', onValueChange: toggle }}
        style={styles.row}
      >
        <View style={styles.texts}>
          <Text style={type.section}>Visible to recruiters</Text>
          <Text style={[type.small, status === FAILED && { color: colors.warn }]}>{status}</Text>
        </View>
      </SwitchRow>
    </Card>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: hit.min },
  texts: { flex: 1, gap: 2 },
});
