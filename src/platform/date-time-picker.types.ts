export type DateTimePickerProps = {
  /** The date and time it starts from. Picking a date keeps the time of day, and the reverse. */
  readonly value: Date;
  readonly mode: 'date' | 'time';
  readonly onPick: (date: Date) => void;
  /** Closed without an answer. */
  readonly onDismiss: () => void;
};
