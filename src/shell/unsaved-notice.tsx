/*
 * Puts a warning above the screens for as long as the store has changes it couldn't save, and
 * takes it away once there are none. The store tells of each change through a subscription; its
 * reason picks the explanation and its time goes into the title. While the notice shows, it takes
 * over the inset at the top from the screens.
 */
import { useSyncExternalStore, type ReactNode } from 'react';
import { View } from 'react-native';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';
import { timestampToDateKey } from '@/domain/dates/local-dates';
import { nowIso } from '@/platform/clock';
import {
  subscribeUnsavedChanges,
  unsavedChanges,
  type UnsavedChanges,
} from '@/store/unsaved-changes';
import { Callout } from '@/ui/components/callout';
import { dayTime, time } from '@/ui/format/dates';
import { colors } from '@/ui/theme/colors';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';

/** Why, and what helps. */
const EXPLANATIONS: Readonly<Record<UnsavedChanges['reason'], string>> = {
  'disk-full':
    "Your phone's storage is full. Delete a few videos or apps, and Velno saves everything by itself. Don't close Velno until then.",
  held: "Your stored data hasn't opened. Close Velno, open it again, and enter your changes once more.",
  unknown:
    "Your phone doesn't let Velno save. It keeps trying, so don't close it. If this message stays, note down your changes and restart the phone.",
};

function since({ since: at }: UnsavedChanges): string {
  // Only the time if the changes date from today, else the day with it. Today is worked out when
  // the notice is drawn, so midnight alone doesn't change the text.
  return timestampToDateKey(at) === timestampToDateKey(nowIso()) ? time(at) : dayTime(at);
}

/** Draws the screens, and above them what the user has to know while the app can't save. */
export function UnsavedNotice({ children }: { children: ReactNode }) {
  // React compares what unsavedChanges gives by identity: it has to be the same object until
  // something changes, or the drawing would never settle.
  const changes = useSyncExternalStore(subscribeUnsavedChanges, unsavedChanges);
  const insets = useSafeAreaInsets();
  // The notice or null holds the first place and the provider the second, so the screens stay
  // mounted, with their state, when the notice comes or goes. With an inset of 47 the notice is
  // padded by 47 and a little more, and the screens get 0, or the gap would be there twice.
  return (
    <View style={styles.screens}>
      {changes ? (
        <View
          accessibilityRole="alert"
          style={[styles.notice, { paddingTop: insets.top + space.sm }]}
        >
          <Callout
            tone="danger"
            title={`Nothing saved since ${since(changes)}`}
            body={EXPLANATIONS[changes.reason]}
          />
        </View>
      ) : null}
      <SafeAreaInsetsContext.Provider value={changes ? { ...insets, top: 0 } : insets}>
        {children}
      </SafeAreaInsetsContext.Provider>
    </View>
  );
}

const styles = themedStyles(() => ({
  screens: { flex: 1 },
  notice: { padding: space.sm, backgroundColor: colors.bg },
}));
