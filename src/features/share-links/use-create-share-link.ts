/*
 * Ties the lifetime form to createAndShare. A submit passes the schema first, which turns '30'
 * into the number 30, and then runs as a busy action, from which `creating` is derived.
 */
import type { Period } from '@/domain/dates/periods';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { useSchemaForm } from '@/ui/forms/use-schema-form';
import { createAndShare } from './create-and-share';
import { shareLinkFormDefaults, shareLinkFormSchema } from './share-link-form';

export function useCreateShareLink(period: Period, includePersonal: boolean) {
  const form = useSchemaForm(shareLinkFormSchema, { defaultValues: shareLinkFormDefaults });
  const { busy, run } = useBusyAction();
  const submit = form.handleSubmit(({ ttlDays }) =>
    run('createShareLink', () => createAndShare({ period, includePersonal, ttlDays })),
  );
  return { form, submit, creating: busy !== null };
}
