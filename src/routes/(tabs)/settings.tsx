export { SettingsScreen as default } from '@/features/settings/settings-screen';
export { ErrorBoundary } from '@/shell/error-boundary';
