/*
 * Shows the availability profile under this path; the offers themselves have their own route.
 */
import { AvailabilityProfileScreen } from '@/features/availability/availability-profile-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(AvailabilityProfileScreen);
