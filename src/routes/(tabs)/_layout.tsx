export { ErrorBoundary } from '@/shell/error-boundary';
export { TabsLayout as default } from '@/shell/tabs-layout';
