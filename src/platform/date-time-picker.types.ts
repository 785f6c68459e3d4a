import type { RefObject } from 'react';
import type { View } from 'react-native';

export type DateTimePickerProps = {
  /** The date and time it starts from. Picking a date keeps the time of day, and the reverse. */
  readonly value: Date;
  readonly mode: 'date' | 'time';
  readonly onPick: (date: Date) => void;
  /** Closed without an answer. */
  readonly onDismiss: () => void;
  /** The field that opened it, which has the focus again afterwards. A phone sees to that itself. */
  readonly field: RefObject<View | null>;
  /** For a picker that is drawn within the page. */
  readonly look: {
    readonly surface: string;
    readonly border: string;
    readonly ink: string;
    readonly primary: string;
    readonly onPrimary: string;
    readonly corner: number;
  };
};
