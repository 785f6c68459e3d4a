import { useState } from 'react';
import { PanResponder, type GestureResponderHandlers } from 'react-native';
import { mouse } from '@/platform/mouse';
import { useLatestCallback } from '@/ui/components/use-latest-callback';

/** Where a finger means a swipe and neither a tap nor a scroll. */
const CLAIM = 12;
/** A shorter swipe changes nothing. */
const TURN = 50;

type Swipe = {
  /** +1 is the next page, under a finger that moved left. */
  onPage: (step: 1 | -1) => void;
  /** How far the finger has moved sideways; 0 once it has let go. */
  onMove: (distance: number) => void;
};

/** Touch handlers for what pages back and forth. */
export function useHorizontalSwipe({ onPage, onMove }: Swipe): GestureResponderHandlers {
  const page = useLatestCallback(onPage);
  const move = useLatestCallback(onMove);
  const [responder] = useState(() =>
    PanResponder.create({
      onMoveShouldSetPanResponder: (_event, { dx, dy }) =>
        Math.abs(dx) > CLAIM && Math.abs(dx) > 2 * Math.abs(dy),
      onPanResponderTerminationRequest: () => false,
      onPanResponderMove: (_event, { dx }) => move(dx),
      onPanResponderTerminate: () => move(0),
      onPanResponderRelease(_event, { dx }) {
        mouse.ignoreClickAfterDrag();
        move(0);
        if (Math.abs(dx) >= TURN) page(dx < 0 ? 1 : -1);
      },
    }),
  );
  return responder.panHandlers;
}
