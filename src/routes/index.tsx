/*
 * Renders the start route as a single heading, without the theme wrapper.
 */
import { View } from 'react-native';
import { Text } from '@/platform/text';

export default function Today() {
  return (
    <View>
      <Text role="heading">Velno</Text>
    </View>
  );
}
