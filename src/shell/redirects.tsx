import { Redirect } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { useStartPath } from './open-group';

/** Where a sign-in in the browser returns to the app. */
export function AuthRedirect() {
  return <Redirect href={useStartPath()} />;
}

/** The path of the app itself opens the first tab. */
export function FirstTab() {
  return <Redirect href={pathTo('settings')} />;
}
