/*
 * Lists detected drives in two groups, undecided first, between a header of route questions and a
 * footer of route rules. One hook supplies the rows, the rules and the actions; the screen
 * flattens both groups into a single recycled list and hands the actions down to the drive rows,
 * prompts and rules. A tap changes the store, and the hook then yields new groups, so no list
 * state is kept here.
 */
import { useMemo } from 'react';
import { View } from 'react-native';
import { DRIVE_CLASSIFICATION_LABELS } from '@/domain/drives/drive-texts';
import type { DriveClassification } from '@/domain/records/drive';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Callout } from '@/ui/components/callout';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { RecyclingList, RowGap } from '@/ui/components/recycling-list';
import { Screen } from '@/ui/components/screen';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { DriveRow } from './drive-row';
import { loadSampleDrives, sampleDrivesAvailable } from './sample-drives';
import { useDriveReview, type DriveReviewRow, type RouteRuleRow } from './use-drive-review';

const DRIVE_PRIVACY_NOTE =
  'Drive locations never leave this phone. Only drives you mark Business become mileage trips, which back up like your other trips.';

/**
 * Taken from the hook itself, so the prop types below follow when an action there changes its
 * signature.
 */
type Review = ReturnType<typeof useDriveReview>;

/**
 * Headings and drives share one list, so kind tells them apart. It also serves as the recycling
 * type, which keeps a heading's view from being reused for a drive, and a pending row's view from
 * being reused for a decided one.
 */
type Item =
  | { kind: 'heading'; id: string; title: string; hint?: string }
  | { kind: 'pending' | 'decided'; row: DriveReviewRow };

/** The drives that the phone noticed, to be marked business or personal. */
export function DrivesReviewScreen() {
  const review = useDriveReview();
  // The whole review is kept besides these parts, because every DriveRow gets it spread as props,
  // with its own row set last.
  const { pending, decided, routePrompts, activeRules, setRouteRule } = review;
  // Keeps the same array until either group changes, so that other renders of the screen don't
  // hand the list new data.
  const items = useMemo(() => itemsOf(pending, decided), [decided, pending]);
  return (
    <Screen scroll={false}>
      <RecyclingList
        data={items}
        getItemType={({ kind }) => kind}
        keyExtractor={(item) => (item.kind === 'heading' ? `heading:${item.id}` : item.row.id)}
        renderItem={({ item }) =>
          item.kind === 'heading' ? <Heading {...item} /> : <DriveRow {...review} row={item.row} />
        }
        ItemSeparatorComponent={RowGap}
        ListHeaderComponent={
          <View style={styles.header}>
            <Callout tone="info" icon="lock-closed" body={DRIVE_PRIVACY_NOTE} />
            {routePrompts.map((rule) => (
              <RoutePrompt key={rule.routeKey} rule={rule} onAnswer={setRouteRule} />
            ))}
          </View>
        }
        ListEmptyComponent={NoDrives}
        ListFooterComponent={
          activeRules.length > 0 ? (
            <RouteRules rules={activeRules} onTurnOff={(key) => setRouteRule(key, false)} />
          ) : null
        }
        contentContainerStyle={styles.content}
      />
    </Screen>
  );
}

/**
 * Two pending drives and one decided make five items: heading, two rows, heading, one row. A group
 * without drives gets no heading, so with both empty the result is an empty array, which is what
 * makes the list show its empty component.
 */
function itemsOf(pending: readonly DriveReviewRow[], decided: readonly DriveReviewRow[]): Item[] {
  const items: Item[] = [];
  if (pending.length > 0) {
    items.push({
      kind: 'heading',
      id: 'pending',
      title: `To review · ${pending.length}`,
      hint: 'Swipe right for Business, left for Personal. Driving between home and a regular workplace is commuting, not business.',
    });
    for (const row of pending) items.push({ kind: 'pending', row });
  }
  if (decided.length > 0) {
    // This id and 'pending' become keys with a "heading:" prefix, which keeps them apart from the
    // drive ids used as keys for rows.
    items.push({ kind: 'heading', id: 'decided', title: 'Reviewed' });
    for (const row of decided) items.push({ kind: 'decided', row });
  }
  return items;
}

function Heading({ title, hint }: { title: string; hint?: string }) {
  return (
    <View style={styles.heading}>
      <Text accessibilityRole="header" style={type.section}>
        {title}
      </Text>
      {hint ? <Text style={type.small}>{hint}</Text> : null}
    </View>
  );
}

function NoDrives() {
  return (
    <EmptyState
      icon="navigate-outline"
      title="No drives to review"
      message="Detected drives will show up here for you to mark business or personal."
      action={
        sampleDrivesAvailable
          ? { label: 'Load sample drives', onPress: loadSampleDrives }
          : undefined
      }
    />
  );
}

/** As it stands inside a sentence. */
function inSentence(classification: DriveClassification): string {
  // Lowercases the whole label, so it reads naturally after "as" in the prompt and in the rule's
  // subtitle.
  return DRIVE_CLASSIFICATION_LABELS[classification].toLowerCase();
}

type PromptProps = { rule: RouteRuleRow; onAnswer: Review['setRouteRule'] };

/**
 * Both answers go through the same callback with this route's key: true turns the suggestion on,
 * false declines it. The card holds no state of its own, and goes away only once the hook no
 * longer lists the rule among its prompts.
 */
function RoutePrompt({ rule, onAnswer }: PromptProps) {
  const { routeKey, route, matches } = rule;
  const label = inSentence(rule.classification);
  return (
    <Card title={`Classify future drives on this route as ${label}?`} mode="content">
      <Text style={type.body}>{route}</Text>
      <Text style={type.small}>
        You marked this route {label} {plural(matches, 'time')}. New drives on it would be suggested
        as {label}; you still confirm each one.
      </Text>
      <ButtonRow primary="first">
        <Button
          label="Suggest it"
          size="md"
          width="fill"
          onPress={() => onAnswer(routeKey, true)}
        />
        <Button
          label="Not now"
          variant="secondary"
          size="md"
          width="fill"
          onPress={() => onAnswer(routeKey, false)}
        />
      </ButtonRow>
    </Card>
  );
}

type RulesProps = {
  rules: readonly RouteRuleRow[];
  /**
   * Needs only the key: the screen binds the false that switches the rule off, so this card can't
   * turn one on.
   */
  onTurnOff: (routeKey: RouteRuleRow['routeKey']) => void;
};

/**
 * Rendered only when at least one rule is active, so it has no empty state. The route is repeated
 * in each button's accessibility label, since several buttons that all say "Turn off" would sound
 * alike to a screen reader.
 */
function RouteRules({ rules, onTurnOff }: RulesProps) {
  return (
    <Card
      title="Route rules"
      mode="list"
      footer="Rules only suggest. Turning one off never changes drives you already reviewed."
      style={styles.rules}
    >
      {rules.map(({ routeKey, route, classification }) => (
        <ListRow
          key={routeKey}
          title={route}
          subtitle={`Suggested as ${inSentence(classification)}`}
          action={
            <Button
              label="Turn off"
              accessibilityLabel={`Turn off the rule for ${route}`}
              variant="secondary"
              size="sm"
              onPress={() => onTurnOff(routeKey)}
            />
          }
        />
      ))}
    </Card>
  );
}

const styles = themedStyles(() => ({
  content: { padding: space.lg, paddingBottom: 2 * space.xxl },
  header: { gap: space.lg, paddingBottom: space.md },
  heading: { gap: space.xs, paddingTop: space.sm },
  rules: { marginTop: space.lg },
}));
