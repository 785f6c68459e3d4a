import type { CmeActivity } from '../records/cme-activity';
import type { Credential } from '../records/credential';
import type { StateLicense } from './cme-progress';

// Licences and courses for tests.

const STAMPS = { createdAt: '2025-01-01T00:00:00.000Z', updatedAt: '2025-01-01T00:00:00.000Z' };

/** An Alaskan MD, who needs 50 h in two years, all of Category 1, and 2 h of them on opioids. */
export function licenseOf(fields: Partial<StateLicense> = {}): StateLicense {
  return {
    id: 'license',
    type: 'state_license',
    state: 'AK',
    expiresOn: '2026-08-31',
    ...STAMPS,
    ...fields,
  };
}

export function deaOf(state?: Credential['state']): Credential {
  return { id: 'dea', type: 'dea', state, ...STAMPS };
}

export function activityOf(
  completedOn: string,
  credits: number,
  fields: Partial<CmeActivity> = {},
): CmeActivity {
  return {
    id: `${completedOn} ${credits}`,
    title: 'Airway course',
    completedOn,
    credits,
    category: 'ama_pra_1',
    topics: [],
    ...STAMPS,
    ...fields,
  };
}
