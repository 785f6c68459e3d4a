/*
 * Shows a card for each pending suggestion and one shared sheet in which the user creates an
 * assignment or attaches the dates to an existing one. A card's button records mode and
 * suggestion, then opens the sheet. Closing only hides it; the choice is dropped once the sheet
 * reports that it is gone. Until then the suggestion is looked up by id on each render, so the
 * sheet follows changes to the pending list. Ignoring needs no sheet and acts straight from the
 * card.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { suggestedAssignmentDates } from '@/domain/calendar/review/assignment-suggestions';
import type { AssignmentSuggestion } from '@/domain/records/assignment-suggestion';
import { workTimeZone } from '@/domain/shifts/hospital-days';
import { keepDots } from '@/domain/text/phrases';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { eventSpan } from '@/ui/format/spans';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';
import { useAssignmentChoices } from '../assignments/use-assignments';
import { ignoreAssignmentDates } from './decide-events';
import { AttachSheet, CreateAssignmentSheet } from './suggestion-sheets';
import { usePendingAssignmentSuggestions } from './use-review-queue';

type Choice = { readonly mode: 'create' | 'attach'; readonly suggestion: AssignmentSuggestion };

/** The calendar events that look like whole assignments, for the user to decide about. */
export function AssignmentSuggestions() {
  const suggestions = usePendingAssignmentSuggestions();
  /** Stays while its sheet leaves. */
  const [choice, setChoice] = useState<Choice>();
  // Only half of what makes the sheet visible. If the suggestion leaves the pending list, this
  // stays true, but the sheet hides because `waiting` is undefined.
  const [open, setOpen] = useState(false);
  const choose = (mode: Choice['mode'], suggestion: AssignmentSuggestion) => {
    setChoice({ mode, suggestion });
    setOpen(true);
  };
  // A sync may have moved the block under the open sheet, or taken it away.
  const waiting = findById(suggestions, choice?.suggestion.id);
  // Sets state during render, so React renders again at once with the newer suggestion. The
  // identity check ends this on the next pass, provided the pending list keeps its objects between
  // renders; new ones each time would loop.
  if (choice && waiting && waiting !== choice.suggestion) {
    setChoice({ ...choice, suggestion: waiting });
  }
  // A choice keeps the component alive after the last suggestion is settled. The heading and cards
  // go, but the sheet can still leave the screen and call `onDismiss`.
  if (suggestions.length === 0 && !choice) return null;

  // The two sheets are different components, so a change of mode mounts a new one and nothing
  // typed in the other carries over.
  const ActionSheet = choice?.mode === 'attach' ? AttachSheet : CreateAssignmentSheet;
  return (
    <View style={styles.list}>
      {suggestions.length > 0 ? (
        <Text accessibilityRole="header" style={type.h2}>
          Assignment dates
        </Text>
      ) : null}
      {suggestions.map((suggestion) => (
        <SuggestionCard
          key={suggestion.id}
          suggestion={suggestion}
          onCreate={() => choose('create', suggestion)}
          onAttach={() => choose('attach', suggestion)}
        />
      ))}
      {choice ? (
        <ActionSheet
          suggestion={choice.suggestion}
          visible={open && waiting !== undefined}
          onClose={() => setOpen(false)}
          onDismiss={() => setChoice(undefined)}
        />
      ) : null}
    </View>
  );
}

type CardProps = {
  suggestion: AssignmentSuggestion;
  onCreate: () => void;
  onAttach: () => void;
};

function SuggestionCard({ suggestion, onCreate, onAttach }: CardProps) {
  const { id, assignmentId, event, inference, datesChanged } = suggestion;
  // Nothing may have been inferred, or the hospital may be gone from the store. The headline then
  // uses the event's title, and the time zone is worked out with the event's location alone.
  const hospital = useStore((state) => findById(state.hospitals, inference?.hospitalId?.value));
  const large = useLargeText();
  const startDate = suggestedAssignmentDates(suggestion)?.startDate;
  // Attaching is offered only when the picker would have something to list. The start date may be
  // undefined, and the assignment already tied to the suggestion is passed along with it.
  const canAttach = useAssignmentChoices(startDate, assignmentId).length > 0;
  const create = { label: 'Create assignment', choose: onCreate };
  const attach = { label: 'Attach to existing', choose: onAttach };
  // Changed dates have an assignment already, and a new one would be the second for the same days.
  const choices = !canAttach ? [create] : datesChanged ? [attach, create] : [create, attach];
  // The row puts its weight on the first button, so the order of `choices` matters. New dates give
  // Create, Attach, Ignore; changed dates give Attach, Create, Ignore. With nothing to attach to,
  // only Create and Ignore remain, even for changed dates.
  return (
    <Card>
      {datesChanged ? <Badge label="Dates changed" tone="warn" icon="calendar-outline" /> : null}
      <View style={styles.texts}>
        <Text style={styles.headline}>
          {keepDots(
            `${hospital?.name ?? event.title} · ${eventSpan(event, workTimeZone(hospital, event.location))}`,
          )}
        </Text>
        <Text style={type.small}>
          {datesChanged
            ? 'This block now runs outside its assignment. The assignment is unchanged until you confirm.'
            : 'Looks like an assignment block, so it was not added as a shift.'}
        </Text>
      </View>
      <ButtonRow primary="first" gap="sm" style={!large && styles.wrapping}>
        {choices.map(({ label, choose }) => (
          <Button key={label} label={label} variant="secondary" size="sm" onPress={choose} />
        ))}
        <Button label="Ignore" variant="link" size="sm" onPress={() => ignoreAssignmentDates(id)} />
      </ButtonRow>
    </Card>
  );
}

const styles = themedStyles(() => ({
  list: { gap: space.md },
  texts: { gap: space.xs },
  headline: { ...type.body, fontWeight: '600' },
  wrapping: { flexWrap: 'wrap' },
}));
