import type { FlashListRef } from '@shopify/flash-list';
import { useMemo, useRef } from 'react';
import { LayoutAnimation } from 'react-native';
import { useReducedMotion } from '@/ui/theme/accessibility-settings';
import { space } from '@/ui/theme/tokens';
import type { AgendaLine } from './agenda-lines';

/** What moves the list of the calendar besides the finger. */
export function useAgendaMotion() {
  const list = useRef<FlashListRef<AgendaLine>>(null);
  const still = useReducedMotion();
  return useMemo(
    () => ({
      list,

      /** Lets the lines glide to where a change puts them. */
      animated(change: () => void): void {
        if (!still) {
          list.current?.prepareForLayoutAnimationRender();
          LayoutAnimation.configureNext(LayoutAnimation.Presets.easeInEaseOut);
        }
        change();
      },

      /**
       * Scrolls no further than it takes to show a whole line, once a change has been drawn: on a
       * small phone, what a tap brings up may lie below the edge of the screen.
       */
      reveal(isWanted: (line: AgendaLine, index: number) => boolean): void {
        requestAnimationFrame(() => {
          const { current } = list;
          const index = current?.props.data?.findIndex(isWanted) ?? -1;
          const line = index < 0 ? undefined : current?.getLayout(index);
          if (!current || !line) return;
          const offset = current.getAbsoluteLastScrollOffset();
          const lowest = current.getFirstItemOffset() + line.y + line.height + space.sm;
          const below = lowest - offset - current.getWindowSize().height;
          if (below > 0) current.scrollToOffset({ offset: offset + below, animated: !still });
        });
      },
    }),
    [still],
  );
}
