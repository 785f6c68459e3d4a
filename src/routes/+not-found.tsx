/*
 * Shown, with the theme applied, for paths no other route matches.
 */
import { NotFound } from '@/shell/not-found';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(NotFound);
