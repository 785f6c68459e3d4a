/*
 * Lays out the tax-home page: the status, the time per work location, the yes/no questions and the
 * evidence. One hook builds a report from the store and today's date, and the status and location
 * cards only display parts of it. Answers and evidence are written to the store by their own rows,
 * which changes the record and so leads to a new report. The badge tables translate the report's
 * status and level codes into colours, icons and labels.
 */
import { useRouter } from 'expo-router';
import { useMemo } from 'react';
import { View } from 'react-native';
import { pathTo } from '@/domain/paths';
import type { TaxHomeAnswer } from '@/domain/records/tax-home-record';
import {
  locationTimeDetail,
  type OneYearLevel,
  type WorkLocationTime,
} from '@/domain/tax/one-year-rule';
import {
  TAX_HOME_QUESTIONS,
  type TaxHomeQuestion,
  type TaxHomeStatus,
} from '@/domain/tax/tax-home-assessment';
import { TAX_HOME_EVIDENCE } from '@/domain/tax/tax-home-evidence';
import {
  buildTaxHomeReport,
  TAX_HOME_DISCLAIMER,
  type TaxHomeReport,
} from '@/domain/tax/tax-home-report';
import { keepDots } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Badge } from '@/ui/components/badge';
import { Card } from '@/ui/components/card';
import { Chip } from '@/ui/components/chip';
import { ChipRow } from '@/ui/components/chip-row';
import { Divided } from '@/ui/components/divided';
import { InfoNote } from '@/ui/components/info-note';
import { Screen } from '@/ui/components/screen';
import { useToday } from '@/ui/now';
import { colors } from '@/ui/theme/colors';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import type { Tone } from '@/ui/theme/tones';
import { EvidenceRow } from './evidence-row';

/** Whether the user has a tax home to be away from, and what shows it. */
export function TaxHomeScreen() {
  const report = useTaxHomeReport();
  return (
    <Screen>
      <StatusCard report={report} />
      <LocationsCard locations={report.locations} />
      <Card title="Questions" mode="content">
        <Divided>
          {TAX_HOME_QUESTIONS.map((question) => (
            <QuestionRow key={question.id} question={question} />
          ))}
        </Divided>
      </Card>
      <Card title="Evidence" mode="content">
        <Text style={type.small}>
          Photos are encrypted on this device. Long press a photo to remove it.
        </Text>
        <Divided>
          {TAX_HOME_EVIDENCE.map((evidence) => (
            <EvidenceRow key={evidence.kind} {...evidence} />
          ))}
        </Divided>
      </Card>
      <InfoNote text={TAX_HOME_DISCLAIMER} />
    </Screen>
  );
}

/**
 * Gathers what the report depends on and rebuilds it only when one of those inputs changes,
 * including when the day does, since time at a location is judged against today.
 */
function useTaxHomeReport(): TaxHomeReport {
  // Each part is selected on its own, so its reference stays the same until the store replaces it.
  // The memo below relies on that; one freshly built object holding all four would defeat it.
  const record = useStore((state) => state.taxHomeRecord);
  const assignments = useStore((state) => state.assignments);
  const hospitals = useStore((state) => state.hospitals);
  const taxHome = useStore((state) => state.taxHome);
  const today = useToday();
  return useMemo(
    () => buildTaxHomeReport(record, { assignments, hospitals, taxHome }, today),
    [assignments, hospitals, record, taxHome, today],
  );
}

/**
 * Being a full Record, this table stops compiling when a status is added without a badge. It holds
 * looks only; the badge's wording comes from the assessment.
 */
const STATUS_BADGES: Readonly<Record<TaxHomeStatus, { tone: Tone; icon: IconName }>> = {
  strong: { tone: 'success', icon: 'shield-checkmark-outline' },
  at_risk: { tone: 'warn', icon: 'alert-circle-outline' },
  itinerant: { tone: 'danger', icon: 'close-circle-outline' },
  incomplete: { tone: 'neutral', icon: 'help-circle-outline' },
};

/**
 * The taxHome taken from the report is a line of text to display, or nothing, and not the stored
 * home that the hasHome selector reads. Explanations serve as their own React keys, so the
 * sentences of one assessment have to differ.
 */
