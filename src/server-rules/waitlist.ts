import { z } from 'zod';
import { TimestampSchema } from '@/domain/values/timestamp';
import { OrgEmailSchema } from './work-email';

export const WAITLIST_ROLES = [
  'hospital',
  'agency',
  'recruiter',
  'physician',
  'organization',
] as const;
export const WaitlistRoleSchema = z.enum(WAITLIST_ROLES);

export const WAITLIST_ORGANIZATION_MAX_LENGTH = 200;
/** The text to which people agree when they sign up. */
export const WAITLIST_CONSENT_VERSION = '2026-09-25';

/** A sign-up on the web site. */
export const WaitlistRequestSchema = z
  .object({
    email: OrgEmailSchema,
    organization: z.string().trim().max(WAITLIST_ORGANIZATION_MAX_LENGTH).optional(),
    role: WaitlistRoleSchema,
    consent: z.literal(true),
  })
  .refine(({ role, organization }) => role === 'physician' || organization, {
    path: ['organization'],
    error: 'is required for hiring teams',
  });

/** Lets the person go on with the questionnaire later. */
export const WaitlistResumeSchema = z.object({
  id: z.string(),
  resumeToken: z.string(),
  expiresAt: TimestampSchema,
});

export const WaitlistResponseSchema = z.object({
  status: z.literal('joined'),
  entry: WaitlistResumeSchema.optional(),
});
