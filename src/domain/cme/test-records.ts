import { credentialOf } from '../credentials/test-records';
import type { CmeActivity } from '../records/cme-activity';
import type { Credential } from '../records/credential';
import type { StateLicense } from './cme-progress';

// Licences and courses for tests.

/** An Alaskan MD, who needs 50 h in two years, all of Category 1, and 2 h of them on opioids. */
export function licenseOf(fields: Partial<StateLicense> = {}): StateLicense {
  return { ...credentialOf({ expiresOn: '2026-08-31' }), id: 'license', state: 'AK', ...fields };
}

export function deaOf(state?: Credential['state']): Credential {
  return credentialOf({ id: 'dea', type: 'dea', state });
}

export function activityOf(
  completedOn: string,
  credits: number,
  fields: Partial<CmeActivity> = {},
): CmeActivity {
  const { createdAt, updatedAt } = credentialOf();
  return {
    id: `${completedOn} ${credits}`,
    title: 'Airway course',
    completedOn,
    credits,
    category: 'ama_pra_1',
    topics: [],
    createdAt,
    updatedAt,
    ...fields,
  };
}
