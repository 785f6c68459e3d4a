import { useLayoutEffect, useState } from 'react';
import { Animated, Modal, View } from 'react-native';
import { APP_LOCK_TIMEOUT_MS } from '@/domain/records/app-lock-timeout';
import { NATIVE_DRIVER } from '@/platform/native-driver';
import { useStore } from '@/store/store';
import { useHiddenPicture } from '@/ui/hidden-picture';
import { colors } from '@/ui/theme/colors';
import { themedStyles } from '@/ui/theme/themed-styles';
import { LockScreen, PrivacyCover } from './lock-face';
import { useUnlockMethod } from './unlock-method';
import { useAppLock } from './use-app-lock';

const FADE_MS = 220;

/** What an app with the lock on shows above all else, and to whom. */
export function LockLayer() {
  const timeoutMs = useStore((state) => APP_LOCK_TIMEOUT_MS[state.appLockTimeout]);
  const { locked, covered, unlock } = useAppLock(timeoutMs);
  const isShown = locked || covered;
  const method = useUnlockMethod();
  const layer = useFadingLayer(isShown);
  /** The face that was shown last, which is the one to fade out. */
  const [wasLocked, setWasLocked] = useState(locked);
  if (isShown && wasLocked !== locked) setWasLocked(locked);

  // The system takes its picture of the app before the cover can be drawn.
  useHiddenPicture();

  if (!layer.isThere) return null;
  const lockScreen = <LockScreen method={method} onUnlock={() => void unlock()} />;
  return (
    <>
      <Animated.View
        aria-hidden={locked}
        style={[styles.layer, { opacity: layer.opacity }, !isShown && styles.leaving]}
      >
        {wasLocked ? lockScreen : <PrivacyCover />}
      </Animated.View>
      {/* The same again in a window of its own: it takes the back button, the keyboard and the
          screen reader with it, whatever opens below. */}
      <Modal visible={locked} transparent statusBarTranslucent navigationBarTranslucent>
        <View style={styles.layer}>{lockScreen}</View>
      </Modal>
    </>
  );
}

/** A layer that is there at once, and fades out. */
function useFadingLayer(isShown: boolean) {
  const [opacity] = useState(() => new Animated.Value(1));
  const [isThere, setIsThere] = useState(isShown);
  if (isShown && !isThere) setIsThere(true);

  useLayoutEffect(() => {
    if (!isThere) return undefined;
    if (isShown) {
      opacity.setValue(1);
      return undefined;
    }
    const fade = Animated.timing(opacity, {
      toValue: 0,
      duration: FADE_MS,
      useNativeDriver: NATIVE_DRIVER,
    });
    fade.start(({ finished }) => {
      if (finished) setIsThere(false);
    });
    return () => fade.stop();
  }, [isShown, isThere, opacity]);

  return { isThere, opacity };
}

const styles = themedStyles(() => ({
  layer: { position: 'absolute', inset: 0, backgroundColor: colors.bg },
  leaving: { pointerEvents: 'none' },
}));
