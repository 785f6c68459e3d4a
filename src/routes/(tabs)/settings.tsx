export { SettingsScreen as default } from '@/features/settings';
export { ErrorBoundary } from '@/shell/error-boundary';
