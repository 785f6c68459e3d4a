/*
 * Gives the router the tabs' layout, wrapped in `followsTheme`.
 */
import { TabsLayout } from '@/shell/tabs-layout';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(TabsLayout);
