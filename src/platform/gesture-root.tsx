/*
 * Hands on the gesture library's own root view under the app's type.
 */
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import type { GestureRootType } from './gesture-root.types';

export const GestureRoot: GestureRootType = GestureHandlerRootView;
