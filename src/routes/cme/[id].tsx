/*
 * Opens one CME activity in the themed editor, by its path id.
 */
import { CmeActivityEditor } from '@/features/cme/cme-activity-editor';
import { followsTheme } from '@/ui/theme/follows-theme';

export { ErrorBoundary } from '@/shell/error-boundary';
export default followsTheme(CmeActivityEditor);
