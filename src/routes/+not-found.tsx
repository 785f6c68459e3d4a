export { ErrorBoundary } from '@/shell/error-boundary';
export { NotFound as default } from '@/shell/not-found';
