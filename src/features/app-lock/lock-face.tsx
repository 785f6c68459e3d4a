/*
 * Draws the two faces that can lie over the app: the lock screen, which offers a way to unlock,
 * and a cover that only shows an icon and a title. Both pass their texts to one shared layout. No
 * state is kept here and no prompt is opened; the unlock method and the press handler come from
 * the caller.
 */
import { View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Icon } from '@/ui/components/icon';
import { Screen } from '@/ui/components/screen';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { radius, space } from '@/ui/theme/tokens';
import type { UnlockMethod } from './unlock-method';

type LockScreenProps = {
  /** As `useUnlockMethod` gives it. */
  method: UnlockMethod | null | undefined;
  onUnlock: () => void;
};

/**
 * While `method` is undefined there is neither caption nor button, so no label appears that
 * changes a moment later. With null the button says "Try again" and the caption stays away, as
 * there is no method to name.
 */
export function LockScreen({ method, onUnlock }: LockScreenProps) {
  return (
    <Face
      icon="lock-closed"
      title="Velno is locked"
      caption={method ? `Unlock with ${method.label} to see your shifts and receipts.` : undefined}
      action={
        method === undefined ? undefined : (
          <Button
            label={method ? `Unlock with ${method.label}` : 'Try again'}
            icon={method ? method.icon : 'refresh'}
            onPress={onUnlock}
          />
        )
      }
    />
  );
}

/** What the app shows while nobody looks at it. */
export function PrivacyCover() {
  // Has no action, so the footer stays empty and nothing on it can be pressed.
  return <Face icon="receipt" title="Velno" />;
}

type FaceProps = {
  icon: IconName;
  title: string;
  caption?: string;
  action?: React.ReactNode;
};

/**
 * The top inset is added here as padding, so that the content stays clear of the status bar.
 */
function Face({ icon, title, caption, action }: FaceProps) {
  const { top } = useSafeAreaInsets();
  return (
    <Screen
      centered
      avoidKeyboard={false}
      footer={action}
      style={[styles.face, { paddingTop: top }]}
    >
      <View style={styles.badge}>
        <Icon name={icon} size={36} color={colors.primary} />
      </View>
      <Text accessibilityRole="header" aria-level={1} style={styles.title}>
        {title}
      </Text>
      {caption ? <Text style={styles.caption}>{caption}</Text> : null}
    </Screen>
  );
}

const styles = themedStyles(() => ({
  face: { alignItems: 'center', gap: space.md },
  badge: {
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: space.xl,
    marginBottom: space.sm,
    borderRadius: radius.pill,
    backgroundColor: colors.primarySoft,
  },
  title: { ...type.title, fontSize: 24, textAlign: 'center' },
  caption: { ...type.body, color: colors.muted, lineHeight: 22, textAlign: 'center' },
}));
