/*
 * Opens the themed credential editor; the id is part of the path.
 */
import { CredentialScreen } from '@/features/credentials/credential-editor';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CredentialScreen);
