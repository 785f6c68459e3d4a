import { z } from 'zod';
import { joinAnd } from '../text/phrases';
import { DataDeletionScopeSchema, type DataDeletionScope } from './confirmation';

/** What this build offers. */
export const DeletionLiveFeaturesSchema = z.strictObject({
  emailForwarding: z.boolean(),
  calendarSync: z.boolean(),
  hiring: z.boolean(),
});

/** What the user has, be it from a time when the build offered it. */
export const DeletionDataSignalsSchema = z.strictObject({
  confirmedForwardingAddress: z.boolean(),
  forwardedEmails: z.boolean(),
  calendarConnection: z.boolean(),
  recruiterProfile: z.boolean(),
});

/** What decides which deletions the user is offered. */
export const DeletionHubInputSchema = z.strictObject({
  live: DeletionLiveFeaturesSchema,
  data: DeletionDataSignalsSchema,
});
export type DeletionHubInput = Readonly<z.infer<typeof DeletionHubInputSchema>>;

/** What can be deleted by itself, in the order on the screen. */
export const GRANULAR_DELETION_SCOPES = [
  'cloud_backups',
  'recruiter_profile',
  'waitlist',
  'email_drafts',
  'device_photos',
] as const satisfies readonly DataDeletionScope[];
export type GranularDeletionScope = (typeof GRANULAR_DELETION_SCOPES)[number];

/** "web" leads to a page that finds the data by an e-mail address. */
export const DeletionVisibilitySchema = z.enum(['in_app', 'web', 'hidden']);
export type DeletionVisibility = z.infer<typeof DeletionVisibilitySchema>;

/** How a deletion is told to the user. */
export const DeletionOptionSchema = z.object({
  label: z.string(),
  removes: z.string(),
  keeps: z.string(),
  /** Begins the receipt. */
  done: z.string(),
});
export type DeletionOption = Readonly<z.infer<typeof DeletionOptionSchema>>;

export const DeletionHubEntrySchema = z.object({
  scope: DataDeletionScopeSchema.extract(GRANULAR_DELETION_SCOPES),
  visibility: DeletionVisibilitySchema.exclude(['hidden']),
  option: DeletionOptionSchema,
});
export type DeletionHubEntry = Readonly<z.infer<typeof DeletionHubEntrySchema>>;

export const DeletionHubSchema = z.object({
  granular: z.array(DeletionHubEntrySchema).readonly(),
  account: DeletionOptionSchema,
});
export type DeletionHub = Readonly<z.infer<typeof DeletionHubSchema>>;

export function deletionVisibility(
  scope: GranularDeletionScope,
  { data, live }: DeletionHubInput,
): DeletionVisibility {
  switch (scope) {
    case 'cloud_backups':
    case 'device_photos':
      return 'in_app';
    case 'recruiter_profile':
      return live.hiring || data.recruiterProfile ? 'in_app' : 'hidden';
    case 'email_drafts':
      return live.emailForwarding || data.forwardedEmails ? 'in_app' : 'hidden';
    case 'waitlist':
      return data.confirmedForwardingAddress ? 'in_app' : 'web';
  }
}

/** Names only what the user can have. */
export function accountDeletionRemoves(input: DeletionHubInput): string {
  const { data, live } = input;
  const isInApp = (scope: GranularDeletionScope) => deletionVisibility(scope, input) === 'in_app';
  const hasCalendars = live.calendarSync || data.calendarConnection;
  const list = (items: readonly (string | false)[]) =>
    joinAnd(items.filter((item) => item !== false));
  const onServer = list([
    isInApp('email_drafts') && 'forwarded emails and drafts',
    'AI results',
    'cloud backups (with any backed-up photos)',
    isInApp('recruiter_profile') && 'the recruiter profile',
    hasCalendars && 'calendar alert channels',
    isInApp('waitlist') && 'confirmed waitlist signups',
    'usage counters',
    'any recruiter organization membership',
  ]);
  const onPhone = list([
    'records',
    'photos',
    'reminders and notifications',
    'exports in the cache',
    hasCalendars && 'the calendar connection',
    'every encryption key',
  ]);
  return `Your server account and everything it holds: ${onServer}. Then everything on this phone: ${onPhone}.`;
}

/** Without what a browser adds by itself. */
const shown = (webPage: string) => webPage.replace(/^https:\/\//, '');

const EVERYTHING: DeletionHubInput = {
  live: { emailForwarding: true, calendarSync: true, hiring: true },
  data: {
    confirmedForwardingAddress: true,
    forwardedEmails: true,
    calendarConnection: true,
    recruiterProfile: true,
  },
};

/** How each deletion in the app is told. `webPage` is the address of the page for all others. */
export function deletionOptions(
  webPage: string,
): Readonly<Record<DataDeletionScope, DeletionOption>> {
  return {
    cloud_backups: {
      label: 'Cloud backups',
      removes:
        'Every encrypted backup on our server made with your recovery code, from any phone, and any this phone uploaded, with the photos backed up in them.',
      keeps:
        'Your records and photos on this phone and your recovery code stay. Backups start again if cloud backup is on.',
      done: 'Cloud backups deleted',
    },
    recruiter_profile: {
      label: 'Recruiter profile (server copy)',
      removes: 'The anonymous availability profile on our server, and turns sharing off.',
      keeps: 'Your answers stay on this phone, so you can share again later.',
      done: 'Recruiter profile deleted from our server',
    },
    waitlist: {
      label: 'Waitlist entry',
      removes:
        'Waitlist signups, and their questionnaire answers, under any forwarding address you confirmed in Velno.',
      keeps: `Signed up with another address? Use the deletion page at ${shown(webPage)}.`,
      done: 'Waitlist entries deleted',
    },
    email_drafts: {
      label: 'Forwarded emails and drafts',
      removes:
        'Emails you forwarded to Velno, the receipt drafts read from them and receipt details read by AI, on our server.',
      keeps: 'Receipts you already saved on this phone stay. New forwards still arrive.',
      done: 'Forwarded emails and drafts deleted from our server',
    },
    device_photos: {
      label: 'Photos on this phone',
      removes: 'Every receipt, credential, CME and tax-home photo stored on this phone.',
      keeps:
        'The records stay, without their images. Photos in cloud backups (only if photo backup is on) go once three newer backups are made.',
      done: 'Photos deleted from this phone',
    },
    account: {
      label: 'Delete account and all data',
      removes: accountDeletionRemoves(EVERYTHING),
      keeps: 'Nothing. This cannot be undone, so export your data first if you want a copy.',
      done: 'Account and all data deleted',
    },
  };
}

/** How the waitlist is told when only the web page can find the user's entries. */
export function waitlistWebOption(webPage: string): DeletionOption {
  return {
    label: 'Waitlist entry',
    removes: 'Signups are found by email address, so waitlist entries are deleted on the web.',
    keeps: `The form at ${shown(webPage)} finds waitlist signups by email. Your app account and cloud backups are deleted here, in Settings → Privacy & data → Delete my data.`,
    done: 'Waitlist deletion page opened',
  };
}

/** The deletions that the user is offered. */
export function deletionHub(input: DeletionHubInput, webPage: string): DeletionHub {
  const options = deletionOptions(webPage);
  return {
    granular: GRANULAR_DELETION_SCOPES.flatMap((scope): DeletionHubEntry[] => {
      const visibility = deletionVisibility(scope, input);
      if (visibility === 'hidden') return [];
      const option = visibility === 'web' ? waitlistWebOption(webPage) : options[scope];
      return [{ scope, visibility, option }];
    }),
    account: { ...options.account, removes: accountDeletionRemoves(input) },
  };
}
