/** Where the on-screen keyboard stands in the window, or stood. */
export type KeyboardFrame = {
  readonly top: number;
  readonly height: number;
  /** The milliseconds it takes to come or go, where the system tells. */
  readonly duration?: number;
};

export type KeyboardListener = {
  /** The keyboard has appeared, or has another height now. */
  readonly onShow: (frame: KeyboardFrame) => void;
  readonly onHide: (frame: KeyboardFrame) => void;
};

/** Something on the screen that can say where in the window it is. */
export interface Measurable {
  measureInWindow(answer: (x: number, y: number, width: number, height: number) => void): void;
}

export interface Keyboard {
  /** The kind for an amount that may be below zero. On iPhones, those for numbers have no minus. */
  readonly withMinus: 'numeric' | 'numbers-and-punctuation';
  /** Gives the function that ends it. */
  subscribe(listener: KeyboardListener): () => void;
  /** The text field that has focus now. */
  focusedField(): Measurable | null;
}
