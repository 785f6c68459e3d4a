import type { AccessibilityProps } from 'react-native';

/** For a button that is the chosen one of several: browsers hear "selected" of tabs and options only. */
export function heardAsChosen(isChosen: boolean | undefined): AccessibilityProps {
  const inBrowsers: object = { 'aria-current': isChosen };
  return { 'aria-selected': isChosen, ...inBrowsers };
}
