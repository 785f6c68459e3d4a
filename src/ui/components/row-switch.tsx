import { Pressable } from 'react-native';
import { Switch } from '@/platform/switch';
import { switchTrack } from '../theme';

export type SwitchState = {
  readonly value: boolean;
  readonly onValueChange: (value: boolean) => void;
  readonly disabled?: boolean;
};

/**
 * Shows the value and can be slid. The row is the switch for the screen reader; the wrapper keeps
 * a tap on the control from reaching the row too, which would switch twice.
 */
export function RowSwitch({ value, onValueChange, disabled }: SwitchState) {
  return (
    <Pressable accessible={false} aria-hidden focusable={false} tabIndex={-1} disabled={disabled}>
      <Switch
        disabled={disabled}
        focusable={false}
        onValueChange={onValueChange}
        trackColor={switchTrack}
        value={value}
      />
    </Pressable>
  );
}
