/*
 * Lists the stored notifications and lets the user open one, or mark them all as read. Pressing a
 * row marks that item in the store, and the unread count that follows from it decides whether the
 * button for all of them is still offered. That button has two places, the header or the top of
 * the list, and text size picks one. Without any items, the list leads to the notification
 * settings instead.
 */
import { Stack, useRouter } from 'expo-router';
import { View } from 'react-native';
import { pathTo } from '@/domain/paths';
import type { InboxItem } from '@/domain/records/inbox-item';
import { keepDots, keepTogether } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { EmptyState } from '@/ui/components/empty-state';
import { HeaderButton } from '@/ui/components/header-button';
import { ListRow } from '@/ui/components/list-row';
import { RecyclingList, RowGap } from '@/ui/components/recycling-list';
import { Screen } from '@/ui/components/screen';
import { relative } from '@/ui/format/dates';
import { openScreen } from '@/ui/navigation/open-screen';
import { useNow } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';
import { CATEGORY_ICONS } from './category-icons';
import { useInbox, useUnreadNotifications } from './use-inbox';

/** All that the user was told, also while alerts are off. */
export function InboxScreen() {
  const router = useRouter();
  // Read items stay in this list, so the empty state appears when there are no items at all, not
  // as soon as all are read.
  const inbox = useInbox();
  const hasUnread = useUnreadNotifications() > 0;
  // Beside a button, large text has no room for the title.
  const isLarge = useLargeText();
  // The age of each item is drawn.
  const now = useNow();
  return (
    <Screen scroll={false}>
      <Stack.Screen options={{ headerRight: hasUnread && !isLarge ? MarkAllRead : undefined }} />
      <RecyclingList
        data={inbox}
        extraData={now}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => <InboxRow item={item} />}
        ItemSeparatorComponent={RowGap}
        ListHeaderComponent={hasUnread && isLarge ? MarkAllReadAbove : undefined}
        ListEmptyComponent={
          <EmptyState
            icon="notifications-outline"
            title="You’re all caught up"
            message="New shifts, reminders and receipts to confirm show up here."
            action={{
              label: 'Notification settings',
              icon: 'settings-outline',
              onPress: () => router.push(pathTo('notification-settings')),
            }}
          />
        }
        contentContainerStyle={{ padding: space.lg }}
      />
    </Screen>
  );
}

/**
 * Both forms of the button spread this object, so their label and action can't drift apart. The
 * store is looked up at the press, which works outside a component and needs no subscription.
 */
const markAllRead = {
  label: 'Mark all read',
  onPress: () => useStore.getState().markNotificationsRead('all'),
};

/**
 * The header's form, for ordinary text size.
 */
function MarkAllRead() {
  return <HeaderButton {...markAllRead} />;
}

/**
 * The form for large text. It is defined outside the screen so that the list gets the same
 * component at each render; one made inside would be mounted anew every time.
 */
function MarkAllReadAbove() {
  return (
    <View style={styles.above}>
      <Button {...markAllRead} variant="link" size="sm" />
    </View>
  );
}

/**
 * The body loses one final full stop before the separator: "Shift added." is drawn as "Shift added
 * ·" and then the age. An empty body drops out, which leaves the age without a stray dot. The
 * unread mark is hidden from screen readers, so the row's spoken label starts with "Unread" in its
 * place.
 */
function InboxRow({ item }: { item: InboxItem }) {
  const { id, category, title, body, url, createdAt } = item;
  // An item counts as unread as long as it has no readAt.
  const isUnread = item.readAt === undefined;
  // No current time is passed in, so the age is as old as the last render. That is why the screen
  // hands its clock to the list as extraData.
  const age = relative(createdAt);
  return (
    <ListRow
      icon={CATEGORY_ICONS[category]}
      title={title}
      // Not the subtitle, which a row may cut: what a screen doesn't repeat is to be read here.
      footer={
        <Text style={type.small}>
          {keepDots([body.replace(/\.$/, ''), keepTogether(age)].filter(Boolean).join(' · '))}
        </Text>
      }
      right={isUnread ? <View aria-hidden style={styles.unread} /> : undefined}
      accessibilityLabel={[isUnread && 'Unread', title, body, age].filter(Boolean).join(', ')}
      onPress={() => {
        // Marks this one item before leaving for its screen. The call is made for items that were
        // read before, too.
        useStore.getState().markNotificationsRead([id]);
        openScreen(url);
      }}
    />
  );
}

const styles = themedStyles(() => ({
  above: { alignItems: 'flex-end', paddingBottom: space.sm },
  unread: { width: 10, height: 10, borderRadius: radius.pill, backgroundColor: colors.primary },
}));
