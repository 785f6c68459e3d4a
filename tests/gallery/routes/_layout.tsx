import { Stack } from 'expo-router';
import { GalleryFrame } from '../frame';

export default function GalleryLayout() {
  return (
    <GalleryFrame>
      <Stack screenOptions={{ headerShown: false }} />
    </GalleryFrame>
  );
}