function StatusCard({ report: { assessment, taxHome } }: { report: TaxHomeReport }) {
  const router = useRouter();
  // Only the state counts: a home with just an address still gets the "Set home" label.
  const hasHome = useStore((state) => state.taxHome.state !== undefined);
  return (
    <Card
      title="Tax-home status"
      mode="content"
      action={{
        label: hasHome ? 'Edit home' : 'Set home',
        onPress: () => router.push(pathTo('profile')),
      }}
    >
      <Badge label={assessment.label} {...STATUS_BADGES[assessment.status]} />
      <Text style={type.body}>{assessment.summary}</Text>
      {taxHome ? <Text style={type.small}>{taxHome}</Text> : null}
      {assessment.explanations.map((explanation) => (
        <Text key={explanation} style={type.small}>
          • {explanation}
        </Text>
      ))}
    </Card>
  );
}

function LocationsCard({ locations }: Pick<TaxHomeReport, 'locations'>) {
  return (
    <Card title="Time per work location" mode="content">
      {locations.length === 0 ? (
        <Text style={type.small}>
          Assignments away from your tax home will appear here with their cumulative time, so you
          can keep each location under one year.
        </Text>
      ) : (
        <Divided>
          {locations.map((location) => (
            <LocationRow key={location.key} location={location} />
          ))}
        </Divided>
      )}
    </Card>
  );
}

/**
 * These labels apply to time already counted; LocationRow replaces them when the schedule leads
 * past a year.
 */
const LEVEL_BADGES: Readonly<Record<OneYearLevel, { label: string; tone: Tone }>> = {
  ok: { label: 'Temporary', tone: 'success' },
  nine_months: { label: '9+ months', tone: 'warn' },
  eleven_months: { label: '11+ months', tone: 'warn' },
  one_year: { label: '1 year+', tone: 'danger' },
};

function LocationRow({ location }: { location: WorkLocationTime }) {
  const { label, level, expectedOverYear, warnings } = location;
  // A location that has already reached a year keeps its stronger badge. For example, level 'ok'
  // with expectedOverYear set shows "Scheduled past 1 year" instead of "Temporary", while level
  // 'one_year' shows "1 year+" whether or not the flag is set.
  const willPassYear = expectedOverYear && level !== 'one_year';
  // The const assertion keeps 'warn' a literal type; widened to string, it would no longer fit the
  // badge's tone.
  const badge = willPassYear
    ? ({ label: 'Scheduled past 1 year', tone: 'warn' } as const)
    : LEVEL_BADGES[level];
  return (
    <View style={styles.location}>
      <View style={styles.head}>
        <Text style={styles.place}>{label}</Text>
        <Badge {...badge} />
      </View>
      <Text style={type.small}>{keepDots(locationTimeDetail(location))}</Text>
      {warnings.map((warning) => (
        <Text key={warning} style={styles.warning}>
          {warning}
        </Text>
      ))}
    </View>
  );
}

const ANSWERS: readonly { value: TaxHomeAnswer; label: string }[] = [
  { value: 'yes', label: 'Yes' },
  { value: 'no', label: 'No' },
];

function QuestionRow({ question: { id, question, help } }: { question: TaxHomeQuestion }) {
  // Undefined means not answered, which matches neither chip, so both show as unselected. From
  // there a tap on Yes stores 'yes', a tap on No then stores 'no', and a second tap on No stores
  // undefined again.
  const answer = useStore((state) => state.taxHomeRecord.answers[id]);
  // Read without subscribing, because the action is needed only when a chip is tapped.
  const { answerTaxHomeQuestion } = useStore.getState();
  return (
    <View style={styles.question}>
      <Text style={type.body}>{question}</Text>
      <Text style={type.small}>{help}</Text>
      <ChipRow>
        {ANSWERS.map(({ value, label }) => (
          <Chip
            key={value}
            label={label}
            // A second tap takes the answer back, which no radio button does.
            role="checkbox"
            accessibilityLabel={`${label}: ${question}`}
            selected={value === answer}
            onPress={() => answerTaxHomeQuestion(id, value === answer ? undefined : value)}
          />
        ))}
      </ChipRow>
    </View>
  );
}

/**
 * The place name may shrink and the head may wrap, so a long name makes room for its badge instead
 * of pushing it out of the row.
 */
const styles = themedStyles(() => ({
  location: { gap: space.xs },
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.sm,
  },
  place: { ...type.body, flexShrink: 1 },
  warning: { ...type.small, color: colors.warn },
  question: { gap: space.sm },
}));
