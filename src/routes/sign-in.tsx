/*
 * Binds the sign-in path to its screen, wrapped for the theme.
 */
import { SignIn } from '@/features/sign-in/sign-in-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(SignIn);
