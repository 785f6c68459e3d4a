export { OnboardingScreen as default } from '@/features/onboarding/onboarding-screen';
export { ErrorBoundary } from '@/shell/error-boundary';
