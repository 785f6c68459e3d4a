/*
 * Tests who may act for an organisation, which work addresses are accepted and what the request
 * schemas let through. The permission tests start from one verified hospital and its active owner,
 * and override just the fields that a case is about. The shared records are spread into new
 * objects, so no test changes them for the next.
 */
import { expect, test } from 'vitest';
import {
  memberCan,
  ORG_PERMISSIONS,
  OrganizationSchema,
  OrgInviteRequestSchema,
  OrgMemberSchema,
  OrgSignupRequestSchema,
  roleCan,
  type Organization,
  type OrgMember,
  type OrgRole,
} from './organizations';
import { emailBelongsToDomain, FREE_MAIL_DOMAINS, validateWorkEmail } from './work-email';

/**
 * Goes through the schema so that ids and timestamps get the types that the functions ask for.
 */
const HOSPITAL: Organization = OrganizationSchema.parse({
  id: 'org_1',
  type: 'hospital',
  name: 'Lakeshore',
  emailDomain: 'Lakeshore.example',
  facilities: [],
  verificationStatus: 'verified',
  createdAt: '2026-03-01T08:00:00.000Z',
  verifiedAt: '2026-03-02T08:00:00.000Z',
});
const OWNER: OrgMember = OrgMemberSchema.parse({
  id: 'member_1',
  orgId: 'org_1',
  email: 'director@lakeshore.example',
  role: 'owner',
  status: 'active',
  createdAt: '2026-03-01T08:00:00.000Z',
});

/**
 * Keeps the order of ORG_PERMISSIONS, which the expected arrays must follow.
 */
const allowed = (organization: Partial<Organization>, member: Partial<OrgMember>) =>
  ORG_PERMISSIONS.filter((permission) =>
    memberCan({ ...HOSPITAL, ...organization }, { ...OWNER, ...member }, permission),
  );

test('members act within their role, and hire once the organisation is verified', () => {
  expect(allowed({}, {})).toEqual(ORG_PERMISSIONS);
  expect(allowed({}, { role: 'recruiter' })).toEqual(['view_org', 'search', 'send_offers']);
  expect(allowed({}, { role: 'viewer' })).toEqual(['view_org']);
  // Without verification, search and send_offers drop out for every role, while the rest of the
  // role stays: an owner can still edit a rejected organisation.
  expect(allowed({ verificationStatus: 'pending' }, { role: 'recruiter' })).toEqual(['view_org']);
  expect(allowed({ verificationStatus: 'rejected' }, {})).toEqual([
    'view_org',
    'edit_org',
    'manage_members',
  ]);
});

test('nobody acts before they accept their invite, or in the organisation of others', () => {
  // Status and organisation are tested before the role, so even an owner is left without view_org.
  expect(allowed({}, { status: 'invited' })).toEqual([]);
  expect(allowed({}, { orgId: OrganizationSchema.shape.id.parse('org_2') })).toEqual([]);
});

test('an unknown role or status stops instead of allowing anything', () => {
  // Plain objects inherit a property of this name, so a bare lookup in the role table would find
  // something. roleCan asks for an own property and throws.
  const odd = 'constructor' as OrgRole;
  expect(() => roleCan(odd, 'view_org')).toThrow('Unknown org role: constructor');
  // The owner's role grants everything, so the check gets as far as the status when it comes to
  // search, and throws there.
  const status = 'odd' as Organization['verificationStatus'];
  expect(() => allowed({ verificationStatus: status }, {})).toThrow(
    'Unknown verification status: odd',
  );
});

// The second column is the domain of an accepted address, or else the error. Free mail is
// recognised below a subdomain and under other country endings too. The label of 64 letters is one
// longer than DNS allows.
test.each([
  [' Director@ER.Lakeshore.example ', 'er.lakeshore.example'],
  ['ann@home.com', 'home.com'],
  ['ann@gmail.com', 'free_mail_domain'],
  ['ann@mail.yahoo.com', 'free_mail_domain'],
  ['ann@yahoo.co.uk', 'free_mail_domain'],
  ['ann@eu.hotmail.com.br', 'free_mail_domain'],
  ['ann@gmx.de', 'free_mail_domain'],
  ['ann@lakeshore', 'invalid_email'],
  ['ann@lakeshore-.example', 'invalid_email'],
  [`ann@${'a'.repeat(64)}.example`, 'invalid_email'],
  ['Ann <ann@lakeshore.example>', 'invalid_email'],
  [`${'a'.repeat(255)}@lakeshore.example`, 'invalid_email'],
])('the work e-mail "%s" gives %s', (text, expected) => {
  const result = validateWorkEmail(text);
  expect(result.ok ? result.domain : result.error).toBe(expected);
  if (result.ok) expect(result.email).toBe(text.trim().toLowerCase());
});

test('an address belongs to its domain and the domains above it', () => {
  const belongs = (email: string) => emailBelongsToDomain(email, 'lakeshore.example');
  expect(belongs('ann@Lakeshore.example')).toBe(true);
  expect(belongs('ann@er.lakeshore.example')).toBe(true);
  // Ends with the same letters but has no dot before them, so comparing the endings alone would
  // wrongly accept it.
  expect(belongs('ann@notlakeshore.example')).toBe(false);
  expect(emailBelongsToDomain('ann@lakeshore.example', 'er.lakeshore.example')).toBe(false);
  // Pins the size of the list: adding or removing a domain means changing this number.
  expect(FREE_MAIL_DOMAINS.size).toBe(27);
});

const SIGN_UP = { email: 'ann@lakeshore.example', orgName: ' Lakeshore ' };

test('a sign-up is that of a hospital unless it says otherwise', () => {
  expect(OrgSignupRequestSchema.parse(SIGN_UP)).toEqual({
    email: 'ann@lakeshore.example',
    orgName: 'Lakeshore',
    type: 'hospital',
    facilities: [],
  });
});

const facilities = (count: number) => Array(count).fill({ name: 'ER', state: 'OH' });

// Fifty facilities are the most allowed. The strict schemas refuse unknown keys, so a sign-up
// can't declare itself verified, and an invite can't make a second owner.
test.each([
  [OrgSignupRequestSchema, { ...SIGN_UP, facilities: facilities(50) }, true],
  [OrgSignupRequestSchema, { ...SIGN_UP, facilities: facilities(51) }, false],
  [OrgSignupRequestSchema, { ...SIGN_UP, verificationStatus: 'verified' }, false],
  [OrgInviteRequestSchema, { email: SIGN_UP.email, role: 'recruiter' }, true],
  [OrgInviteRequestSchema, { email: SIGN_UP.email, role: 'owner' }, false],
])('a request is checked (%#)', (schema, request, isAccepted) => {
  expect(schema.safeParse(request).success).toBe(isAccepted);
});
