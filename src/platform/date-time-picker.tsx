import { DateTimePickerAndroid } from '@react-native-community/datetimepicker';
import { useEffect, useEffectEvent } from 'react';
import type { DateTimePickerProps } from './date-time-picker.types';

/** The phone's own picker. It is open as long as this is drawn, and answers once. */
export function DateTimePicker({ value, mode, onPick, onDismiss }: DateTimePickerProps) {
  const pick = useEffectEvent(onPick);
  const dismiss = useEffectEvent(onDismiss);
  const startingValue = useEffectEvent(() => value);

  // The picker is a window of the phone and not drawn here. Opening it again with every draw, as
  // the library's component does when a listener changes, would bring it back after its answer.
  useEffect(() => {
    let waiting = true;
    const answer = (run: () => void) => {
      if (!waiting) return;
      waiting = false;
      run();
    };
    DateTimePickerAndroid.open({
      value: startingValue(),
      mode,
      onValueChange: (_, date) => answer(() => pick(date)),
      onDismiss: () => answer(dismiss),
      onNeutralButtonPress: () => answer(dismiss),
      onError: () => answer(dismiss),
    });
    return () => {
      waiting = false;
      DateTimePickerAndroid.dismiss(mode).catch(() => undefined);
    };
  }, [mode]);

  return null;
}
