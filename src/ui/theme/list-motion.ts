import { Easing, FadeIn, FadeOut, LinearTransition, ReduceMotion } from 'react-native-reanimated';
import { motion } from './tokens';

/** How items of an animated list come, go and move. Spread it into an animated view. */
export const listMotion = {
  entering: FadeIn.duration(motion.fast).reduceMotion(ReduceMotion.System),
  exiting: FadeOut.duration(motion.fast).reduceMotion(ReduceMotion.System),
  layout: LinearTransition.duration(motion.fast)
    .easing(Easing.out(Easing.cubic))
    .reduceMotion(ReduceMotion.System),
};
