import { View } from 'react-native';
import type { GestureRootType } from './gesture-root.types';

/** Gestures in a browser need no root, and so the first screen does without their library. */
export const GestureRoot: GestureRootType = View;
