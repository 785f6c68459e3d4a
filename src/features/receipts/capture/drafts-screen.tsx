/*
 * Lists the stored drafts, each as a row that leads to the confirm screen, with a card about email
 * forwarding above them when that feature is enabled. The main store holds the drafts, the home
 * currency and the forwarding addresses, while a separate zustand store holds the ids of the
 * photos that are being read right now. Three plain functions turn a draft into the icon, the
 * texts and the badge of its row. The icon and the texts test for reading and then for waiting in
 * the same order, so that they tell the same story.
 */
import { useRouter } from 'expo-router';
import { useStore as useZustand } from 'zustand';
import { formatDateBeside } from '@/domain/dates/format-dates';
import { formatCents } from '@/domain/money/format-cents';
import { pathTo } from '@/domain/paths';
import type { StoredDraft } from '@/domain/records/draft';
import type { DateKey } from '@/domain/values/date-key';
import { Text } from '@/platform/text';
import { emailForwardingEnabled } from '@/services/config';
import { photosBeingTaken } from '@/services/receipts/photos-being-taken';
import { useStore } from '@/store/store';
import { Badge } from '@/ui/components/badge';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { registerListRow } from '@/ui/components/list-row-types';
import { Screen } from '@/ui/components/screen';
import { NEEDS_RECEIPT_META, UNVERIFIED_SENDER_META } from '@/ui/format/badges';
import { openScreen } from '@/ui/navigation/open-screen';
import { useToday } from '@/ui/now';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';
import { SCAN_A_RECEIPT } from './scan-action';

/** The receipts that were read and wait for the user, and the photos that wait to be read. */
export function DraftsScreen() {
  const drafts = useStore((state) => state.drafts);
  return (
    <Screen>
      {emailForwardingEnabled ? <ForwardingCard /> : null}
      {drafts.length > 0 ? (
        <Card>
          {drafts.map((draft) => (
            <DraftRow key={draft.id} draft={draft} />
          ))}
        </Card>
      ) : (
        <EmptyState
          icon="checkmark-done-outline"
          title="Nothing to confirm"
          message={
            emailForwardingEnabled
              ? 'Forwarded emails and scanned photos wait here until you check them.'
              : 'Scanned photos wait here until you check them.'
          }
          action={SCAN_A_RECEIPT}
        />
      )}
    </Screen>
  );
}

/**
 * The first match wins, so the order is the priority: a draft that is being read shows the scan
 * icon even while pendingOcr is still set, and a recurring one shows the repeat icon whatever its
 * source.
 */
function iconOf(draft: StoredDraft, isBeingRead: boolean): IconName {
  const { pendingOcr, autoAdded, source } = draft;
  if (isBeingRead) return 'scan-outline';
  if (pendingOcr) return 'cloud-offline-outline';
  if (autoAdded) return 'repeat-outline';
  return source === 'email' ? 'mail-outline' : 'camera-outline';
}

/**
 * The first two cases leave out the fields altogether, since a photo that is not read yet has
 * nothing reliable to show. Keep their order in step with iconOf.
 */
function textsOf(draft: StoredDraft, isBeingRead: boolean, today: DateKey) {
  const { pendingOcr, fields, subject, autoAdded, sender } = draft;
  const { value: date } = fields.date;
  if (isBeingRead) return { title: 'Receipt photo', subtitle: 'Reading receipt…' };
  if (pendingOcr) {
    return { title: 'Receipt photo', subtitle: 'Waiting for connection · reads automatically' };
  }
  // A part that is absent is falsy here and gets filtered out before the join, so no separator is
  // left dangling. A recurring draft with a date but no sender reads "Recurring · " and then the
  // date; with none of the three the subtitle is empty.
  const facts = [autoAdded && 'Recurring', date && formatDateBeside(date, today), sender];
  return {
    title: fields.merchant.value || subject || 'Unknown merchant',
    subtitle: facts.filter(Boolean).join(' · '),
  };
}

/**
 * A row has room for one badge, and the unverified sender goes before the missing receipt. The
 * strict comparison matters: a draft whose verified is undefined gets no warning.
 */
function badgeOf({ verified, autoAdded, imageUri }: StoredDraft) {
  if (verified === false) return <Badge {...UNVERIFIED_SENDER_META} />;
  return autoAdded && !imageUri ? <Badge {...NEEDS_RECEIPT_META} /> : undefined;
}

const DraftRow = registerListRow(function DraftRow({ draft }: { draft: StoredDraft }) {
  const router = useRouter();
  const today = useToday();
  const homeCurrency = useStore((state) => state.homeCurrency);
  // The selector gives a boolean instead of the set, so a change to the set redraws this row only
  // when its own id enters or leaves.
  const isBeingRead = useZustand(photosBeingTaken, (ids) => ids.has(draft.id));
  // Zero counts as no amount, just like null: both show the dash instead of a formatted zero.
  const cents = draft.fields.amountCents.value;
  return (
    <ListRow
      {...textsOf(draft, isBeingRead, today)}
      icon={iconOf(draft, isBeingRead)}
      value={cents ? formatCents(cents, homeCurrency) : '—'}
      footer={badgeOf(draft)}
      onPress={() =>
        router.push({ pathname: pathTo('receipt', 'confirm'), params: { draftId: draft.id } })
      }
    />
  );
});

function ForwardingCard() {
  const inboxAddress = useStore((state) => state.account?.inboxAddress);
  // Selecting a boolean keeps the card from redrawing when a second address joins the first; only
  // the step between none and some matters here.
  const hasForwardingAddress = useStore((state) => state.forwardingAddresses.length > 0);
  return (
    <Card title="Forward receipts to" mode="content">
      <Text selectable style={type.h2}>
        {inboxAddress ?? 'Available once online'}
      </Text>
      <Text style={type.small}>
        Forward Uber, Lyft, airline, hotel and rental emails. We read the body, PDFs and attached
        emails, and photos when AI reading is on; you confirm before anything is saved.
      </Text>
      {hasForwardingAddress ? null : (
        <>
          <Text style={type.small}>
            First add the address you forward from. Forwards from other addresses are rejected.
          </Text>
          <Button
            label="Set up in Settings"
            icon="settings-outline"
            variant="link"
            size="sm"
            onPress={() => openScreen(pathTo('settings'))}
          />
        </>
      )}
    </Card>
  );
}
