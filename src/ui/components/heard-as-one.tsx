import { View, type ViewProps } from 'react-native';

type Props = Omit<ViewProps, 'accessibilityLabel'> & { label: string };

/**
 * Texts that a screen reader says as one. A phone goes by `accessible`; a browser ignores a name on
 * what has no role, and would read figures without saying what they are.
 */
export function HeardAsOne({ label, ...props }: Props) {
  return <View accessible role="group" accessibilityLabel={label} {...props} />;
}
