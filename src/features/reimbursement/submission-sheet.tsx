import { useState } from 'react';
import { preferredSubmissionMethod } from '@/domain/receipts/reimbursement/submission';
import {
  SUBMISSION_METHOD_OPTIONS,
  submissionFormDefaults,
  submissionFormSchema,
} from '@/domain/receipts/reimbursement/submission-methods';
import type { Receipt } from '@/domain/records/receipt';
import { plural } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { selectMatchContext } from '@/store/selectors';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Sheet } from '@/ui/components/sheet';
import { settleUndo } from '@/ui/feedback/undo';
import { FormChoiceChips } from '@/ui/forms/form-choices';
import { FormDateField } from '@/ui/forms/form-date-field';
import { useFormIssues } from '@/ui/forms/use-form-issues';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { todayKey } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';

type Subject = {
  /** The receipts to mark; at least one while the sheet is shown. */
  receiptIds: readonly Id[];
  /** The one receipt, whose earlier submission the sheet then shows. */
  receipt?: Receipt;
};

type Props = Subject & {
  visible: boolean;
  onClose: () => void;
  /** Runs after a save, once the owner was asked to close the sheet. */
  onSaved?: () => void;
};

/** Records that receipts were sent to whoever pays them back: how, and on which day. */
export function SubmissionSheet({ visible, receiptIds, receipt, ...actions }: Props) {
  /**
   * What the sheet was opened for. It is about the same receipts until it has left the screen, and
   * what was chosen stays, whatever its owner and a sync do meanwhile.
   */
  const [opened, setOpened] = useState<Subject & { opening: number }>();
  const [wasVisible, setWasVisible] = useState(false);
  if (visible !== wasVisible) {
    setWasVisible(visible);
    if (visible) setOpened({ receiptIds, receipt, opening: (opened?.opening ?? 0) + 1 });
  }
  if (!opened) return null;
  return (
    <OpenSheet
      {...opened}
      {...actions}
      key={opened.opening}
      visible={visible}
      onDismiss={() => setOpened(undefined)}
    />
  );
}

function OpenSheet({
  receiptIds,
  receipt,
  visible,
  onClose,
  onSaved,
  onDismiss,
}: Props & { onDismiss: () => void }) {
  const [defaultValues] = useState(() => {
    const context = selectMatchContext(useStore.getState());
    const preferred = preferredSubmissionMethod(receiptIds, context);
    return submissionFormDefaults(receipt, preferred, todayKey());
  });
  const form = useSchemaForm(submissionFormSchema, { defaultValues });
  const { issues } = useFormIssues(form, submissionFormSchema);
  const problem = issues[0]?.message;

  const save = form.handleSubmit((submission) => {
    settleUndo();
    useStore.getState().markSubmitted(receiptIds, submission);
    onClose();
    onSaved?.();
  });
  const count = receiptIds.length;
  return (
    <Sheet
      visible={visible}
      title={count === 1 ? 'Mark submitted' : `Mark ${plural(count, 'receipt')} submitted`}
      onClose={onClose}
      onDismiss={onDismiss}
    >
      <FormChoiceChips
        control={form.control}
        name="via"
        label="Sent through"
        options={SUBMISSION_METHOD_OPTIONS}
      />
      <FormDateField control={form.control} name="on" label="Sent on" />
      {problem ? <Text style={type.small}>{problem}</Text> : null}
      <Button
        label="Save"
        haptic="success"
        disabled={problem !== undefined}
        onPress={() => void save()}
      />
    </Sheet>
  );
}
