/*
 * Opens the themed trip editor for the id in the path.
 */
import { TripEditor } from '@/features/mileage/trip-editor';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(TripEditor);
