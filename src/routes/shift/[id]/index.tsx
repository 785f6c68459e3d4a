/*
 * Shows one shift's details; as an index, it leaves room for nested paths.
 */
import { ShiftDetailScreen } from '@/features/shifts/shift-detail-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(ShiftDetailScreen);
