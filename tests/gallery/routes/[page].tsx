import { useLocalSearchParams } from 'expo-router';
import { Text } from 'react-native';
import { pageNamed } from '../pages';

export default function GalleryPage() {
  const { page } = useLocalSearchParams<{ page: string }>();
  const Page = pageNamed(page);
  return Page ? <Page /> : <Text>There is no page “{page}”.</Text>;
}
