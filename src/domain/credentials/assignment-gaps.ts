import { isRespelled } from '../billing/payers';
import { laterDay } from '../dates/calendar-days';
import { formatDateKey } from '../dates/format-dates';
import { hospitalState } from '../places/hospital-state';
import type { UsState } from '../places/us-states';
import type { Assignment } from '../records/assignment';
import type { Credential } from '../records/credential';
import type { Hospital } from '../records/hospital';
import type { DateKey } from '../values/date-key';
import { isUnissuedLicense } from './credential-title';

/** Why the credentials of one kind don't cover an assignment. */
type Shortfall =
  | { readonly reason: 'missing' }
  /** It is a license that may only have been applied for. */
  | { readonly reason: 'unissued' }
  /** It runs out before the assignment begins, or before it ends. */
  | { readonly reason: 'expired' | 'expires_during'; readonly expiresOn: DateKey };

/** A credential that an assignment needs and the user lacks. */
export type CredentialGap =
  | { readonly kind: 'state_unknown' }
  | ({ readonly kind: 'state_license' | 'dea'; readonly state: UsState } & Shortfall)
  | ({ readonly kind: 'malpractice_coi'; readonly agency: string } & Shortfall);

type Dates = Pick<Assignment, 'startDate' | 'endDate'>;

/** What the user lacks to work an assignment from its first day to its last. */
export function assignmentCredentialGaps(
  assignment: Dates & { readonly pay?: { readonly payer?: string } },
  hospital: Pick<Hospital, 'state' | 'location' | 'agency'> | undefined,
  credentials: readonly Credential[],
): CredentialGap[] {
  const gaps: CredentialGap[] = [];

  const state = hospitalState(hospital);
  if (!state) gaps.push({ kind: 'state_unknown' });
  else {
    for (const kind of ['state_license', 'dea'] as const) {
      const held = credentials.filter((each) => each.type === kind && each.state === state);
      const shortfall = shortfallOf(held, assignment);
      if (shortfall) gaps.push({ kind, state, ...shortfall });
    }
  }

  const agency = assignment.pay?.payer?.trim() || hospital?.agency?.trim();
  if (agency) {
    // The name on a certificate may lack what was added to that of the agency later, or have more.
    const held = credentials.filter(
      (each) => each.type === 'malpractice_coi' && isRespelled(each.agency ?? '', agency),
    );
    const shortfall = shortfallOf(held, assignment);
    if (shortfall) gaps.push({ kind: 'malpractice_coi', agency, ...shortfall });
  }
  return gaps;
}

/** Nothing when one of the credentials is valid until the assignment ends. */
function shortfallOf(
  onFile: readonly Credential[],
  { startDate, endDate }: Dates,
): Shortfall | undefined {
  const held = onFile.filter((credential) => !isUnissuedLicense(credential));
  let latest: DateKey | undefined;
  for (const { expiresOn } of held) {
    if (expiresOn === undefined || expiresOn >= endDate) return undefined;
    latest = latest ? laterDay(latest, expiresOn) : expiresOn;
  }
  if (!latest) return { reason: onFile.length > 0 ? 'unissued' : 'missing' };
  return { reason: latest < startDate ? 'expired' : 'expires_during', expiresOn: latest };
}

export function credentialGapText(gap: CredentialGap, today: DateKey): string {
  switch (gap.kind) {
    case 'state_unknown':
      return 'Add the hospital’s state to check your license and DEA.';
    case 'state_license':
      return `${gap.state} medical license: ${shortfallText(gap, today)}.`;
    case 'dea':
      return `${gap.state} DEA registration: ${shortfallText(gap, today)}.`;
    case 'malpractice_coi':
      return `Malpractice COI for ${gap.agency}: ${shortfallText(gap, today)}.`;
  }
}

function shortfallText(shortfall: Shortfall, today: DateKey): string {
  if (shortfall.reason === 'missing') return 'none on file';
  if (shortfall.reason === 'unissued') return 'no number or expiry date on file yet';
  const { reason, expiresOn } = shortfall;
  const date = formatDateKey(expiresOn);
  // An assignment may lie far ahead: what runs out before it can still be valid.
  const isOver = expiresOn < today;
  const text = isOver ? `expired ${date}` : `expires ${date}`;
  if (reason === 'expires_during') return `${text}, during this assignment`;
  return isOver ? text : `${text}, before this assignment`;
}
