import { StyleSheet } from 'react-native';
import { themed } from './themed';

type Styles = StyleSheet.NamedStyles<Record<string, unknown>>;

/** `StyleSheet.create` for styles with colours. Call it once, when the module loads. */
export function themedStyles<Named extends StyleSheet.NamedStyles<Named> | Styles>(
  define: () => Named & Styles,
): Readonly<Named> {
  return themed<Named>(() => StyleSheet.create(define()));
}
