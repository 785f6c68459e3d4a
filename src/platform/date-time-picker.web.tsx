import { useLayoutEffect, useRef, useState, type FormEvent, type KeyboardEvent } from 'react';
import type { DateTimePickerProps } from './date-time-picker.types';
import { focusOn } from './keyboard-place';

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
export function DateTimePicker({
  value,
  mode,
  onPick,
  onDismiss,
  field,
  look,
}: DateTimePickerProps) {
  const [text, setText] = useState(() => inputText(mode, value));
  const [isInUse, setInUse] = useState(false);
  const form = useRef<HTMLFormElement>(null);

  // Before it is gone, and the focus with it. A second step takes the focus after that.
  useLayoutEffect(() => {
    const opened = form.current;
    const opener = field.current;
    return () => {
      const isHere = opened?.contains(document.activeElement);
      const element: unknown = opener;
      if (isHere && element instanceof HTMLElement) focusOn(element);
    };
  }, [field]);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (text) onPick(withInput(mode, value, text));
  };
  // As the sheet around it does, which would close with it.
  const cancelOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    onDismiss();
  };

  const box = {
    ...styles.control,
    border: `1px solid ${look.border}`,
    borderRadius: look.corner,
    background: look.surface,
    color: look.ink,
  };
  // Like the frame of text fields: the thicker border takes its room from the padding.
  const frame = isInUse && { border: `2px solid ${look.primary}`, padding: '0 11px' };
  const filled = { border: 'none', background: look.primary, color: look.onPrimary };
  return (
    <form ref={form} onSubmit={submit} onKeyUp={cancelOnEscape} style={styles.row}>
      <input
        type={mode}
        aria-label={mode === 'date' ? 'Date' : 'Time'}
        autoFocus
        required
        value={text}
        onChange={(event) => setText(event.target.value)}
        onFocus={() => setInUse(true)}
        onBlur={() => setInUse(false)}
        style={{ ...box, ...styles.input, ...frame }}
      />
      <button type="submit" style={{ ...box, ...styles.button, ...filled }}>
        OK
      </button>
      <button type="button" onClick={onDismiss} style={{ ...box, ...styles.button }}>
        Cancel
      </button>
    </form>
  );
}

const styles = {
  row: { display: 'flex', flexWrap: 'wrap', gap: 8 },
  control: { minHeight: 44, boxSizing: 'border-box', font: '1rem system-ui' },
  input: { flex: '1 1 136px', minWidth: 0, padding: '0 12px', outline: 'none' },
  button: { padding: '0 12px', fontWeight: 600, cursor: 'pointer' },
} as const;
