import { z } from 'zod';
import { UsStateSchema } from '@/domain/places/us-states';
import { BrandedIdSchema } from '@/domain/values/id';
import { assertNever } from '@/domain/values/result';
import { BrandedTimestampSchema } from '@/domain/values/timestamp';
import { OrgEmailSchema, WorkEmailDomainSchema } from './work-email';

// What the server and the web site say to each other about organisations that hire physicians, and
// who may act for one.

export const ORG_NAME_MAX_LENGTH = 200;
export const FACILITY_NAME_MAX_LENGTH = 200;
export const MAX_FACILITIES = 50;
/** The largest request that the server takes, in bytes. */
export const ORG_BODY_LIMIT = 16_384;
export const INVITE_CODE_MAX_LENGTH = 128;
export const ORG_REVIEW_NOTE_MAX_LENGTH = 1000;

export const ORGANIZATION_TYPES = ['hospital', 'agency', 'group'] as const;
export const OrganizationTypeSchema = z.enum(ORGANIZATION_TYPES);
export type OrganizationType = z.infer<typeof OrganizationTypeSchema>;

export const OrgVerificationStatusSchema = z.enum(['pending', 'verified', 'rejected']);
export type OrgVerificationStatus = z.infer<typeof OrgVerificationStatusSchema>;

export const OrgRoleSchema = z.enum(['owner', 'recruiter', 'viewer']);
export type OrgRole = z.infer<typeof OrgRoleSchema>;

export const OrgMemberStatusSchema = z.enum(['invited', 'active']);
export type OrgMemberStatus = z.infer<typeof OrgMemberStatusSchema>;

export const ORG_PERMISSIONS = [
  'view_org',
  'edit_org',
  'manage_members',
  'search',
  'send_offers',
] as const;
export type OrgPermission = (typeof ORG_PERMISSIONS)[number];

export const FacilityInputSchema = z.object({
  name: z.string().trim().min(1).max(FACILITY_NAME_MAX_LENGTH),
  city: z.string().trim().min(1).max(100).optional(),
  state: UsStateSchema,
});

export const FacilitySchema = FacilityInputSchema.extend({ id: BrandedIdSchema });

const OrgNameSchema = z.string().trim().min(1).max(ORG_NAME_MAX_LENGTH);

/** Who hires. Its recruiters may search and send offers once somebody has verified it. */
export const OrganizationSchema = z.object({
  id: BrandedIdSchema,
  type: OrganizationTypeSchema,
  name: OrgNameSchema,
  emailDomain: WorkEmailDomainSchema,
  facilities: z.array(FacilitySchema).max(MAX_FACILITIES),
  verificationStatus: OrgVerificationStatusSchema,
  createdAt: BrandedTimestampSchema,
  verifiedAt: BrandedTimestampSchema.nullable(),
});
export type Organization = z.infer<typeof OrganizationSchema>;

/** A person of one organisation. Until an invited one accepts, they may do nothing. */
export const OrgMemberSchema = z.object({
  id: BrandedIdSchema,
  orgId: BrandedIdSchema,
  email: OrgEmailSchema,
  role: OrgRoleSchema,
  status: OrgMemberStatusSchema,
  createdAt: BrandedTimestampSchema,
});
export type OrgMember = z.infer<typeof OrgMemberSchema>;

const ROLE_PERMISSIONS: Readonly<Record<OrgRole, readonly OrgPermission[]>> = {
  owner: ORG_PERMISSIONS,
  recruiter: ['view_org', 'search', 'send_offers'],
  viewer: ['view_org'],
};

export function roleCan(role: OrgRole, permission: OrgPermission): boolean {
  if (!Object.hasOwn(ROLE_PERMISSIONS, role)) throw new Error(`Unknown org role: ${role}`);
  return ROLE_PERMISSIONS[role].includes(permission);
}

export function canSendOffers({ verificationStatus: status }: Organization): boolean {
  switch (status) {
    case 'verified':
      return true;
    case 'pending':
    case 'rejected':
      return false;
    default:
      return assertNever(status, `Unknown verification status: ${String(status)}`);
  }
}

/** Whether the member may act in this organisation: nobody may in another than their own. */
export function memberCan(
  organization: Organization,
  member: OrgMember,
  permission: OrgPermission,
): boolean {
  if (member.orgId !== organization.id || member.status !== 'active') return false;
  const needsVerification = permission === 'search' || permission === 'send_offers';
  return roleCan(member.role, permission) && (!needsVerification || canSendOffers(organization));
}

export const OrgSignupRequestSchema = z.strictObject({
  email: OrgEmailSchema,
  orgName: OrgNameSchema,
  type: OrganizationTypeSchema.default('hospital'),
  facilities: z.array(FacilityInputSchema).max(MAX_FACILITIES).default([]),
});

/**
 * The start of a member's session. Anyone can type the address of a hospital's director: until a
 * code sent to that address has come back, the server makes no organisation, which would take the
 * hospital's domain, and gives no token.
 */
export const OrgSessionResponseSchema = z.object({
  org: OrganizationSchema,
  member: OrgMemberSchema,
  /** The credential of the member's later calls. */
  token: z.string(),
});

export const MyOrgResponseSchema = z.object({
  org: OrganizationSchema,
  /** Who asks. */
  member: OrgMemberSchema,
  members: z.array(OrgMemberSchema),
  canSendOffers: z.boolean(),
});

/** An organisation has one owner: who signed it up. */
export const OrgInviteRoleSchema = OrgRoleSchema.exclude(['owner']);

export const OrgInviteRequestSchema = z.strictObject({
  email: OrgEmailSchema,
  role: OrgInviteRoleSchema,
});

/**
 * For the owner, who passes the code on. It therefore doesn't prove whose address accepts: the
 * session begins as after a sign-up, with a code sent to that address. Otherwise the owner could act
 * under the name of a colleague.
 */
export const OrgInviteResponseSchema = z.object({
  member: OrgMemberSchema,
  inviteCode: z.string(),
  expiresAt: BrandedTimestampSchema,
});

export const OrgInviteAcceptRequestSchema = z.strictObject({
  email: OrgEmailSchema,
  inviteCode: z.string().trim().min(1).max(INVITE_CODE_MAX_LENGTH),
});

/** An organisation that waits for its review. */
export const OrgReviewQueueEntrySchema = z.object({
  org: OrganizationSchema,
  submittedBy: OrgEmailSchema,
  submittedAt: BrandedTimestampSchema,
});

export const OrgReviewQueueResponseSchema = z.object({
  entries: z.array(OrgReviewQueueEntrySchema),
});

export const OrgReviewParamsSchema = z.object({ orgId: z.string().min(1).max(100) });

export const OrgReviewRequestSchema = z.strictObject({
  decision: OrgVerificationStatusSchema.exclude(['pending']),
  note: z.string().trim().max(ORG_REVIEW_NOTE_MAX_LENGTH).optional(),
});

export const OrgReviewResponseSchema = z.object({ org: OrganizationSchema });

export const OrgErrorCodeSchema = z.enum([
  'free_mail_domain',
  'invalid_email',
  'domain_taken',
  'member_exists',
  'email_outside_org_domain',
  /** The code is another one, or has expired. */
  'invalid_invite',
  'forbidden',
  'org_not_found',
  'already_decided',
]);
export type OrgErrorCode = z.infer<typeof OrgErrorCodeSchema>;
