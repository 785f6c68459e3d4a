/*
 * Lets the user check and edit the e-mail for an invoice or a reminder, then send it as a PDF or
 * through the mail app. The route gives the kind and the billing records; SendForm fills its
 * fields from the payer's profile and a template, and builds the preview from the typed values and
 * the document. Sending passes through the form's saveChanges and one busy action, which calls
 * shareInvoicePdf or openInvoiceEmail. Without a sender, the same buttons lead to the billing
 * details. Cards around the fields show the amounts, both parties and earlier contacts.
 */
import { router, Stack } from 'expo-router';
import { useMemo, useState } from 'react';
import { View } from 'react-native';
import { invoiceTemplateValues } from '@/domain/billing/invoice-document';
import {
  DEFAULT_INVOICE_TEMPLATE,
  INVOICE_CONTACT_LABEL,
  invoiceEmail,
} from '@/domain/billing/invoice-emails';
import { formatDateKey } from '@/domain/dates/format-dates';
import { pathTo } from '@/domain/paths';
import type { InvoiceContactKind } from '@/domain/records/invoice-contact';
import { keepDots, keepHyphens, keepTogether, plural } from '@/domain/text/phrases';
import type { Id } from '@/domain/values/id';
import { mailApp } from '@/platform/mail-app';
import { pdfPrinter } from '@/platform/pdf-printer';
import { Text } from '@/platform/text';
import { useStore } from '@/store/store';
import { AmountLine } from '@/ui/components/amount-line';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { showToast } from '@/ui/feedback/toast';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import { relative } from '@/ui/format/dates';
import { FormTextField } from '@/ui/forms/form-text-field';
import { useRecordForm } from '@/ui/forms/use-record-form';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';
import { useLargeText } from '@/ui/theme/use-text-scale';
import { InvoiceEmailFormSchema } from './billing-forms';
import { documentToSend, type InvoiceBilling } from './invoice-billing';
import { INVOICE_STATUS_META } from './invoice-status';
import { openInvoiceEmail, shareInvoicePdf } from './send-invoice';
import { useInvoiceBilling } from './use-invoice-billing';

/** Brings an invoice to its payer, or reminds them of it. */
export function SendInvoiceScreen() {
  const params = usePathParams<{ assignmentId: Id; invoiceId: Id; kind?: string }>();
  const { assignmentId, invoiceId } = params;
  // Any other value, or none, counts as an invoice, so LOOKS is only asked for a kind that it has.
  const kind = params.kind === 'reminder' ? 'reminder' : 'invoice';
  const billing = useInvoiceBilling(assignmentId, invoiceId);
  if (!billing) return <RecordNotFound kind="invoice" />;
  // The hooks of the form need the billing for their first values, so they live in a component
  // that mounts only once it is found.
  return <SendForm kind={kind} billing={billing} />;
}

const WAYS = {
  pdf: { label: 'Share PDF', icon: 'document-attach-outline' },
  mail: { label: 'Open in Mail', icon: 'mail-outline' },
} as const;
type Way = keyof typeof WAYS;

/**
 * The order of the ways matters: the first becomes the primary button, so an invoice leads with
 * the PDF and a reminder with the mail app. The note for invoices is worked out once, as the
 * module loads, and doesn't follow a later change of the flags it reads.
 */
const LOOKS: Readonly<
  Record<InvoiceContactKind, { title: string; ways: readonly Way[]; note: string }>
> = {
  invoice: {
    title: 'Send invoice',
    ways: ['pdf', 'mail'],
    note: invoiceNote(),
  },
  reminder: {
    title: 'Send reminder',
    ways: ['mail', 'pdf'],
    note: 'Open in Mail fills in the recipient and message; Share PDF attaches the invoice again.',
  },
};

/**
 * There are three cases: the mail app takes the PDF itself; it doesn't, but the PDF can be written
 * as a file and shared; or neither works, and the user has to save and attach it by hand.
 */
