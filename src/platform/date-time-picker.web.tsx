import { useState, type FormEvent, type KeyboardEvent } from 'react';
import type { DateTimePickerProps } from './date-time-picker.types';

const twoDigits = (value: number) => String(value).padStart(2, '0');

function inputText(mode: DateTimePickerProps['mode'], date: Date): string {
  if (mode === 'time') return `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
  const year = String(date.getFullYear()).padStart(4, '0');
  return `${year}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

function withInput(mode: DateTimePickerProps['mode'], date: Date, text: string): Date {
  const [first = 0, second = 0, third = 0] = text.split(/[-:]/).map(Number);
  const next = new Date(date);
  next.setSeconds(0, 0);
  if (mode === 'time') next.setHours(first, second);
  else next.setFullYear(first, second - 1, third);
  return next;
}

/**
 * The browser's own input in the place of the phone's picker. It reports every half-typed year, so
 * that only "OK" counts as an answer, as on a phone.
 */
export function DateTimePicker({ value, mode, onPick, onDismiss }: DateTimePickerProps) {
  const [text, setText] = useState(() => inputText(mode, value));

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (text) onPick(withInput(mode, value, text));
  };
  const cancelOnEscape = (event: KeyboardEvent) => {
    if (event.key === 'Escape') onDismiss();
  };

  return (
    <form onSubmit={submit} onKeyDown={cancelOnEscape} style={styles.row}>
      <input
        type={mode}
        aria-label={mode === 'date' ? 'Date' : 'Time'}
        autoFocus
        required
        value={text}
        onChange={(event) => setText(event.target.value)}
        style={styles.input}
      />
      <button type="submit" style={styles.button}>
        OK
      </button>
      <button type="button" onClick={onDismiss} style={styles.button}>
        Cancel
      </button>
    </form>
  );
}

const control = { minHeight: 44, boxSizing: 'border-box', font: '1rem system-ui' } as const;

const styles = {
  row: { display: 'flex', flexWrap: 'wrap', gap: 8 },
  input: { ...control, flex: 1, padding: '0 12px' },
  button: { ...control, padding: '0 16px' },
} as const;
