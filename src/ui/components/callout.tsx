/*
 * Draws a notice box with an icon, an optional title and body paragraphs, and up to two presses.
 * `Callout` settles the tone, neutral when none is given, and paints the box with it;
 * `CalloutContent` takes its text colour and default icon from the same tone. With `onPress` the
 * content is wrapped in a button, otherwise in a plain view of the same style. The dismiss button
 * stands beside that wrapper, not inside it, so the two presses stay apart.
 */
import { Pressable, View } from 'react-native';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useTap } from '../navigation/use-tap';
import { colors } from '../theme/colors';
import type { IconName } from '../theme/icon-name';
import { pressed as whilePressed } from '../theme/surfaces';
import { type } from '../theme/text-styles';
import { themedStyles } from '../theme/themed-styles';
import { hit, radius, space } from '../theme/tokens';
import { tones, type Tone } from '../theme/tones';
import { Icon } from './icon';

const GLYPH = 18;

/**
 * The Record type demands an icon for every `Tone`, so a new tone without one doesn't compile. An
 * `icon` from the caller comes first.
 */
const TONE_ICONS: Readonly<Record<Tone, IconName>> = {
  neutral: 'information-circle',
  primary: 'bulb-outline',
  info: 'information-circle',
  success: 'checkmark-circle',
  warn: 'alert-circle',
  danger: 'warning',
};

type Props = {
  tone?: Tone;
  icon?: IconName;
  /** Without one, the body says it all. */
  title?: string;
  /** A paragraph, or one for each text. */
  body?: string | readonly string[];
  onPress?: () => void;
  accessibilityHint?: string;
  /**
   * The box keeps no state of its own and stays until the caller stops rendering it.
   */
  onDismiss?: () => void;
  dismissLabel?: string;
};

/** A notice in a box of its tone. */
export function Callout(props: Props) {
  const { tone = 'neutral', onPress, onDismiss } = props;
  // Both hooks run on every render, as hooks must, even where a callback is missing and its button
  // isn't drawn.
  const press = useTap(() => onPress?.());
  const dismiss = useTap(() => onDismiss?.());
  return (
    <View style={[styles.box, { backgroundColor: tones[tone].bg }]}>
      {onPress ? (
        <Pressable
          accessibilityRole="button"
          accessibilityHint={props.accessibilityHint}
          onPress={press}
          style={({ pressed }) => [styles.content, pressed && whilePressed.content]}
        >
          <CalloutContent {...props} tone={tone} />
        </Pressable>
      ) : (
        <View style={styles.content}>
          <CalloutContent {...props} tone={tone} />
        </View>
      )}
      {onDismiss ? (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={props.dismissLabel ?? 'Dismiss'}
          hitSlop={(hit.min - GLYPH) / 2}
          onPress={dismiss}
          style={({ pressed }) => [styles.dismiss, pressed && whilePressed.content]}
        >
          <Icon name="close" size={GLYPH} color={colors.muted} />
        </Pressable>
      ) : null}
    </View>
  );
}

/**
 * Reads `onPress` only to decide on the chevron; the wrapper in `Callout` handles the press.
 */
function CalloutContent({ tone, icon, title, body, onPress }: Props & { tone: Tone }) {
  const { fg } = tones[tone];
  // One text becomes a list of one and a missing body an empty list, so a single map draws them
  // all.
  const paragraphs = typeof body === 'string' ? [body] : (body ?? []);
  return (
    <>
      <Icon name={icon ?? TONE_ICONS[tone]} size={GLYPH} color={fg} style={styles.glyph} />
      <View style={styles.texts}>
        {title ? <Text style={[type.section, { color: fg }]}>{keepDots(title)}</Text> : null}
        {paragraphs.map((text, index) => (
          <Text key={index} style={styles.body}>
            {keepDots(text)}
          </Text>
        ))}
      </View>
      {onPress ? <Icon name="chevron-forward" size={GLYPH} color={fg} /> : null}
    </>
  );
}

const styles = themedStyles(() => ({
  box: { flexDirection: 'row', alignItems: 'flex-start', borderRadius: radius.lg },
  content: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: space.sm,
    padding: space.md,
  },
  // Sits on the first line of the texts.
  glyph: { marginTop: 1 },
  texts: { flex: 1, gap: space.xs },
  body: { ...type.small, color: colors.ink },
  dismiss: { marginTop: space.md, marginRight: space.md, marginLeft: -space.xs },
}));
