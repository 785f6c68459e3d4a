/*
 * Lists the remembered merchant rules from the store, sorted, and opens one at a time for editing
 * right below its row. Rules are told apart by merchant key, hospital and assignment together, and
 * the open one is held in state as such a scope. Pressing a row sets or clears it, and the editor
 * can move it to another scope or close itself through its callbacks.
 */
import { useState } from 'react';
import { merchantRuleLabel, sameRuleScope, type RuleScope } from '@/domain/receipts/merchant-rules';
import type { MerchantRule } from '@/domain/records/merchant-rule';
import { compareNames } from '@/domain/text/compare-text';
import { findById } from '@/domain/values/find-by-id';
import { Text } from '@/platform/text';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { CLASS_META } from '@/ui/format/badges';
import { CATEGORY_META } from '@/ui/format/receipt-categories';
import { type } from '@/ui/theme/text-styles';
import { RuleEditor } from './merchant-rule-editor';

/** By merchant; of one merchant, the rule that holds everywhere comes first. */
const selectRules = selector(['merchantRules'], ({ merchantRules }): readonly MerchantRule[] =>
  [...merchantRules].sort(
    (a, b) =>
      compareNames(merchantRuleLabel(a), merchantRuleLabel(b)) || narrowness(a) - narrowness(b),
  ),
);

/**
 * Ranks a scope from wide to narrow: 0 holds everywhere, 1 for a hospital, 2 for an assignment.
 * The assignment is tested first, so a scope that has both ids counts as 2. Of two rules with the
 * same label, ranks 0 and 2 give 0 - 2 = -2, which puts the wide one first.
 */
function narrowness({ hospitalId, assignmentId }: RuleScope): number {
  if (assignmentId) return 2;
  return hospitalId ? 1 : 0;
}

/** What the app remembers of merchants, to look at and to change. */
export function MerchantRulesScreen() {
  const rules = useStore(selectRules);
  const scopeLabel = useScopeLabel();
  // A scope and not a position, so a new sort order can't open another rule. If no rule has this
  // scope any longer, no row matches and nothing is open.
  const [selected, setSelected] = useState<RuleScope | null>(null);
  return (
    <Screen>
      <Text style={type.small}>
        Save two receipts from a merchant the same way and we offer to remember it. Rules pre-fill
        new receipts; scanned and emailed ones still ask you to confirm.
      </Text>
      {rules.length === 0 ? (
        <EmptyState
          icon="storefront-outline"
          title="No merchant rules yet"
          message="Pick the same category for a merchant twice and we’ll offer to remember it."
        />
      ) : (
        <Card mode="list">
          {rules.map((rule) => {
            const isSelected = selected !== null && sameRuleScope(rule, selected);
            // Row and editor are siblings in one array, so each needs a key of its own; the added
            // word keeps the two apart.
            return [
              <ListRow
                key={keyOf(rule)}
                icon={CATEGORY_META[rule.category].icon}
                title={merchantRuleLabel(rule)}
                subtitle={[
                  CATEGORY_META[rule.category].label,
                  ...(rule.classification ? [CLASS_META[rule.classification].label] : []),
                  scopeLabel(rule),
                ].join(' · ')}
                expanded={isSelected}
                onPress={() => setSelected(isSelected ? null : rule)}
              />,
              isSelected ? (
                <RuleEditor
                  key={`${keyOf(rule)} editor`}
                  rule={rule}
                  scopeLabel={scopeLabel}
                  onScopeChange={setSelected}
                  onDone={() => setSelected(null)}
                />
              ) : null,
            ];
          })}
        </Card>
      )}
    </Screen>
  );
}

/**
 * JSON keeps the three parts separate where plain joining could make two scopes look alike. A
 * missing id becomes null, so a rule for everywhere ends in null,null.
 */
function keyOf({ merchantKey, hospitalId, assignmentId }: RuleScope): string {
  return JSON.stringify([merchantKey, hospitalId, assignmentId]);
}

function useScopeLabel(): (scope: RuleScope) => string {
  const hospitals = useStore((state) => state.hospitals);
  const assignments = useStore((state) => state.assignments);
  // Goes from narrow to wide, as the sorting does. A rule can outlive the record that its id
  // points to, hence the "Removed" texts.
  return ({ hospitalId, assignmentId }) => {
    if (assignmentId) return findById(assignments, assignmentId)?.title ?? 'Removed assignment';
    if (hospitalId) return findById(hospitals, hospitalId)?.name ?? 'Removed hospital';
    return 'All hospitals';
  };
}
