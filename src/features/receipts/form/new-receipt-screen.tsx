/*
 * Turns the path and the store into the starting values of a receipt, feeds them to the form and
 * gives that form a title and a save button. The same start also carries the links to a shift, a
 * charge or a meal, which bypass the fields and go to the save hook.
 */
import { Stack } from 'expo-router';
import { useState } from 'react';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Screen } from '@/ui/components/screen';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';
import { startOfReceipt } from './new-receipt';
import { ReceiptForm } from './receipt-form-fields';
import { useReceiptForm } from './use-receipt-form';
import { useSaveReceipt } from './use-save-receipt';

/** Where a receipt is entered by hand, and where a saved one is changed. */
export function NewReceipt() {
  const params = usePathParams();
  const today = useToday();
  // Worked out once, when the screen mounts. Later changes to the store or the day don't replace
  // what the user is typing.
  const [start] = useState(() => startOfReceipt(params, useStore.getState(), today));
  const { fields, linkShiftId, rawText, tipOf, ...options } = start;
  const { editingId, transactionId } = options;
  const form = useReceiptForm(fields, options);
  const save = useSaveReceipt(form, {
    source: 'manual',
    linkShiftId,
    rawText,
    transactionId,
    tipOf,
  });

  // An edit or a charge overrules "quick" in the path. The form is keyed by this, so a change
  // mounts it afresh and its starting state applies again.
  const isQuick = params.mode === 'quick' && !editingId && !transactionId;
  return (
    <Screen
      footer={
        <Button
          label={editingId ? 'Save changes' : 'Save receipt'}
          icon="checkmark"
          disabled={!form.canSave}
          haptic={null}
          onPress={save}
        />
      }
      footerNote={form.saveBlocker}
    >
      <Stack.Screen options={{ title: editingId ? 'Edit receipt' : 'Add receipt' }} />
      <ReceiptForm key={String(isQuick)} form={form} quick={isQuick} />
    </Screen>
  );
}
