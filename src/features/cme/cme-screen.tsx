/*
 * Lists the progress of each licence and, below, the logged activities. CmeScreen gets the
 * licences from useCmeProgress and draws a card for each, or an invitation to add one when there
 * are none. ActivitiesCard reads the activities by its own hook, so they are listed even without a
 * licence. Presses only push a path: to a credential, to an activity, or to a new one of either.
 */
import { useRouter } from 'expo-router';
import { CME_CATEGORY_LABELS, CME_TOPIC_SHORT_LABELS } from '@/domain/cme/cme-labels';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { pathTo } from '@/domain/paths';
import type { CmeActivity } from '@/domain/records/cme-activity';
import { formatHours } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import { Button } from '@/ui/components/button';
import { useCapped } from '@/ui/components/capped-list';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { useToday } from '@/ui/now';
import { CmeLicenseCard } from './cme-license-card';
import { useCmeActivities, useCmeProgress } from './use-cme';

/** What each state licence still needs for its renewal, and all that was logged. */
export function CmeScreen() {
  const router = useRouter();
  const licenses = useCmeProgress();
  // In the path, 'new' stands where an id would; the CME editor tests for that word to open an
  // empty form.
  return (
    <Screen
      footer={
        <Button label="Log CME" icon="add" onPress={() => router.push(pathTo('cme', 'new'))} />
      }
    >
      {licenses.map((progress) => (
        <CmeLicenseCard
          key={progress.license.id}
          progress={progress}
          onOpenLicense={() => router.push(pathTo('credential', progress.license.id))}
        />
      ))}
      {licenses.length === 0 ? (
        <Card mode="content">
          <EmptyState
            size="inline"
            icon="id-card-outline"
            title="No state licenses yet"
            message="Add each state license with its expiry date to see CME progress for its renewal cycle."
            action={{
              label: 'Add license',
              icon: 'add',
              onPress: () => router.push(pathTo('credential', 'new')),
            }}
          />
        </Card>
      ) : null}
      <ActivitiesCard />
    </Screen>
  );
}

/** So many are a year's work for most. */
const FIRST_ACTIVITIES = 20;

/**
 * Has its own empty state, so the card stays on the screen before anything is logged.
 */
function ActivitiesCard() {
  const router = useRouter();
  const today = useToday();
  const activities = useCmeActivities();
  // Called before the return for an empty list, because React needs the same hooks in every
  // render. Only shown is drawn as rows; toggle goes below them.
  const { shown, toggle } = useCapped(activities, FIRST_ACTIVITIES);
  if (activities.length === 0) {
    return (
      <Card title="Activities" mode="content">
        <EmptyState
          size="inline"
          icon="school-outline"
          title="No CME logged yet"
          message="Log courses, conferences and board review with their certificates. Each one counts toward every license it falls in."
        />
      </Card>
    );
  }
  // The rows keep the order that useCmeActivities gives.
  return (
    <Card
      title="Activities"
      mode="list"
      footer="One activity counts toward every license whose cycle it falls in."
    >
      {shown.map((activity) => (
        <ListRow
          key={activity.id}
          icon="school-outline"
          title={activity.title}
          subtitle={activityText(activity, today)}
          value={formatHours(activity.credits)}
          onPress={() => router.push(pathTo('cme', activity.id))}
        />
      ))}
      {toggle}
    </Card>
  );
}

/**
 * Joins date, category and topics, in that order. Two topics give four parts; without topics there
 * are two parts and no dot is left at the end.
 */
function activityText({ completedOn, category, topics }: CmeActivity, today: DateKey): string {
  return [
    formatDateBeside(completedOn, today),
    CME_CATEGORY_LABELS[category],
    ...topics.map((topic) => CME_TOPIC_SHORT_LABELS[topic]),
  ].join(' · ');
}
