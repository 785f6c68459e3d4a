import { expect, test } from 'vitest';
import { apiRouteTemplate } from './api-route-template';
import { redactEvent, resolveOstrelTarget, truncateEvent } from './collector';
import { ERROR_REPORTING_POLICY, ErrorReportingPolicySchema } from './policy';
import { handledErrorContext, MobileErrorContextSchema } from './report-context';
import { createReportThrottle } from './report-throttle';

test('keeps of a detail what its area allows, and the area alone when a value is wrong', () => {
  expect(handledErrorContext('api', { status: 503, route: '/v1/me', userName: 'Ann' })).toEqual({
    area: 'api',
    status: 503,
    route: '/v1/me',
  });
  expect(handledErrorContext('ui', { operation: 'mail ann@clinic.org', area: 'api' })).toEqual({
    area: 'ui',
    operation: 'mail [email]',
  });
  expect(handledErrorContext('api', { status: 600, route: '/v1/me' })).toEqual({ area: 'api' });
  expect(handledErrorContext('backup', { event: 'lunch' })).toEqual({ area: 'backup' });
  // @ts-expect-error An area that doesn't exist.
  expect(() => handledErrorContext('kitchen')).toThrow();
});

test('lets versions and models keep their long numbers', () => {
  const phone = { appVersion: '1.0.0-12345678', osVersion: 'android 14', deviceModel: 'A 1234567' };
  const context = { source: 'global', fatal: true, ...phone };
  expect(MobileErrorContextSchema.parse({ ...context, owner: 'Ann' })).toEqual(context);
});

test.each([
  ['/v1/drafts/dr_9f2/ack?full=1', '/v1/drafts/:id/ack'],
  ['/v12/share-links/Ab#part', '/v12/share-links/:id'],
  ['/v123/a-b-c-d-e-f', '/:id/:id'],
  ['', ''],
])('reports the path %j as %j', (path, template) => {
  expect(apiRouteTemplate(path)).toBe(template);
});

test.each([
  [' https://reports.example:8443// ', ' ab12:cd ', 'https://reports.example:8443'],
  ['https://reports.example/in', 'ab12:cd', undefined],
  ['http://reports.example', 'ab12:cd', undefined],
  ['https://reports.example', '', undefined],
  [undefined, 'ab12:cd', undefined],
])('resolves the collector %j with the key %j', (endpoint, key, resolved) => {
  const target = resolved === undefined ? null : { endpoint: resolved, key: 'ab12:cd' };
  expect(resolveOstrelTarget(endpoint, key)).toEqual(target);
});

test('cuts a message to the collector’s limit behind the redaction', () => {
  const message = `${'x'.repeat(1_990)} ann@clinic.org ${'y'.repeat(1_000)}`;
  const event = { message, level: 'error', timestamp: 1 } as const;
  const posted = truncateEvent(redactEvent(event));
  expect(posted).toEqual({ ...event, message: `${'x'.repeat(1_990)} [redacted` });
  expect(event.message).toBe(message);
});

test('accepts a failure once in half a minute, and ten in a minute', () => {
  const accepts = createReportThrottle();
  const report = (message: string) => ({ errorType: 'Error', message });
  expect(accepts(report('a'), 0)).toBe(true);
  expect(accepts(report('a'), 29_999)).toBe(false);
  expect(accepts(report('a'), 30_000)).toBe(true);
  for (let n = 0; n < 8; n += 1) expect(accepts(report(`${n}`), 30_000)).toBe(true);
  expect(accepts(report('one too many'), 30_000)).toBe(false);
  expect(accepts(report('one too many'), 60_000)).toBe(true);
});

test('does not go silent when the clock is set back', () => {
  const accepts = createReportThrottle();
  const hour = 3_600_000;
  for (let n = 0; n < 10; n += 1) accepts({ errorType: 'Error', message: `${n}` }, hour);
  expect(accepts({ errorType: 'Error', message: '0' }, 0)).toBe(true);
});

test('has limits of which each is an amount', () => {
  expect(ErrorReportingPolicySchema.parse(ERROR_REPORTING_POLICY)).toEqual(ERROR_REPORTING_POLICY);
});
