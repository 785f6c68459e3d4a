/*
 * Works out what credentials an assignment lacks and shows the result as a warning card. The hook
 * takes the loose values of a form, so the gaps follow each change before anything is saved; the
 * card only words them and picks where a tap leads.
 */
import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import {
  assignmentCredentialGaps,
  credentialGapText,
  type CredentialGap,
} from '@/domain/credentials/assignment-gaps';
import { pathTo } from '@/domain/paths';
import type { Hospital } from '@/domain/records/hospital';
import type { DateKey } from '@/domain/values/date-key';
import { useStore } from '@/store/store';
import { Callout } from '@/ui/components/callout';
import { useToday } from '@/ui/now';

type Booked = { startDate: DateKey; endDate: DateKey; pay?: { payer?: string } };

/** What the user lacks for an assignment as its form says it now. */
export function useAssignmentCredentialGaps(
  { startDate, endDate, pay }: Booked,
  hospital: Pick<Hospital, 'state' | 'location' | 'agency'> | undefined,
): readonly CredentialGap[] {
  const credentials = useStore((state) => state.credentials);
  const payer = pay?.payer;
  // Without a hospital, all three are undefined and the check still runs.
  const { state, location, agency } = hospital ?? {};
  // Depends on the single fields, not on the objects around them: a form may build new objects on
  // each render, which would defeat the memo.
  return useMemo(
    () =>
      assignmentCredentialGaps(
        { startDate, endDate, pay: { payer } },
        { state, location, agency },
        credentials,
      ),
    [agency, credentials, endDate, location, payer, startDate, state],
  );
}

type CardProps = {
  gaps: readonly CredentialGap[];
  /** Leads to the hospital's state, without which no license can be checked. */
  onAddState?: () => void;
};

/** Says what an assignment still lacks; nothing when it lacks nothing. */
export function CredentialGapsCard({ gaps, onAddState }: CardProps) {
  const router = useRouter();
  const today = useToday();
  // Stands below the hooks, which have to run on every render.
  if (gaps.length === 0) return null;
  // One gap of an unknown state is enough to lead to the hospital instead of the credentials, even
  // when other gaps stand beside it.
  const way = gaps.some(({ kind }) => kind === 'state_unknown')
    ? { onPress: onAddState, accessibilityHint: 'Opens the hospital’s details' }
    : {
        onPress: () => router.push(pathTo('credentials')),
        accessibilityHint: 'Opens licenses and certifications',
      };
  return (
    <Callout
      tone="warn"
      title="Credentials to check"
      body={gaps.map((gap) => credentialGapText(gap, today))}
      {...way}
    />
  );
}
