/*
 * Edits one merchant rule, writing each choice to the store at once, so there is no save button.
 * Category and classification are written onto the rule where it stands. A new place goes through
 * move, which builds the new scope, asks first if another rule already holds it, and then tells
 * the parent. A rule is looked up by its scope, so the parent has to follow a move through
 * onScopeChange to keep showing the same rule.
 */
import { View } from 'react-native';
import { assignmentLabel } from '@/domain/assignments/assignment-label';
import { latestFirst } from '@/domain/assignments/assignments-by-day';
import { merchantRuleLabel, sameRuleScope, type RuleScope } from '@/domain/receipts/merchant-rules';
import type { MerchantRule } from '@/domain/records/merchant-rule';
import { findById } from '@/domain/values/find-by-id';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { useCapped } from '@/ui/components/capped-list';
import { Chip } from '@/ui/components/chip';
import { confirmDelete, showDialog } from '@/ui/feedback/dialog';
import { FormCategoryPicker, FormClassificationPicker } from '@/ui/forms/form-pickers';
import { PickerField } from '@/ui/forms/picker-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { useToday } from '@/ui/now';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { merchantRuleFormDefaults, merchantRuleFormSchema } from './merchant-rule-form';

/** Where a rule can apply: everywhere, at one hospital, or at one assignment. */
type Place = Pick<MerchantRule, 'hospitalId' | 'assignmentId'>;

type Props = {
  rule: MerchantRule;
  scopeLabel: (scope: RuleScope) => string;
  /**
   * Called after a move has been stored, with the scope under which the rule is found from then
   * on.
   */
  onScopeChange: (scope: RuleScope) => void;
  onDone: () => void;
};

/** Changes a merchant rule. Each choice is saved as it is made. */
export function RuleEditor({ rule, scopeLabel, onScopeChange, onDone }: Props) {
  const { setMerchantRule } = useStore.getState();
  const form = useRecordForm(merchantRuleFormSchema, {
    stored: merchantRuleFormDefaults(rule),
    initial: () => merchantRuleFormDefaults(rule),
  });
  const { control } = form;

  // Moves the rule to another place. Nothing is written if the place is the same, if the user
  // cancels, or if the rule has gone by the time of saving.
  const move = (place: Place) => {
    // Both ids are taken off before the new place is added, so that the old one can't linger: a
    // rule with hospital h1 moved to assignment a1 keeps a1 alone, and an empty place leaves a
    // rule for all hospitals.
    const { hospitalId: _hospital, assignmentId: _assignment, ...rest } = rule;
    const moved = { ...rest, ...place };
    if (sameRuleScope(moved, rule)) return;
    const save = () => {
      // The dialog may have stood for long.
      const stored = storedRule(rule);
      // The rule is gone from its old scope, so there is nothing left to move, and saving would
      // bring it back.
      if (!stored) return;
      // Taken from the store as it is now, so that a choice made since this render isn't
      // overwritten with an older one.
      const { category, classification } = stored;
      // The second argument is the rule as stored at its old scope. The pickers below leave it
      // out, since their changes stay within the scope.
      setMerchantRule({ ...moved, category, classification }, stored);
      onScopeChange(moved);
    };
    // A free place needs no question. Otherwise the save waits for the user to agree to replace
    // the rule that is there.
    if (!storedRule(moved)) {
      save();
      return;
    }
    showDialog(
      `Replace the ${merchantRuleLabel(rule)} rule for ${scopeLabel(moved)}?`,
      'Each merchant has one rule per hospital or assignment.',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Replace', style: 'destructive', onPress: save },
      ],
    );
  };
  // The editor closes only after the rule is deleted; cancelling leaves both as they are.
  const askToDelete = () =>
    confirmDelete(
      `Delete the ${merchantRuleLabel(rule)} rule?`,
      'New receipts from this merchant stop pre-filling. Saved receipts keep their category and type.',
      () => {
        useStore.getState().deleteMerchantRule(rule);
        onDone();
      },
    );

  return (
    <View style={styles.editor}>
      <FormCategoryPicker
        control={control}
        name="category"
        onChange={(category) => setMerchantRule({ ...rule, category })}
      />
      <FormClassificationPicker
        control={control}
        name="classification"
        note={rule.classification ? undefined : 'Not set: your reimbursement rules decide.'}
        onChange={(classification) => setMerchantRule({ ...rule, classification })}
      />
      {rule.classification ? (
        <View style={styles.start}>
          <Button
            label="Let reimbursement rules decide the type"
            variant="ghost"
            size="sm"
            onPress={() => setMerchantRule({ ...rule, classification: undefined })}
          />
        </View>
      ) : null}
      <PlacePickers rule={rule} onMove={move} />
      <ButtonRow>
        <Button label="Delete rule" variant="danger" size="md" width="fill" onPress={askToDelete} />
        <Button label="Done" variant="secondary" size="md" width="fill" onPress={onDone} />
      </ButtonRow>
    </View>
  );
}

