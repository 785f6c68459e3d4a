import { z } from 'zod';
import type { CredentialSuggestion } from '@/domain/credentials/credential-text';
import { parseUsState } from '@/domain/places/locations';
import type { UsState } from '@/domain/places/us-states';
import { AttachmentSchema } from '@/domain/records/attachment';
import {
  CredentialDateKeySchema,
  CredentialInputSchema,
  CredentialTypeSchema,
  DEFAULT_LICENSE_TYPE,
  isStateScoped,
  licenseTypeOf,
  LicenseTypeSchema,
  type Credential,
  type CredentialInput,
} from '@/domain/records/credential';
import { joinAnd, plural } from '@/domain/text/phrases';
import type { FormIssue } from '@/ui/forms/form-issues';

const fieldsSchema = z.object({
  type: CredentialTypeSchema,
  name: z.string(),
  number: z.string(),
  state: z.string(),
  licenseType: LicenseTypeSchema,
  issuer: z.string(),
  agency: z.string(),
  notes: z.string(),
  issuedOn: CredentialDateKeySchema.nullable(),
  expiresOn: CredentialDateKeySchema.nullable(),
  attachment: AttachmentSchema.nullable(),
});
export type CredentialForm = z.input<typeof fieldsSchema>;

/** Leaves out what the chosen type doesn't have, although it may still stand in a hidden field. */
function credentialInputFromForm(form: z.output<typeof fieldsSchema>): CredentialInput {
  const { type, licenseType } = form;
  const text = (value: string) => value.trim() || undefined;
  const keepsLicenseType = type === 'state_license' && licenseType !== DEFAULT_LICENSE_TYPE;
  // What is no state goes on as typed: the record's own schema has the message for it.
  const state = parseUsState(form.state) ?? (text(form.state) as UsState | undefined);
  return {
    type,
    name: text(form.name),
    number: text(form.number.toUpperCase()),
    state: isStateScoped(type) ? state : undefined,
    licenseType: keepsLicenseType ? licenseType : undefined,
    issuer: text(form.issuer),
    agency: type === 'malpractice_coi' ? text(form.agency) : undefined,
    notes: text(form.notes),
    issuedOn: form.issuedOn ?? undefined,
    expiresOn: form.expiresOn ?? undefined,
    attachment: form.attachment ?? undefined,
  };
}

export const credentialFormSchema = fieldsSchema
  .transform(credentialInputFromForm)
  .pipe(CredentialInputSchema);

export function credentialFormDefaults(credential?: Credential): CredentialForm {
  return {
    type: credential?.type ?? 'state_license',
    name: credential?.name ?? '',
    number: credential?.number ?? '',
    state: credential?.state ?? '',
    licenseType: credential ? licenseTypeOf(credential) : DEFAULT_LICENSE_TYPE,
    issuer: credential?.issuer ?? '',
    agency: credential?.agency ?? '',
    notes: credential?.notes ?? '',
    issuedOn: credential?.issuedOn ?? null,
    expiresOn: credential?.expiresOn ?? null,
    attachment: credential?.attachment ?? null,
  };
}

/** The fields that a photo can fill, in the order of the form, as the user hears of them. */
const PHOTO_FIELDS = {
  type: 'type',
  number: 'number',
  state: 'state',
  issuer: 'issuer',
  issuedOn: 'issue date',
  expiresOn: 'expiry date',
} as const satisfies Record<keyof CredentialSuggestion, string>;
export type PhotoField = keyof typeof PHOTO_FIELDS;

const photoFields = Object.keys(PHOTO_FIELDS) as PhotoField[];

/** What keeps the form from being saved, in one line; nothing when it can be. */
export function saveBlocker(
  type: Credential['type'],
  issues: readonly FormIssue[],
  unconfirmed: readonly string[],
): string | undefined {
  const [issue] = issues;
  if (issue) return issue.message;
  const fields = photoFields.filter(
    // What the type hides can't be confirmed, and isn't saved either.
    (field) => unconfirmed.includes(field) && (field !== 'state' || isStateScoped(type)),
  );
  if (fields.length === 0) return undefined;
  const names = joinAnd(fields.map((field) => PHOTO_FIELDS[field]));
  return `Confirm ${plural(fields.length, 'highlighted field')} (${names}) to save.`;
}

type FormState = {
  /** What the form says now, and what it said before anybody changed it. */
  readonly shown: CredentialForm;
  readonly start: CredentialForm;
  /** Fields that the user changed. */
  readonly edited: ReadonlySet<string>;
  /** Fields that an earlier photo filled, and that the user has confirmed or not. */
  readonly confirmed: ReadonlySet<string>;
  readonly unconfirmed: ReadonlySet<string>;
};

/** What a renewed card has anew. Beside the new date, the old values would be wrong. */
const RENEWED_FIELDS: readonly PhotoField[] = ['number', 'issuer', 'issuedOn'];

/** The values that a photographed card gives the user to confirm. What they have said stays. */
export function valuesFromPhoto(
  suggestion: CredentialSuggestion,
  { shown, start, edited, confirmed, unconfirmed }: FormState,
): CredentialSuggestion {
  const storedExpiry = start.expiresOn;
  const isRenewed = Boolean(storedExpiry && (suggestion.expiresOn ?? '') > storedExpiry);
  const applies = (field: PhotoField): boolean => {
    const value = suggestion[field];
    if (!value || value === shown[field] || confirmed.has(field)) return false;
    // Every form has a type from the start: whether it is the user's, only their tap tells.
    if (field === 'type') return !edited.has(field);
    if (edited.has(field) && shown[field] !== start[field]) return false;
    if (field === 'expiresOn' && storedExpiry) return isRenewed || shown.expiresOn === storedExpiry;
    if (isRenewed && RENEWED_FIELDS.includes(field)) return true;
    // A value that nobody has confirmed may have been misread.
    return !shown[field] || unconfirmed.has(field);
  };
  const values = Object.fromEntries(
    photoFields.filter(applies).map((field) => [field, suggestion[field]]),
  );
  // The card is older, or the stored date was mistyped: a later one would remind nobody in time.
  return storedExpiry && values.expiresOn && !isRenewed
    ? { ...values, expiresOn: storedExpiry }
    : values;
}
