/*
 * Edits a list of tokens, each drawn as a chip, with an input behind them for the next one. The
 * list belongs to the caller, while the unfinished text and its problem live here. Typing, the
 * return key, leaving the field and the handle's `commit` all run through `apply`, which stores
 * what the token rules give back and reports a longer list. Removing a token goes straight to
 * `onChange`.
 */
import { useImperativeHandle, useRef, useState, type ComponentRef, type Ref } from 'react';
import { Pressable, View } from 'react-native';
import { Text, TextInput } from '@/platform/text';
import { Chip } from '../components/chip';
import { colors } from '../theme/colors';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { FieldError } from './field-error';
import { FieldLabel } from './field-label';
import type { FieldReview } from './field-review';
import { fieldStyles } from './field-styles';
import { PendingToken } from './pending-token';
import { commitToken, typeTokens, type TypedTokens, type ValidateEntry } from './token-entry';
import { useUnsavedEntries } from './unsaved-entries';
import { useFocusRing } from './use-focus-ring';

export interface TokenFieldHandle {
  /** Adds the entry still being typed, and gives the list as it then is. For Continue and Save. */
  commit(): string[];
}

export type TokenFieldProps = {
  label: string;
  value: readonly string[];
  onChange: (value: string[]) => void;
  placeholder?: string;
  hint?: string;
  /**
   * Asked more than once about the same entry, so it must give the same answer each time and
   * change nothing.
   */
  validate?: ValidateEntry;
  /** Those tokens that wait to be confirmed elsewhere. */
  pending?: readonly string[];
  /** Without it, pressing a pending token removes it like any other. */
  onPendingPress?: (token: string) => void;
  review?: FieldReview;
  ref?: Ref<TokenFieldHandle>;
};

/** A list of short entries: type one, and a comma, the return key or leaving the field adds it. */
export function TokenField({
  label,
  value,
  onChange,
  placeholder = 'Add…',
  hint,
  validate,
  pending = [],
  onPendingPress,
  review,
  ref,
}: TokenFieldProps) {
  const [typed, setTyped] = useState('');
  // A busy phone hands over the last letters and the tap on Save before it draws again.
  const newest = useRef('');
  const [problem, setProblem] = useState<string>();
  const input = useRef<ComponentRef<typeof TextInput>>(null);

  const apply = ({ tokens, text, problem: found }: TypedTokens) => {
    // The ref changes at once, the state only with the next draw. When the return key adds an
    // entry and the blur follows, the second `commit` finds '' here and adds nothing.
    newest.current = text;
    setTyped(text);
    setProblem(found);
    // The token rules only ever append, so an equal length means the same list. This keeps
    // `onChange` quiet for letters that finish no entry.
    if (tokens.length > value.length) onChange(tokens);
    // For the handle's caller, whose own `value` is still the old list at this point.
    return tokens;
  };
  // A rejected entry isn't in the list this returns: it stays in the input with its problem.
  const commit = () => apply(commitToken(value, newest.current, validate));
  // Drops every token spelled exactly like this one.
  const remove = (token: string) => onChange(value.filter((other) => other !== token));
  // Without a dependency list the handle is renewed at each draw, so its `commit` works on the
  // current `value` and `validate`.
  useImperativeHandle(ref, () => ({ commit }));

  // Counts only text still in the input, a rejected entry included; added tokens are the caller's
  // to track.
  useUnsavedEntries(typed !== '');

  const { focused, handlers } = useFocusRing({ onBlur: commit });
  // Null for an empty list, so that the label read out leaves it out; two tokens give "2 added".
  const added = value.length > 0 ? `${value.length} added` : null;

  return (
    <View style={styles.field}>
      <FieldLabel label={label} review={review} />
      <Pressable
        accessible={false}
        focusable={false}
        tabIndex={-1}
        onPress={() => input.current?.focus()}
        style={[
          fieldStyles.box,
          styles.box,
          focused && [fieldStyles.focused, styles.boxFocused],
          !!problem && fieldStyles.errorBorder,
        ]}
      >
        {value.map((token) =>
          pending.includes(token) ? (
            <PendingToken
              key={token}
              token={token}
              onPress={() => (onPendingPress ?? remove)(token)}
            />
          ) : (
            <Chip
              key={token}
              label={token}
              trailingIcon="close"
              accessibilityLabel={`Remove ${token}`}
              onPress={() => remove(token)}
            />
          ),
        )}
        <TextInput
          ref={input}
          {...handlers}
          accessibilityLabel={[label, added, problem].filter(Boolean).join(', ')}
          accessibilityHint="Separate entries with commas"
          autoCapitalize="none"
          autoCorrect={false}
          blurOnSubmit={false}
          onChangeText={(text) => apply(typeTokens(value, text, validate))}
          onSubmitEditing={commit}
          placeholder={value.length === 0 ? placeholder : undefined}
          placeholderTextColor={colors.textTertiary}
          returnKeyType="done"
          style={[fieldStyles.bare, styles.input]}
          value={typed}
        />
      </Pressable>
      <FieldError error={problem} />
      {hint ? <Text style={type.small}>{hint}</Text> : null}
    </View>
  );
}

const styles = themedStyles(() => ({
  field: { gap: space.sm },
  box: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: space.sm,
    paddingVertical: space.sm - 2,
  },
  boxFocused: { paddingVertical: space.sm - 3 },
  input: { minWidth: 96, minHeight: 36, paddingVertical: 0 },
}));
