/*
 * Puts Expo's answers about unlocking the device into the app's own few words. Levels and kinds
 * are translated, and a prompt comes down to yes or no.
 */
import {
  authenticateAsync,
  AuthenticationType,
  cancelAuthenticate,
  getEnrolledLevelAsync,
  SecurityLevel,
  supportedAuthenticationTypesAsync,
} from 'expo-local-authentication';
import type { BiometricKind, LocalAuthentication } from './local-authentication.types';

const KINDS: Readonly<Record<AuthenticationType, BiometricKind>> = {
  [AuthenticationType.FINGERPRINT]: 'fingerprint',
  [AuthenticationType.FACIAL_RECOGNITION]: 'face',
  [AuthenticationType.IRIS]: 'other',
};

export const localAuthentication: LocalAuthentication = {
  async enrolledLevel() {
    const level = await getEnrolledLevelAsync();
    if (level === SecurityLevel.NONE) return 'none';
    // Expo tells weak biometrics from strong ones; both count as "biometric" here.
    return level === SecurityLevel.SECRET ? 'secret' : 'biometric';
  },
  async biometricKinds() {
    return (await supportedAuthenticationTypesAsync()).map((type) => KINDS[type]);
  },
  async prompt(promptMessage) {
    // A prompt that is cancelled or failed gives false alike: the reason is dropped.
    const { success } = await authenticateAsync({ promptMessage, cancelLabel: 'Cancel' });
    return success;
  },
  // The caller gets no promise, so a rejection has to be caught here.
  cancelPrompt: () => void cancelAuthenticate().catch(() => undefined),
};
