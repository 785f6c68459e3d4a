/** What the user has set up to unlock the device with. */
export type EnrolledLevel = 'none' | 'secret' | 'biometric';

export type BiometricKind = 'face' | 'fingerprint' | 'other';

/** Asks whether the person at the device is its owner. */
export interface LocalAuthentication {
  enrolledLevel(): Promise<EnrolledLevel>;
  /** What the device could recognize, enrolled or not. */
  biometricKinds(): Promise<readonly BiometricKind[]>;
  /** Whether they are. Rejects when the device can't ask. */
  prompt(message: string): Promise<boolean>;
  /** Ends the prompt that is open, which then answers false. */
  cancelPrompt(): void;
}
