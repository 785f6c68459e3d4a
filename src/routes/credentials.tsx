/*
 * Shows the credentials screen under the plural path; the singular one takes an id.
 */
import { CredentialsScreen } from '@/features/credentials/credentials-screen';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CredentialsScreen);
