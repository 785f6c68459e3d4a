/** "ask" while the system would still ask the user; "blocked" when only its settings help. */
export type NotificationPermission = 'on' | 'ask' | 'blocked';

export type PhoneNotification = {
  readonly id: string;
  readonly title: string;
  readonly body: string;
  /** Comes back with a tap. */
  readonly data: Readonly<Record<string, string>>;
};

/** As the phone keeps it: an older version may have left anything. */
export type WaitingNotification = {
  readonly id: string;
  readonly title: string | null;
  readonly body: string | null;
  readonly data: unknown;
};

export type NotificationTap = { readonly id: string; readonly data: unknown };

/** The notifications that the phone shows by itself, without a server. */
export interface Notifications {
  permission(): Promise<NotificationPermission>;
  /** Whether the user allows them. */
  requestPermission(): Promise<boolean>;
  show(notification: PhoneNotification): Promise<void>;
  /** Shows it at a later time, also when the app is closed by then. Replaces one with its id. */
  schedule(notification: PhoneNotification, at: Date): Promise<void>;
  listScheduled(): Promise<readonly WaitingNotification[]>;
  cancel(id: string): Promise<void>;
  cancelAll(): Promise<void>;
  /** Takes away those that the user sees. */
  dismissAll(): Promise<void>;
  /** The number on the app's icon. */
  setBadge(count: number): Promise<void>;
  /**
   * Calls the listener for every tap on one, that which started the app included. Gives the function
   * that ends it.
   */
  onTap(listener: (tap: NotificationTap) => void): () => void;
}
