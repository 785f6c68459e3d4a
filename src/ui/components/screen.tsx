import { useRef, useState, type ReactNode } from 'react';
import {
  ScrollView,
  View,
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  type StyleProp,
  type ViewStyle,
} from 'react-native';
import { colors } from '../theme/colors';
import { themedStyles } from '../theme/themed-styles';
import { space } from '../theme/tokens';
import { refreshControl, type Refresh } from './refresh-control';
import { ScreenFooter, type FooterNoteTone } from './screen-footer';
import { useKeyboardAvoidingScroll } from './use-keyboard-avoiding-scroll';

type Props = {
  children?: ReactNode;
  /** False for a page that fills the space instead of scrolling. */
  scroll?: boolean;
  /** Stays at the bottom, usually the buttons that save or send. */
  footer?: ReactNode;
  /** Above the footer, for instance what is missing before the user can save. */
  footerNote?: string;
  footerNoteTone?: FooterNoteTone;
  /** Pulling the page down asks for new data. */
  refresh?: Refresh;
  avoidKeyboard?: boolean;
  /** In the middle when the content is lower than the page. */
  centered?: boolean;
  style?: StyleProp<ViewStyle>;
};

/** The body of a screen, below the navigation header. */
export function Screen({
  children,
  scroll = true,
  footer,
  footerNote,
  footerNoteTone = 'muted',
  refresh,
  avoidKeyboard = true,
  centered = false,
  style,
}: Props) {
  const avoiding = useKeyboardAvoidingScroll(avoidKeyboard);
  const content = useContentBelow();

  const onScroll = (event: NativeSyntheticEvent<NativeScrollEvent>) => {
    avoiding.trackOffset?.(event);
    content.noteOffset(event.nativeEvent.contentOffset.y);
  };

  return (
    <View
      ref={avoiding.containerRef}
      style={[styles.screen, { paddingBottom: avoiding.inset }]}
      {...avoiding.focusHandlers}
    >
      {scroll ? (
        <ScrollView
          ref={avoiding.scrollRef}
          automaticallyAdjustKeyboardInsets={avoiding.automaticallyAdjustKeyboardInsets}
          keyboardShouldPersistTaps="handled"
          onContentSizeChange={(_width, height) => {
            avoiding.trackHeight(height);
            content.noteHeight(height);
          }}
          onLayout={({ nativeEvent }) => content.noteViewport(nativeEvent.layout.height)}
          onScroll={onScroll}
          refreshControl={refresh && refreshControl(refresh)}
          scrollEventThrottle={16}
          style={styles.fill}
          contentContainerStyle={[styles.content, centered && styles.centeredContent, style]}
        >
          {children}
        </ScrollView>
      ) : (
        <View style={[styles.fill, centered && styles.centered, style]}>{children}</View>
      )}
      {footer ? (
        <ScreenFooter
          raised={!scroll || content.isBelow}
          note={footerNote}
          noteTone={footerNoteTone}
          keyboard={avoiding.inset}
        >
          {footer}
        </ScreenFooter>
      ) : null}
    </View>
  );
}

/** Tells whether the content of a scroll area goes on below its bottom edge. */
function useContentBelow() {
  const [isBelow, setIsBelow] = useState(false);
  const size = useRef({ offset: 0, height: 0, viewport: 0 });

  const note = (change: Partial<typeof size.current>) => {
    size.current = { ...size.current, ...change };
    const { offset, height, viewport } = size.current;
    setIsBelow(height - offset - viewport > 1);
  };
  return {
    isBelow,
    noteOffset: (offset: number) => note({ offset }),
    noteHeight: (height: number) => note({ height }),
    noteViewport: (viewport: number) => note({ viewport }),
  };
}

const styles = themedStyles(() => ({
  screen: { flex: 1, backgroundColor: colors.bg },
  fill: { flex: 1 },
  content: { gap: space.lg, padding: space.lg, paddingBottom: 2 * space.xxl },
  centeredContent: { flexGrow: 1, justifyContent: 'center' },
  centered: { justifyContent: 'center' },
}));
