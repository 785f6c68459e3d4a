import type { Credential } from '../records/credential';

const CREATED = '2026-01-01T12:00:00.000Z';

/** A credential for tests; a Texas license unless the fields say otherwise. */
export function credentialOf(fields: Partial<Credential> = {}): Credential {
  const type = fields.type ?? 'state_license';
  const state = type === 'state_license' || type === 'dea' ? { state: 'TX' as const } : {};
  return { id: 'cred_1', createdAt: CREATED, updatedAt: CREATED, type, ...state, ...fields };
}
