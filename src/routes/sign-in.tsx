export { SignIn as default } from '@/features/sign-in/sign-in-screen';
export { ErrorBoundary } from '@/shell/error-boundary';
