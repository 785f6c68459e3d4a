export { OnboardingScreen as default } from '@/features/onboarding';
export { ErrorBoundary } from '@/shell/error-boundary';
