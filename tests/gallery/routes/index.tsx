/*
 * Lists a link for each of `pageNames`, where the name serves as label, key and path alike.
 */
import { Link } from 'expo-router';
import { ScrollView } from 'react-native';
import { pageNames } from '../pages';

export default function GalleryIndex() {
  return (
    <ScrollView contentContainerStyle={{ padding: 16, gap: 8 }}>
      {pageNames.map((name) => (
        <Link key={name} href={`/${name}`}>
          {name}
        </Link>
      ))}
    </ScrollView>
  );
}