/**
 * Finds a rule by scope, not by object identity, as an edit can put a new object in the store. It
 * reads the state at the time of the call, which the delayed save relies on.
 */
function storedRule(scope: RuleScope): MerchantRule | undefined {
  return useStore.getState().merchantRules.find((rule) => sameRuleScope(rule, scope));
}

/**
 * Offers the places as chips and passes on only the id of the one chosen. The assignments appear
 * once a hospital is known and has some.
 */
function PlacePickers({ rule, onMove }: { rule: MerchantRule; onMove: (place: Place) => void }) {
  const hospitals = useStore((state) => state.hospitals);
  const assignments = useStore((state) => state.assignments);
  const today = useToday();
  const { assignmentId } = rule;
  // A rule moved to an assignment holds no hospital id, so the hospital is taken from the
  // assignment. That keeps its chip selected and its other assignments on offer. It is undefined
  // for a rule that applies everywhere, and then no assignment is listed.
  const hospitalId = rule.hospitalId ?? findById(assignments, assignmentId)?.hospitalId;
  // Ten years bring a hundred to one hospital: the rule's own comes first, then the newest.
  const atHospital = latestFirst(assignments)
    .filter((assignment) => hospitalId !== undefined && assignment.hospitalId === hospitalId)
    .sort((a, b) => Number(b.id === assignmentId) - Number(a.id === assignmentId));
  // The sort gives 1 or -1 only for a pair with the rule's own assignment and 0 otherwise. As
  // sorting is stable, the rest stay newest first. It works on the new array from the filter, so
  // the list it came from isn't reordered.
  const { shown, toggle } = useCapped(atHospital);
  return (
    <>
      <PickerField
        label="Applies to"
        note="A hospital’s rule overrides the all-hospitals rule for receipts added from its shifts."
      >
        <Chip
          label="All hospitals"
          selected={!rule.hospitalId && !assignmentId}
          onPress={() => onMove({})}
        />
        {hospitals.map(({ id, name }) => (
          <Chip
            key={id}
            label={name}
            selected={id === hospitalId}
            onPress={() => onMove({ hospitalId: id })}
          />
        ))}
      </PickerField>
      {atHospital.length > 0 ? (
        <PickerField
          label="Assignment"
          note="An assignment’s rule overrides its hospital’s rule for receipts linked to its shifts."
        >
          <Chip
            label="Every assignment"
            selected={!assignmentId}
            onPress={() => onMove({ hospitalId })}
          />
          {shown.map((assignment) => (
            <Chip
              key={assignment.id}
              label={assignmentLabel(assignment, today)}
              selected={assignment.id === assignmentId}
              onPress={() => onMove({ assignmentId: assignment.id })}
            />
          ))}
        </PickerField>
      ) : null}
      {toggle}
    </>
  );
}

const styles = themedStyles(() => ({
  editor: { gap: space.lg, padding: space.md, paddingBottom: space.lg },
  start: { alignItems: 'flex-start', marginLeft: -space.md },
}));
