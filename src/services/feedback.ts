/*
 * Sends feedback and hands every failure back as a code in a Result, so callers needn't catch.
 * Device details are read separately, and the caller decides whether the request includes them.
 * What the API throws is first sorted into a code, then reported unless the network was at fault.
 */
import {
  feedbackErrorFromStatus,
  type FeedbackDeviceInfo,
  type FeedbackRequest,
  type FeedbackResponse,
  type FeedbackSendError,
} from '@/domain/feedback';
import { isNetworkFailure, NetworkPageError } from '@/domain/server/network-failure';
import { err, ok, type Result } from '@/domain/values/result';
import { device } from '@/platform/device';
import { useStore } from '@/store/store';
import { reportHandled } from './error-reports/reporter';
import { api } from './server/api';
import { ApiError, isAccountUnknown } from './server/api-error';
import { DemoModeError } from './session/demo-guard';

/** What the app can tell about itself and the phone. A browser tells nothing. */
export function readFeedbackDeviceInfo(): FeedbackDeviceInfo {
  const { appVersion, buildNumber, manufacturer, model, osVersion } = device;
  const phone = [manufacturer, model].filter(Boolean).join(' ');
  const system = osVersion && `Android ${osVersion}`;
  // A and B with version 14 give "A B, Android 14". Missing parts leave no stray separators, and
  // with none at all the model is null.
  return {
    appVersion: appVersion && buildNumber ? `${appVersion} (${buildNumber})` : appVersion,
    deviceModel: [phone, system].filter(Boolean).join(', ') || null,
  };
}

function sendErrorOf(error: unknown): FeedbackSendError {
  // Has to come before the status, which would turn this 401 into failed.
  if (isAccountUnknown(error)) return 'sign_in';
  if (error instanceof ApiError) return feedbackErrorFromStatus(error.status);
  // Asked before the general network test, so that it keeps its own code even if that one matches
  // too.
  if (error instanceof NetworkPageError) return 'network_page';
  if (isNetworkFailure(error)) return 'offline';
  return error instanceof DemoModeError ? 'unavailable' : 'failed';
}

export async function sendFeedback(
  request: FeedbackRequest,
): Promise<Result<FeedbackResponse, FeedbackSendError>> {
  // Without a session, no request is made and nothing is reported.
  if (!useStore.getState().session) return err('sign_in');
  try {
    return ok(await api.sendFeedback(request));
  } catch (error) {
    const code = sendErrorOf(error);
    if (!isNetworkFailure(error)) {
      reportHandled(error, {
        area: 'feedback',
        level: 'warning',
        detail: { operation: 'sendFeedback' },
      });
    }
    return err(code);
  }
}
