import { Easing, FadeIn, FadeOut, LinearTransition, ReduceMotion } from 'react-native-reanimated';
import { motion } from './tokens';

/** How items of an animated list come, go and move. Spread it into an animated view. */
export const listMotion = {
  entering: FadeIn.duration(motion.fast).reduceMotion(ReduceMotion.System),
  exiting: FadeOut.duration(motion.fast).reduceMotion(ReduceMotion.System),
  layout: LinearTransition.duration(motion.fast)
    // A cubic ease-out. A browser knows it by these figures only, and else complains for each cell.
    .easing(Easing.bezier(0.33, 1, 0.68, 1))
    .reduceMotion(ReduceMotion.System),
};
