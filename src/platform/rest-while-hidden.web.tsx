import { useIsFocused } from 'expo-router/react-navigation';
import { Activity, memo, useEffect, useState, type ReactNode } from 'react';
import type { RestWhileHidden as Rest } from './rest-while-hidden.types';

type Props = { isResting: boolean; children: ReactNode };

/** Stays as it was drawn last for as long as it rests. */
const Resting = memo(
  ({ children }: Props) => children,
  (_before, { isResting }) => isResting,
);

/** Longer than the browser takes to report the heights of the rows that show again. */
const WAKING_MS = 50;

/**
 * A list that rests has let go of its place, and would look for rows that a shorter one no longer
 * has. So it wakes up with what it knew, and hears of what has changed after that.
 */
export const RestWhileHidden: Rest = function RestWhileHidden({ children }) {
  const isShown = useIsFocused();
  const [isAwake, setAwake] = useState(isShown);
  useEffect(() => {
    if (!isShown) return undefined;
    const waking = setTimeout(() => setAwake(true), WAKING_MS);
    return () => {
      clearTimeout(waking);
      setAwake(false);
    };
  }, [isShown]);
  return (
    <Activity mode={isShown ? 'visible' : 'hidden'}>
      <Resting isResting={!isShown || !isAwake}>{children}</Resting>
    </Activity>
  );
};
