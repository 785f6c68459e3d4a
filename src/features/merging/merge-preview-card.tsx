/*
 * Shows what a merge would do, from a summary that was worked out before, and changes nothing
 * itself. The counts of each collection become one line each, and collections without changes are
 * dropped. The headline gives the totals, or a sentence of its own when no record changes. Photos
 * and settings are added to the lines only after the headline is chosen, since it goes by records
 * alone.
 */
import { StyleSheet, View } from 'react-native';
import type { CollectionMergeSummary } from '@/domain/merging/merge-collection';
import type { SnapshotMergeSummary } from '@/domain/merging/merge-snapshots';
import type { BackupCollection } from '@/domain/storage/stored-data';
import { plural, pluralVerb } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { Card } from '@/ui/components/card';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { SETTING_NAMES } from './merge-texts';

/** In the order in which a merge is told. */
const COLLECTIONS: Readonly<Record<BackupCollection, string>> = {
  hospitals: 'Hospitals',
  assignments: 'Assignments',
  shifts: 'Shifts',
  receipts: 'Receipts',
  trips: 'Mileage trips',
  timeOff: 'Time off',
  credentials: 'Credentials',
  cmeActivities: 'CME activities',
  timesheets: 'Timesheets',
  offers: 'Offers',
  transactions: 'Card transactions',
  deposits: 'Deposits',
  invoiceContacts: 'Invoices and reminders sent',
  payerProfiles: 'Payer billing details',
  allocations: 'Receipt links',
  drafts: 'Email drafts',
  candidates: 'Calendar suggestions',
  ignorePatterns: 'Ignored events',
  extractionRules: 'Calendar rules',
  merchantRules: 'Merchant rules',
  merchantRuleCandidates: 'Suggested merchant rules',
  recurringSeries: 'Recurring cost settings',
};

type Props = {
  title: string;
  summary: SnapshotMergeSummary;
  /** Names where the data comes from: "the backup", "the file". */
  source: string;
  /** Values that can't be read and will be set aside. */
  quarantined: number;
  /** Photos that come along and are not here yet. */
  photos?: number;
};

/** What a merge will change, before the user agrees to it. */
export function MergePreviewCard({ title, summary, source, quarantined, photos = 0 }: Props) {
  const { collections, sampleShiftsLeft, totals } = summary;
  // The lines come in the order of the keys of `COLLECTIONS`, not in that of the summary. A
  // collection that the summary lacks gives an empty text, and so no line.
  const lines = Object.entries(COLLECTIONS).flatMap(([key, label]) => {
    const changes = changesOf(collections[key]);
    return changes ? [`${label}: ${changes}`] : [];
  });
  // Lists the names in the order of `SETTING_NAMES`, whatever the order in the summary.
  // `Object.entries` types its keys as plain strings, hence the comparison with `some` instead of
  // `includes`.
  const settings = Object.entries(SETTING_NAMES).flatMap(([key, label]) =>
    summary.settings.some((changed) => changed === key) ? [label] : [],
  );
  // Read only when no collection has a line. Two photos and one setting give "Only photos and
  // settings change.", two photos alone "Only photos are new.", and neither gives the long
  // sentence that names `source`.
  const news =
    settings.length > 0
      ? `Only ${photos > 0 ? 'photos and ' : ''}settings change.`
      : photos > 0
        ? 'Only photos are new.'
        : `Nothing new: this device already has everything in ${source}, except what was deleted here. That stays deleted.`;
  // Must come before the two pushes below, while `lines` holds nothing but collections. After
  // them, a merge that brings only photos would be headed by totals of zero instead of `news`.
  const headline = lines.length > 0 ? `${countsOf(totals).join(', ')}.` : news;
  if (photos > 0) lines.push(`Photos: ${photos} added`);
  if (settings.length > 0) lines.push(`Settings that change: ${settings.join(', ')}`);
  return (
    <Card title={title} mode="content">
      <Text style={type.body}>{headline}</Text>
      {lines.length > 0 ? (
        <View style={styles.lines}>
          {lines.map((line) => (
            <Text key={line} style={type.small}>
              {line}
            </Text>
          ))}
        </View>
      ) : null}
      <Text style={type.small}>
        {`${plural(totals.unchanged, 'record')} on this device ${pluralVerb(totals.unchanged, 'stays as it is', 'stay as they are')}.`}
      </Text>
      {sampleShiftsLeft > 0 ? (
        <Text style={type.small}>
          {`${plural(sampleShiftsLeft, 'shift')} of the sample calendar ${pluralVerb(sampleShiftsLeft, 'stays', 'stay')} behind.`}
        </Text>
      ) : null}
      {quarantined > 0 ? (
        <Text style={type.small}>
          {`${plural(quarantined, 'unreadable value')} from ${source} will go to Recovered data.`}
        </Text>
      ) : null}
    </Card>
  );
}

/**
 * Removals are named only when there are some, while the other counts are given at zero too. With
 * 3 added and 1 kept as a copy, the headline reads "3 added, 0 updated, 1 kept as copies."
 */
function countsOf({ added, keptBoth, removed, updated }: CollectionMergeSummary): string[] {
  return [
    `${added} added`,
    `${updated} updated`,
    ...(removed > 0 ? [`${removed} removed`] : []),
    `${keptBoth} kept as copies`,
  ];
}

/**
 * Leaves out the zero counts that the headline keeps: 3 added, 0 updated and 1 kept give "3 added
 * · 1 kept as copies". When all are zero the text is empty, which the caller takes as no line.
 */
function changesOf(summary: CollectionMergeSummary | undefined): string {
  return summary
    ? countsOf(summary)
        .filter((count) => !count.startsWith('0 '))
        .join(' · ')
    : '';
}

const styles = StyleSheet.create({ lines: { gap: space.xs } });
