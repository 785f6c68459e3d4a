export { SignIn as default } from '@/features/sign-in';
export { ErrorBoundary } from '@/shell/error-boundary';
