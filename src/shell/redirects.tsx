import { Redirect } from 'expo-router';
import { pathTo } from '@/domain';

/** Where a sign-in in the browser returns to the app: on to the first screen that is open. */
export function AuthRedirect() {
  return <Redirect href={pathTo()} />;
}

/** The path of the app itself opens the first tab. */
export function FirstTab() {
  return <Redirect href={pathTo('settings')} />;
}
