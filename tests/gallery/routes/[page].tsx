/*
 * Shows the gallery page that the `page` part of the route names, or a line of text when
 * `pageNamed` finds none.
 */
import { useLocalSearchParams } from 'expo-router';
import { createElement } from 'react';
import { Text } from '@/platform/text';
import { followsTheme } from '@/ui/theme/follows-theme';
import { pageNamed } from '../pages';

function GalleryPage() {
  const { page } = useLocalSearchParams<{ page: string }>();
  const found = pageNamed(page);
  return found ? createElement(found) : <Text>There is no page “{page}”.</Text>;
}

export default followsTheme(GalleryPage);
