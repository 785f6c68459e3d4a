import { useIsFocused } from 'expo-router/react-navigation';
import { Activity, memo, useDeferredValue, type ReactNode } from 'react';
import type { RestWhileHidden as Rest } from './rest-while-hidden.types';

type Props = { isResting: boolean; children: ReactNode };

/** Stays as it was drawn last for as long as it rests. */
const Resting = memo(
  ({ children }: Props) => children,
  (_before, { isResting }) => isResting,
);

/**
 * A list that rests has let go of its place, and would look for rows that a shorter one no longer
 * has. So it wakes up with what it knew, and hears of what has changed after that.
 */
export const RestWhileHidden: Rest = function RestWhileHidden({ children }) {
  const isShown = useIsFocused();
  const wasShown = useDeferredValue(isShown);
  return (
    <Activity mode={isShown ? 'visible' : 'hidden'}>
      <Resting isResting={!isShown || !wasShown}>{children}</Resting>
    </Activity>
  );
};