function invoiceNote(): string {
  if (mailApp.takesFiles) {
    return 'Open in Mail fills in the recipient and message and attaches the PDF.';
  }
  return pdfPrinter.writesFiles
    ? "Open in Mail can't attach files on this phone: Share PDF does."
    : 'Open in Mail can’t attach files here: save the PDF first, then attach it yourself.';
}

function SendForm({ kind, billing }: { kind: InvoiceContactKind; billing: InvoiceBilling }) {
  const { assignmentId, invoice, profile, identity } = billing;
  const reminderTemplate = useStore((state) => state.reminderTemplate);
  const template = kind === 'reminder' ? reminderTemplate : DEFAULT_INVOICE_TEMPLATE;
  // The template goes into the fields with its placeholders unfilled. That lets the edited text be
  // saved as a template again, while the preview and the sent e-mail have the values of the
  // invoice filled in.
  const stored = { to: profile?.billingEmail ?? '', ...template };
  const form = useRecordForm(InvoiceEmailFormSchema, { stored, initial: () => stored });
  const { control, values } = form;
  // Kept apart from the preview, which depends on each typed character. While the billing stays
  // the same object, typing builds only the e-mail again and not the document.
  const doc = useMemo(() => documentToSend(billing, kind), [billing, kind]);
  const preview = useMemo(
    () => invoiceEmail(kind, values, invoiceTemplateValues(doc), doc.replaces),
    [doc, kind, values],
  );

  const { busy, run } = useBusyAction('dataExport');
  // Tells which button started the sending, so that only that one shows as loading while both are
  // disabled. It isn't reset afterwards, which is why the button checks `busy` as well.
  const [way, setWay] = useState<Way>();
  const { title, ways, note } = LOOKS[kind];

  // Sends nothing by itself: `send(each)` makes the handler that the button calls on a tap. The
  // callback takes the whole e-mail and not the changes, which would lack the fields nobody
  // edited.
  const send = (chosen: Way) =>
    form.saveChanges((_changes, email) => {
      const toSend = { assignmentId, invoiceId: invoice.id, kind, email };
      // One operation, whichever the way, so that two quick taps send nothing twice.
      void run('sendInvoice', async () => {
        setWay(chosen);
        // Opening the mail app can fail without throwing: the answer is then false, and the toast
        // points to the other way. Sharing gives no answer to check here.
        if (chosen === 'pdf') await shareInvoicePdf(toSend);
        else if (!(await openInvoiceEmail(toSend))) {
          showToast('No mail app could open. Share the PDF instead.');
        }
      });
    });
  const saveTemplate = () => {
    // A template needs both parts, so with either one blank after trimming, the tap does nothing.
    // The recipient is left out, since the template serves reminders to other payers too. Saving
    // it sends nothing.
    const [subject, body] = [values.subject.trim(), values.body.trim()];
    if (!subject || !body) return;
    useStore.getState().setReminderTemplate({ subject, body });
    showToast('Saved as your reminder template');
  };

  return (
    <Screen
      footerNote={note}
      footer={
        <ButtonRow primary="first">
          {ways.map((each, at) => (
            <Button
              key={each}
              {...WAYS[each]}
              variant={at === 0 ? 'primary' : 'secondary'}
              width="fill"
              disabled={busy !== null}
              loading={busy !== null && way === each}
              // Without a sender, the payer would know neither who asks nor how to pay.
              onPress={identity ? send(each) : askForSender}
            />
          ))}
        </ButtonRow>
      }
    >
      <Stack.Screen options={{ title }} />
      <SummaryCard {...billing} />
      <MissingDetails {...billing} />
      <FormTextField
        control={control}
        name="to"
        label="To"
        placeholder="ap@agency.example"
        keyboardType="email-address"
        autoCapitalize="none"
        autoCorrect={false}
      />
      <FormTextField control={control} name="subject" label="Subject" />
      <FormTextField
        control={control}
        name="body"
        label="Message"
        multiline
        style={styles.message}
      />
      <Text style={type.small}>
        {
          'Placeholders such as {number}, {amount}, {balance}, {dueDate}, {overdue} and {doctor} fill in from the invoice.'
        }
      </Text>
      {kind === 'reminder' ? (
        <Button
          label="Save as my reminder template"
          icon="bookmark-outline"
          variant="ghost"
          size="sm"
          onPress={saveTemplate}
        />
      ) : null}
      <Card title="Preview">
        <Text style={type.label}>{keepHyphens(preview.subject)}</Text>
        <Text style={type.small}>{keepDots(preview.body)}</Text>
      </Card>
      <ContactLog {...billing} />
    </Screen>
  );
}

