import { useNavigation } from 'expo-router';
import { useEffect, useMemo, useState } from 'react';
import type { DateRange } from '@/domain/dates/local-dates';
import type { Assignment } from '@/domain/records/assignment';
import type { Hospital } from '@/domain/records/hospital';
import type { ReportScope } from '@/domain/records/report';
import { defaultReportAssignment, defaultReportRange } from '@/domain/reports/report-scope';
import { findById } from '@/domain/values/find-by-id';
import type { Id } from '@/domain/values/id';
import { useStore } from '@/store/store';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';

/** What the user has chosen so far. Each kind keeps its choice while another one is shown. */
type Choice = {
  kind?: ReportScope['kind'];
  assignmentId?: Id;
  hospitalId?: Id;
  range?: DateRange;
};

type ReportChoice = {
  kind: ReportScope['kind'];
  assignment: Assignment | undefined;
  hospital: Hospital | undefined;
  range: DateRange;
  /** Undefined where there is nothing to choose yet. */
  scope: ReportScope | undefined;
  choose: (choice: Choice) => void;
};

/**
 * What a report is about. Until the user chooses, that is the work under way, and again when their
 * choice is deleted.
 */
export function useReportChoice(): ReportChoice {
  const assignments = useStore((state) => state.assignments);
  const hospitals = useStore((state) => state.hospitals);
  const today = useToday();
  const [own, setOwn] = useState<Choice>({});
  const choice = { ...own, ...useAskedAssignment(setOwn) };

  const kind = choice.kind ?? (assignments.length > 0 ? 'assignment' : 'range');
  const assignment =
    findById(assignments, choice.assignmentId) ?? defaultReportAssignment(assignments, today);
  const hospital =
    findById(hospitals, choice.hospitalId) ??
    findById(hospitals, assignment?.hospitalId) ??
    hospitals[0];
  const range = choice.range ?? defaultReportRange(assignments, today);

  const assignmentId = assignment?.id;
  const hospitalId = hospital?.id;
  const { from, to } = range;
  const scope = useMemo((): ReportScope | undefined => {
    if (kind === 'assignment') return assignmentId ? { kind, assignmentId } : undefined;
    if (kind === 'hospital') return hospitalId ? { kind, hospitalId } : undefined;
    return { kind, from, to };
  }, [assignmentId, from, hospitalId, kind, to]);
  // The kind that the user sees stays while they choose among what it offers.
  return {
    kind,
    assignment,
    hospital,
    range,
    scope,
    choose: (next) => setOwn({ ...choice, kind, ...next }),
  };
}

type AskedParams = { assignmentId?: Id };

/** The assignment that the path names. It counts as chosen, also when the tab was open before. */
function useAskedAssignment(choose: (change: (own: Choice) => Choice) => void): Choice {
  const { assignmentId } = usePathParams<AskedParams>();
  const navigation = useNavigation<{ setParams: (params: AskedParams) => void }>();
  useEffect(() => {
    if (!assignmentId) return;
    choose((own) => ({ ...own, kind: 'assignment', assignmentId }));
    // Otherwise the same path would not count again after another choice.
    navigation.setParams({ assignmentId: undefined });
  }, [assignmentId, choose, navigation]);
  return assignmentId ? { kind: 'assignment', assignmentId } : {};
}
