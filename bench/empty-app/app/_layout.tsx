/*
 * Renders a bare stack of routes, without options of its own.
 */
import { Stack } from 'expo-router';

export default function EmptyApp() {
  return <Stack />;
}
