/*
 * Binds the search path to its screen, wrapped for the theme.
 */
import { SearchScreen } from '@/features/search/search-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(SearchScreen);
