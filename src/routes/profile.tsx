/*
 * Binds the profile path to its screen, wrapped for the theme.
 */
import { ProfileScreen } from '@/features/profile/profile-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ProfileScreen);
