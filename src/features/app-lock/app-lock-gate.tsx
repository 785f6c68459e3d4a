import { lazy, Suspense, useEffect, useLayoutEffect } from 'react';
import { View } from 'react-native';
import { useIsLocked, useLockState } from '@/store/lock-state';
import { useStore } from '@/store/store';
import { setOverlaysHidden } from '@/ui/feedback/overlays';
import { colors } from '@/ui/theme/colors';
import { themedStyles } from '@/ui/theme/themed-styles';

// Most people have the lock off, and their first screen waits for none of it.
const LockLayer = lazy(async () => {
  const { LockLayer: Layer } = await import('@/features/app-lock/lock-layer');
  return { default: Layer };
});

/** Keeps the records from whoever else holds the phone. The last layer of the app. */
export function AppLockGate() {
  const enabled = useStore((state) => state.appLockEnabled);
  const isLocked = useIsLocked();
  const isCovered = useLockState((state) => state.covered);
  const hidesOverlays = enabled && (isLocked || isCovered);

  // Here, since a dialog would also be drawn above a lock that is still loading.
  useLayoutEffect(() => {
    setOverlaysHidden(hidesOverlays);
    return () => setOverlaysHidden(false);
  }, [hidesOverlays]);

  useEffect(() => {
    if (!enabled) useLockState.setState({ locked: false, covered: false });
  }, [enabled]);

  if (!enabled) return null;
  return (
    <Suspense fallback={isLocked ? <View style={styles.cover} /> : null}>
      <LockLayer />
    </Suspense>
  );
}

const styles = themedStyles(() => ({
  cover: { position: 'absolute', inset: 0, backgroundColor: colors.bg },
}));
