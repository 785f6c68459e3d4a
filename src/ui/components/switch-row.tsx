import type { ReactNode } from 'react';
import { Pressable, type PressableProps } from 'react-native';
import { Switch } from '@/platform/switch';
import { switchTrack } from '../theme/surfaces';

export type Toggle = {
  readonly value: boolean;
  readonly onValueChange: (value: boolean) => void;
  readonly disabled?: boolean;
  readonly accessibilityHint?: string;
};

type Props = {
  label: string;
  /** Read out after the label. */
  detail?: string;
  toggle: Toggle;
  style: PressableProps['style'];
  /** What stands before the switch. */
  children: ReactNode;
};

/** A row that is one switch to the finger and the screen reader; its control can also be slid. */
export function SwitchRow({ label, detail, toggle, style, children }: Props) {
  const { value, onValueChange, disabled, accessibilityHint } = toggle;
  return (
    <Pressable
      accessibilityRole="switch"
      accessibilityLabel={detail ? `${label}, ${detail}` : label}
      accessibilityHint={accessibilityHint}
      aria-checked={value}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
      style={style}
    >
      {children}
      {/* Keeps a tap on the control from reaching the row too, which would switch twice. */}
      <Pressable accessible={false} aria-hidden focusable={false} tabIndex={-1} disabled={disabled}>
        <Switch
          disabled={disabled}
          focusable={false}
          onValueChange={onValueChange}
          trackColor={switchTrack}
          value={value}
        />
      </Pressable>
    </Pressable>
  );
}
