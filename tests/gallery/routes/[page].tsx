import { useLocalSearchParams } from 'expo-router';
import { createElement } from 'react';
import { Text } from '@/platform/text';
import { pageNamed } from '../pages';

export default function GalleryPage() {
  const { page } = useLocalSearchParams<{ page: string }>();
  const found = pageNamed(page);
  return found ? createElement(found) : <Text>There is no page “{page}”.</Text>;
}
