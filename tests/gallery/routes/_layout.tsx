/*
 * Puts the stack of gallery routes inside `GalleryFrame`, without headers and on the theme's
 * background colour.
 */
import { Stack } from 'expo-router';
import { colors } from '@/ui/theme/colors';
import { GalleryFrame } from '../frame';

function Pages() {
  return (
    <Stack screenOptions={{ headerShown: false, contentStyle: { backgroundColor: colors.bg } }} />
  );
}

export default function GalleryLayout() {
  return (
    <GalleryFrame>
      <Pages />
    </GalleryFrame>
  );
}
