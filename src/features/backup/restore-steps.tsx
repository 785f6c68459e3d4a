/*
 * Takes the user from a list of backups to a preview of one, and from there to the merge. Picking
 * a row prepares the restore and hands its result to the preview step, whose apply function does
 * the merging once the user agrees. Nothing is applied before that. Both steps keep the backup
 * lock of useBackupSteps, which show without a step lets go by returning to the overview.
 */
import type { BackupSummary } from '@/domain/server/backup-vault';
import { plural } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { describeBackupError } from '@/services/backup/backup-errors';
import { prepareRestore, type RestorePreview } from '@/services/backup/restore';
import { Button } from '@/ui/components/button';
import { Callout } from '@/ui/components/callout';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { showDialog } from '@/ui/feedback/dialog';
import { dayTime } from '@/ui/format/dates';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { useLargeText } from '@/ui/theme/use-text-scale';
import { holdData } from '../merging/hold-data';
import { MergePreviewCard } from '../merging/merge-preview-card';
import { mergeRules } from '../merging/merge-texts';
import { backupSize, restoredText } from './backup-texts';
import type { BackupSteps } from './use-backup-steps';

type ListProps = {
  steps: BackupSteps;
  /** The newest first. */
  backups: readonly BackupSummary[];
  /** Absent for this phone's own. */
  code: string | undefined;
};

/** Lets the user pick a backup. */
export function BackupList({ steps, backups, code }: ListProps) {
  const { busy, show, start } = steps;
  const today = useToday();
  const isLarge = useLargeText();

  // Prepares the restore with the code that the list was opened with, where undefined stands for
  // this phone's own. On failure the list stays, so another backup can be tried.
  const open = async (id: string) => {
    const result = await prepareRestore(id, code);
    // The user may have left while the backup was being prepared. The result is then dropped, with
    // neither a step nor a dialog.
    if (!steps.isShown()) return;
    if (result.ok) show({ name: 'preview', preview: result.preview });
    else showDialog('Couldn’t open backup', describeBackupError(result));
  };

  return (
    <Screen
      footer={
        <Button label="Back" variant="ghost" disabled={busy !== null} onPress={() => show()} />
      }
    >
      <Card title="Backups">
        {backups.map(({ id, createdAt, sizeBytes }, index) => {
          const when = dayTime(createdAt, today);
          // The id of the backup is the key of the action, so only the pressed button spins while
          // the others are just disabled.
          const preview = (
            <Button
              label="Preview"
              accessibilityLabel={`Preview: ${when}`}
              variant="secondary"
              size="sm"
              disabled={busy !== null}
              loading={busy === id}
              onPress={() => start(id, () => open(id))}
            />
          );
          // The first row is called the newest by its position alone, so the list must arrive
          // sorted. A false entry is filtered out, which leaves later rows with their size and no
          // separator.
          return (
            <ListRow
              key={id}
              title={when}
              subtitle={[index === 0 && 'Newest', backupSize(sizeBytes)]
                .filter(Boolean)
                .join(' · ')}
              // Beside large text, the button would leave it no room.
              {...(isLarge ? { footer: preview } : { action: preview })}
            />
          );
        })}
      </Card>
      <Text style={type.small}>You’ll see what changes before anything is restored.</Text>
    </Screen>
  );
}

type PreviewProps = { steps: BackupSteps; preview: RestorePreview };

/** Shows what a backup would bring, and merges it when the user agrees. */
export function RestorePreviewStep({ steps, preview }: PreviewProps) {
  const { busy, show, start } = steps;
  // The two photo figures differ: photos is the number that the backup includes and picks the
  // closing text, while missingPhotos goes to the merge card.
  const { backup, missingPhotos, photos, quarantined, sharesOwnRecords, summary } = preview;
  const today = useToday();

  // The preview, and with it the lock against syncs, stays until the merge has resolved. Calling
  // show earlier would let a sync in while apply still runs.
  const restore = async () => {
    const restored = await holdData(preview.apply);
    show();
    showDialog('Restored', restoredText(restored));
  };

  return (
    <Screen
      footer={
        <>
          <Button
            label="Restore"
            loading={busy === 'apply'}
            onPress={() => start('apply', restore)}
          />
          <Button label="Cancel" variant="ghost" disabled={busy !== null} onPress={() => show()} />
        </>
      }
    >
      {sharesOwnRecords ? (
        <Callout
          tone="warn"
          title="Restore only with your own code"
          body="This phone then backs up under it. Whoever has the code can read and change all that is on this phone."
        />
      ) : null}
      <MergePreviewCard
        title={`Backup from ${dayTime(backup.createdAt, today)}`}
        summary={summary}
        source="the backup"
        quarantined={quarantined}
        photos={missingPhotos}
      />
      <Text style={type.small}>
        {mergeRules('the backup')}{' '}
        {photos > 0
          ? `This backup includes ${plural(photos, 'photo')}. Ones missing on this phone are downloaded and checked.`
          : 'This backup has no photos.'}
      </Text>
    </Screen>
  );
}