/** What the payer is asked for. */
function SummaryCard({ doc, status, disagreement }: InvoiceBilling) {
  const { totalCents, receivedCents, balanceCents, daysOverdue, lines } = doc;
  const large = useLargeText();
  // The overdue part is spread in only from one day on: an invoice that isn't overdue gets three
  // parts and one that is gets four, with no empty part to leave a stray dot between them.
  const details = [
    `Due ${formatDateKey(doc.dueOn)}`,
    `net ${doc.netDays} days`,
    ...(daysOverdue > 0 ? [`${plural(daysOverdue, 'day')} overdue`] : []),
    plural(lines.length, 'shift line'),
  ];
  // With large text, the row layout is dropped and the badge falls below the names, which would
  // otherwise share the width with it. The condition then yields false, which React Native ignores
  // as a style.
  return (
    <Card>
      <View style={!large && styles.summary}>
        <View style={!large && styles.names}>
          <Text accessibilityRole="header" style={type.h2}>
            {doc.number}
          </Text>
          <Text style={type.small}>{keepDots(`${doc.payer} · ${doc.assignment}`)}</Text>
        </View>
        <Badge {...INVOICE_STATUS_META[status]} />
      </View>
      <AmountLine label="Invoice total" cents={totalCents} />
      {receivedCents !== 0 ? <AmountLine label="Received so far" cents={receivedCents} /> : null}
      <AmountLine label="Balance due" cents={balanceCents} total />
      <Text style={type.small}>{keepDots(details.map(keepTogether).join(' · '))}</Text>
      {disagreement ? <Text style={type.small}>{`${disagreement}.`}</Text> : null}
    </Card>
  );
}

/** Opens what leads back here once it is saved. */
function askForSender(): void {
  router.push({ pathname: pathTo('billing', 'details'), params: { from: 'invoice' } });
}

/** Who bills and who is billed, each a tap away from being completed. */
function MissingDetails({ identity, payer, profile }: InvoiceBilling) {
  // Both rows stay tappable once their details are complete, as the way to change them. The title
  // uses `||` and not `??`, so that a business left blank falls back to the name.
  return (
    <Card title="Billing details">
      <ListRow
        icon="person-outline"
        title={identity ? identity.business || identity.name : 'Add your details'}
        subtitle={
          identity ? 'From: printed on the invoice' : 'Your name, address and how to pay you'
        }
        onPress={askForSender}
      />
      <ListRow
        icon="business-outline"
        title={payer}
        subtitle={
          profile?.billingEmail
            ? `Bill to: ${profile.billingEmail}`
            : 'Add a billing email, address and invoice numbering'
        }
        onPress={() => router.push({ pathname: pathTo('billing', 'payer'), params: { payer } })}
      />
    </Card>
  );
}

function ContactLog({ contacts }: InvoiceBilling) {
  if (contacts.length === 0) return null;
  // An entry may lack a recipient or a subject. The filter drops such empty parts before the dots
  // are put between the others.
  return (
    <Card title="Sent">
      {contacts.map(({ id, kind, at, to, subject }) => (
        <ListRow
          key={id}
          icon={kind === 'reminder' ? 'notifications-outline' : 'paper-plane-outline'}
          title={INVOICE_CONTACT_LABEL[kind]}
          subtitle={[relative(at), to, subject].filter(Boolean).join(' · ')}
        />
      ))}
    </Card>
  );
}

const styles = themedStyles(() => ({
  message: { minHeight: 180 },
  summary: { flexDirection: 'row', alignItems: 'flex-start', gap: space.md },
  names: { flex: 1 },
}));
