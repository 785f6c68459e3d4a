import { z } from 'zod';
import { UsStateSchema } from '../places/us-states';
import { FilledTextSchema } from '../values/filled-text';
import { IdSchema } from '../values/id';
import { isValidDateKey } from '../values/valid-date-key';
import { AttachmentSchema } from './attachment';
import { TrackedSchema } from './tracked';

/** The order is that in which the types are offered and packed. */
export const CREDENTIAL_TYPES = [
  'state_license',
  'dea',
  'board_cert',
  'acls',
  'pals',
  'atls',
  'bls',
  'caqh',
  'malpractice_coi',
  'other',
] as const;
export const CredentialTypeSchema = z.enum(CREDENTIAL_TYPES);
export type CredentialType = z.infer<typeof CredentialTypeSchema>;

/** The types that cover one state each. */
export const STATE_SCOPED_CREDENTIAL_TYPES = ['state_license', 'dea'] as const;

export function isStateScoped(type: CredentialType): boolean {
  return STATE_SCOPED_CREDENTIAL_TYPES.some((scoped) => scoped === type);
}

export const LICENSE_TYPES = ['MD', 'DO'] as const;
export const LicenseTypeSchema = z.enum(LICENSE_TYPES);
export type LicenseType = z.infer<typeof LicenseTypeSchema>;
export const DEFAULT_LICENSE_TYPE: LicenseType = 'MD';

export const CredentialDateKeySchema = z.string().refine(isValidDateKey, 'Use a YYYY-MM-DD date');

export const CredentialStateSchema = z.enum(UsStateSchema.options, {
  error: 'Use a two-letter US state code, e.g. TX.',
});

const CredentialFieldsSchema = z.object({
  type: CredentialTypeSchema,
  /** The user's own title; the type's label stands in for it. */
  name: FilledTextSchema.optional(),
  number: FilledTextSchema.optional(),
  state: CredentialStateSchema.optional(),
  /** The default when absent. */
  licenseType: LicenseTypeSchema.optional(),
  issuer: FilledTextSchema.optional(),
  issuedOn: CredentialDateKeySchema.optional(),
  /** The last valid day; a credential without it never expires. */
  expiresOn: CredentialDateKeySchema.optional(),
  /** The staffing agency that a malpractice certificate covers. */
  agency: FilledTextSchema.optional(),
  attachment: AttachmentSchema.optional(),
  notes: FilledTextSchema.optional(),
});
type CredentialFields = z.infer<typeof CredentialFieldsSchema>;

function checkCredential(credential: CredentialFields, context: z.RefinementCtx): void {
  const { type, state, agency, issuedOn, expiresOn } = credential;
  const report = (field: keyof CredentialFields, message: string) =>
    context.addIssue({ code: 'custom', path: [field], message });
  if (state === undefined && isStateScoped(type)) {
    report('state', 'Choose the state this credential covers.');
  }
  if (agency === undefined && type === 'malpractice_coi') {
    report('agency', 'Add the agency this certificate covers.');
  }
  if (issuedOn !== undefined && expiresOn !== undefined && expiresOn < issuedOn) {
    report('expiresOn', 'Expiry must be on or after the issue date.');
  }
}

/** A licence, registration or certificate that the physician must keep current. */
export const CredentialSchema = TrackedSchema.extend({
  // Any text will do: no credential is lost over the time of its making.
  createdAt: z.string(),
  updatedAt: z.string(),
  ...CredentialFieldsSchema.shape,
}).superRefine(checkCredential);
export type Credential = z.infer<typeof CredentialSchema>;

export function licenseTypeOf({ licenseType }: Pick<Credential, 'licenseType'>): LicenseType {
  return licenseType ?? DEFAULT_LICENSE_TYPE;
}

/** A credential as the user enters it; without an id it is a new one. */
export const CredentialInputSchema = CredentialFieldsSchema.extend({
  id: IdSchema.optional(),
}).superRefine(checkCredential);
export type CredentialInput = z.infer<typeof CredentialInputSchema>;
