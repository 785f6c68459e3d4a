/*
 * Binds the onboarding path to its screen, wrapped to follow the theme.
 */
import { OnboardingScreen } from '@/features/onboarding/onboarding-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(OnboardingScreen);
