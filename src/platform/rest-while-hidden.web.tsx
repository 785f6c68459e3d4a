import { useIsFocused } from 'expo-router/react-navigation';
import { Activity } from 'react';
import type { RestWhileHidden as Rest } from './rest-while-hidden.types';

export const RestWhileHidden: Rest = function RestWhileHidden({ children }) {
  return <Activity mode={useIsFocused() ? 'visible' : 'hidden'}>{children}</Activity>;
};
