import {
  forwardRef,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
  type ComponentRef,
} from 'react';
import {
  StyleSheet,
  Text as BaseText,
  TextInput as BaseTextInput,
  type StyleProp,
  type TextInputProps,
  type TextProps,
  type TextStyle,
} from 'react-native';

// A phone enlarges every text by the user's font scale, a browser does not do it for sizes in
// pixels. The browser's own setting is the root font size, 16 pixels being standard.
const STANDARD_ROOT_PX = 16;

let measured: number | undefined;

function measure(): number {
  if (typeof document === 'undefined') return 1;
  const root = parseFloat(getComputedStyle(document.documentElement).fontSize);
  return root > 0 ? root / STANDARD_ROOT_PX : 1;
}

/** Every text asks for it while it is drawn, when measuring makes the browser lay out the page. */
function fontScale(): number {
  measured ??= measure();
  return measured;
}

function subscribe(changed: () => void): () => void {
  const follow = () => {
    measured = undefined;
    changed();
  };
  window.addEventListener('resize', follow);
  return () => window.removeEventListener('resize', follow);
}

/** How much larger than standard the user wants text: 1 is standard. */
export function useFontScale(): number {
  return useSyncExternalStore(subscribe, fontScale, () => 1);
}

/** The room that a digit in bold takes at most, in font sizes: browsers have many fonts. */
export const DIGIT_WIDTH = 0.7;

/** A browser enlarges no text by itself, so those that the navigator draws stay as they are. */
export function useSystemFontScale(): number {
  return 1;
}

type ScalingProps = Pick<TextProps, 'allowFontScaling' | 'maxFontSizeMultiplier'>;

function useScaled(style: StyleProp<TextStyle>, props: ScalingProps): StyleProp<TextStyle> {
  const wanted = useFontScale();
  if (wanted === 1 || props.allowFontScaling === false) return style;
  const most = props.maxFontSizeMultiplier;
  const scale = most != null && most >= 1 ? Math.min(wanted, most) : wanted;
  const flat = StyleSheet.flatten(style) ?? {};
  return {
    ...flat,
    ...(typeof flat.fontSize === 'number' && { fontSize: flat.fontSize * scale }),
    ...(typeof flat.lineHeight === 'number' && { lineHeight: flat.lineHeight * scale }),
  };
}

// Where it is a fraction too wide for its box, a browser would replace its last letters by dots.
const unmarked: object = { textOverflow: 'clip' };

/** A phone shrinks such a text until it fits its line, which a browser has no setting for. */
function FittedText(props: TextProps) {
  const element = useRef<ComponentRef<typeof BaseText>>(null);
  const [shrunk, setShrunk] = useState(1);
  const [givenWidth, setGivenWidth] = useState(0);
  const tooWide = useRef({ text: '', room: 0, shrunk: 0 });
  const style = StyleSheet.flatten(useScaled(props.style, props)) ?? {};
  const fullSize = style.fontSize ?? 14;
  const fontSize = fullSize * shrunk;

  useLayoutEffect(() => {
    const line: unknown = element.current;
    if (!(line instanceof HTMLElement)) return;
    const content = document.createRange();
    content.selectNodeContents(line);
    const { width, paddingLeft, paddingRight } = getComputedStyle(line);
    const room = parseFloat(width) - parseFloat(paddingLeft) - parseFloat(paddingRight);
    const wanted = content.getBoundingClientRect().width;
    const next = Math.min(1, Math.floor((100 * shrunk * room) / wanted) / 100);
    const text = `${fullSize} ${String(props.children)}`;
    // A box that is as wide as its text is always a fraction too narrow, and growing back by a
    // single step would only make the text shrink again: neither may go on for ever.
    if (wanted > room + 1) {
      tooWide.current = { text, room, shrunk };
      if (next > 0) setShrunk(next);
      return;
    }
    // Browsers round the widths of letters: by them, a size may seem to fit that was too wide before.
    const last = tooWide.current;
    const wasTooWide = last.text === text && room <= last.room && next >= last.shrunk;
    if (next > shrunk + 0.011 && !wasTooWide) setShrunk(next);
  }, [fontSize, fullSize, givenWidth, props.children, shrunk]);

  return (
    <BaseText
      {...props}
      ref={element}
      onLayout={(event) => {
        setGivenWidth(event.nativeEvent.layout.width);
        props.onLayout?.(event);
      }}
      style={[style, { fontSize }, unmarked]}
    />
  );
}

// A phone breaks a word that is longer than its line. A browser would rather let a link, or a name
// without spaces, run out of the screen.
const breaking: TextStyle = { minWidth: 0, maxWidth: '100%' };

// Leaves no short word alone on the last line, as `keepLastWord` does on phones.
const balanced: object = { textWrapStyle: 'pretty' };

/** A heading stands below the title of its screen, unless it is that title and says so. */
function withLevel(props: TextProps & { 'aria-level'?: number }): TextProps {
  if (props.accessibilityRole !== 'header') return props;
  const level: object = { 'aria-level': props['aria-level'] ?? 2 };
  return { ...props, ...level };
}

export const Text = forwardRef<ComponentRef<typeof BaseText>, TextProps>(function Text(given, ref) {
  const props = withLevel(given);
  const style = useScaled(props.style, props);
  if (props.adjustsFontSizeToFit) return <FittedText {...props} />;
  return <BaseText {...props} ref={ref} style={[breaking, balanced, style]} />;
});

// A phone draws no frame of its own around the input in use, and a box of several lines grows with
// its text.
const unframed: object = { outlineStyle: 'none' };
const growing: object = { fieldSizing: 'content' };

export const TextInput = forwardRef<ComponentRef<typeof BaseTextInput>, TextInputProps>(
  function TextInput(props, ref) {
    const style = useScaled(props.style, props);
    const look = [unframed, props.multiline && growing, style];
    return <BaseTextInput {...props} ref={ref} style={look} />;
  },
);
