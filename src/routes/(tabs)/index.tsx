export { ErrorBoundary } from '@/shell/error-boundary';
export { FirstTab as default } from '@/shell/redirects';
