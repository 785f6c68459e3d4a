/*
 * Shows a text input between a search icon and, while there is text, a button that empties it. The
 * text lives with the caller: typing and the button both go through `onChange`, and the field
 * shows a change once it comes back as `value`.
 */
import type { ComponentRef, Ref } from 'react';
import { Pressable, View, type TextInputProps } from 'react-native';
import { TextInput } from '@/platform/text';
import { Icon } from '../components/icon';
import { colors } from '../theme/colors';
import { pressed as whilePressed } from '../theme/surfaces';
import { themedStyles } from '../theme/themed-styles';
import { hit, space } from '../theme/tokens';
import { fieldStyles } from './field-styles';
import { useFocusRing } from './use-focus-ring';

type Props = Omit<TextInputProps, 'accessibilityLabel' | 'onChange' | 'onChangeText' | 'value'> & {
  /** Read out; what is drawn is the placeholder. */
  label: string;
  value: string;
  onChange: (text: string) => void;
  /**
   * Not taken out by name below, so it reaches the text input within `...input`.
   */
  ref?: Ref<ComponentRef<typeof TextInput>>;
};

/** Where words are typed that a list is to be searched for. */
export function SearchField({
  label,
  value,
  onChange,
  placeholder = 'Search',
  style,
  onFocus,
  onBlur,
  ...input
}: Props) {
  // The caller's two listeners go through the hook because `...input` is spread after `handlers`:
  // left in there, they would replace these and the box would miss the focus.
  const { focused, handlers } = useFocusRing({ onFocus, onBlur });
  return (
    <View style={[fieldStyles.box, styles.box, focused && fieldStyles.focused]}>
      <Icon name="search" size={18} color={colors.muted} />
      <TextInput
        role="searchbox"
        accessibilityLabel={label}
        autoCapitalize="none"
        autoCorrect={false}
        clearButtonMode="never"
        onChangeText={onChange}
        placeholder={placeholder}
        placeholderTextColor={colors.textTertiary}
        returnKeyType="search"
        {...handlers}
        {...input}
        style={[fieldStyles.bare, style]}
        value={value}
      />
      {value === '' ? null : (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`Clear ${label}`}
          onPress={() => onChange('')}
          style={({ pressed }) => [styles.clear, pressed && whilePressed.content]}
        >
          <Icon name="close-circle" size={18} color={colors.muted} />
        </Pressable>
      )}
    </View>
  );
}

/**
 * The negative margin lets the wide touch area of `clear` reach `space.md` further right, without
 * pushing its icon inward.
 */
const styles = themedStyles(() => ({
  box: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  clear: {
    width: hit.min,
    minHeight: hit.min,
    alignItems: 'center',
    justifyContent: 'center',
    marginRight: -space.md,
  },
}));
