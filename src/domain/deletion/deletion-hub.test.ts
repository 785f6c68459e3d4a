import { expect, test } from 'vitest';
import { confirmsAccountDeletion } from './confirmation';
import { accountDeletionRemoves, deletionHub, type DeletionHubInput } from './deletion-hub';

const PAGE = 'https://velno.example/delete-account';

const all = (value: boolean): DeletionHubInput => ({
  live: { emailForwarding: value, calendarSync: value, hiring: value },
  data: {
    confirmedForwardingAddress: value,
    forwardedEmails: value,
    calendarConnection: value,
    recruiterProfile: value,
  },
});

const shown = (input: DeletionHubInput) =>
  deletionHub(input, PAGE).granular.map(({ scope, visibility }) => `${scope}: ${visibility}`);

test('offers what there can be, and leads to the web for what only an address finds', () => {
  expect(shown(all(false))).toEqual([
    'cloud_backups: in_app',
    'waitlist: web',
    'device_photos: in_app',
  ]);
  expect(shown(all(true))).toEqual([
    'cloud_backups: in_app',
    'recruiter_profile: in_app',
    'waitlist: in_app',
    'email_drafts: in_app',
    'device_photos: in_app',
  ]);
  // Data from a time when the build offered the feature.
  expect(shown({ ...all(false), data: all(true).data })).toEqual(shown(all(true)));

  const [, waitlist] = deletionHub(all(false), PAGE).granular;
  expect(waitlist?.option.keeps).toContain('The form at velno.example/delete-account finds');
});

test('names what goes with the account', () => {
  expect(accountDeletionRemoves(all(true))).toBe(
    'Your server account and everything it holds: forwarded emails and drafts, AI results, cloud backups (with any backed-up photos), the recruiter profile, calendar alert channels, confirmed waitlist signups, usage counters and any recruiter organization membership. Then everything on this phone: records, photos, reminders and notifications, exports in the cache, the calendar connection and every encryption key.',
  );
  expect(accountDeletionRemoves(all(false))).toBe(
    'Your server account and everything it holds: AI results, cloud backups (with any backed-up photos), usage counters and any recruiter organization membership. Then everything on this phone: records, photos, reminders and notifications, exports in the cache and every encryption key.',
  );
});

test('only the typed word deletes the account', () => {
  for (const text of ['delete', ' DELETE ', 'Delete']) {
    expect(confirmsAccountDeletion(text)).toBe(true);
  }
  for (const text of ['', 'DELETED', 'DEL ETE']) expect(confirmsAccountDeletion(text)).toBe(false);
});
