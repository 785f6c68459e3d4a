import { createContext, use, type ComponentProps, type ReactNode } from 'react';
import Animated from 'react-native-reanimated';
import { listMotion } from '../theme/list-motion';

const Animating = createContext(false);

type ScopeProps = {
  /** From `useListLayoutAnimation`. */
  animating: boolean;
  /** The list. */
  children?: ReactNode;
};

/** Lets the cells of a list move while its data changes, and only then. */
export function ListAnimationScope({ animating, children }: ScopeProps) {
  return <Animating value={animating}>{children}</Animating>;
}

/** What an animated list draws every item in. */
export function AnimatedCell(props: ComponentProps<typeof Animated.View>) {
  const motion = use(Animating) ? listMotion : undefined;
  return <Animated.View {...props} {...motion} />;
}
