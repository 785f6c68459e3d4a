// Reports of failures: scrubbed, limited in number, and sent only with the user's consent.
export { installErrorReporting } from './install';
export {
  errorReportingConfigured,
  reportBoundaryError,
  reportHandled,
  reportHandledAs,
  setErrorReportingScreen,
} from './reporter';
export { clearReportQueue } from './stored-queue';
