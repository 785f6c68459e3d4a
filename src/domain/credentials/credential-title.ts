import { isStateScoped, type Credential, type CredentialType } from '../records/credential';

export const CREDENTIAL_TYPE_LABELS: Readonly<Record<CredentialType, string>> = {
  state_license: 'State license',
  dea: 'DEA registration',
  board_cert: 'Board certification',
  acls: 'ACLS',
  pals: 'PALS',
  atls: 'ATLS',
  bls: 'BLS',
  caqh: 'CAQH',
  malpractice_coi: 'Malpractice COI',
  other: 'Other',
};

/**
 * Whether a state license can't be told from one that was only applied for: nothing on file shows
 * that the board has issued it.
 */
export function isUnissuedLicense({
  type,
  number,
  issuedOn,
  expiresOn,
  attachment,
}: Pick<Credential, 'type' | 'number' | 'issuedOn' | 'expiresOn' | 'attachment'>): boolean {
  return type === 'state_license' && !number && !issuedOn && !expiresOn && !attachment;
}

/** The user's own title or the type's label, with the state that it covers. */
export function credentialTitle({
  type,
  name,
  state,
}: Pick<Credential, 'type' | 'name' | 'state'>): string {
  const title = name ?? CREDENTIAL_TYPE_LABELS[type];
  return state && isStateScoped(type) ? `${title} · ${state}` : title;
}
