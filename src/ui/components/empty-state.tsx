/*
 * Shows an icon, a title and, where given, a message, up to two buttons and further children, all
 * centred. `size` picks the spacing, the icon and title sizes and the look of the main button, so
 * that the same content fits a whole screen or a block within one.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { Text } from '@/platform/text';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { Button } from './button';
import { Icon } from './icon';

/**
 * The fields are named like the props of `Button`, since an action is spread straight into it.
 */
type EmptyStateAction = {
  readonly label: string;
  readonly onPress: () => void;
  readonly icon?: IconName;
  readonly loading?: boolean;
  readonly disabled?: boolean;
};

type Props = {
  icon: IconName;
  title: string;
  message?: string;
  action?: EmptyStateAction;
  secondaryAction?: EmptyStateAction;
  /** 1 where no header names the screen, and this title does. */
  titleLevel?: 1;
  /** Inline is for a block within a screen. */
  size?: 'screen' | 'inline';
  children?: ReactNode;
};

/**
 * These presets are spread after the action and settle its look. The variant also decides the
 * haptic: `Button` taps by default only when primary, so the main action is silent in an inline
 * block.
 */
const ALONE = { variant: 'primary', size: 'md' } as const;
/** The screen around a block has a main button of its own. */
const WITHIN_SCREEN = { variant: 'secondary', size: 'sm' } as const;

/** What a screen or a block shows when it has nothing. */
export function EmptyState(props: Props) {
  const { icon, title, titleLevel, message, action, secondaryAction, children } = props;
  // Also used as a key into `styles`, so each size needs a style of the same name.
  const { size = 'screen' } = props;
  // Changes the main action only; the secondary one is a small ghost button in both sizes.
  const isInline = size === 'inline';
  return (
    <View style={[styles.state, styles[size]]}>
      <Icon name={icon} size={isInline ? 28 : 36} color={colors.faint} />
      <Text
        accessibilityRole="header"
        aria-level={titleLevel}
        style={isInline ? styles.inlineTitle : styles.title}
      >
        {title}
      </Text>
      {message ? <Text style={styles.message}>{message}</Text> : null}
      {action || secondaryAction ? (
        <View style={styles.actions}>
          {action ? <Button {...action} {...(isInline ? WITHIN_SCREEN : ALONE)} /> : null}
          {secondaryAction ? <Button {...secondaryAction} variant="ghost" size="sm" /> : null}
        </View>
      ) : null}
      {children}
    </View>
  );
}

const styles = themedStyles(() => ({
  state: { alignItems: 'center' },
  screen: { gap: space.sm, paddingVertical: space.xl, paddingHorizontal: space.lg },
  inline: { gap: space.xs, paddingVertical: space.lg, paddingHorizontal: space.md },
  title: { ...type.h2, textAlign: 'center' },
  inlineTitle: { fontSize: 15, fontWeight: '600', color: colors.ink, textAlign: 'center' },
  message: { ...type.small, textAlign: 'center' },
  actions: { alignItems: 'center', gap: space.xs, marginTop: space.xs },
}));
