export { ErrorBoundary } from '@/shell/error-boundary';
export { AuthRedirect as default } from '@/shell/redirects';
