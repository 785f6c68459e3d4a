import { Redirect } from 'expo-router';
import { useStartPath } from './open-group';

/** Where a sign-in in the browser returns to the app. */
export function AuthRedirect() {
  return <Redirect href={useStartPath()} />;
}
