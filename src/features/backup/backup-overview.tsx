/*
 * Lays out the backup screen: notices first, then the switch with its options, then restoring. The
 * sections share steps, whose busy names the one piece of work under way, and stored, which
 * describes the code on this phone. Handlers run inside steps.start under a name, and the controls
 * compare busy with that name to disable themselves or spin. Results go either to another view
 * through steps.show or into a dialog. Settings are read from the store, so a change made by a
 * service shows up without being passed back.
 */
import { useWatch } from 'react-hook-form';
import { StyleSheet, View } from 'react-native';
import { backUpNow } from '@/services/backup/back-up';
import { describeBackupError } from '@/services/backup/backup-errors';
import { disableBackup, setBackupPhotos, turnOnBackup } from '@/services/backup/backup-setup';
import { listBackups } from '@/services/backup/restore';
import { backupSettings } from '@/services/backup/vault';
import { setAutoSync } from '@/services/backup/vault-sync';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Screen } from '@/ui/components/screen';
import { Section, SectionRows } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { showDialog } from '@/ui/feedback/dialog';
import { relative } from '@/ui/format/dates';
import { useNow } from '@/ui/now';
import { space } from '@/ui/theme/tokens';
import { BackupNotices } from './backup-notices';
import {
  backupSize,
  NO_BACKUPS,
  NO_BACKUPS_OF_TYPED_CODE,
  photoNote,
  syncNote,
} from './backup-texts';
import { changeCode } from './change-code-action';
import { RecoveryCodeField } from './recovery-code-field';
import type { BackupSteps, StoredCode } from './use-backup-steps';

type Props = { steps: BackupSteps; stored: StoredCode };

/** Everything that can be done about the backup, and what keeps it from working. */
export function BackupOverview(props: Props) {
  return (
    <Screen>
      <BackupNotices {...props} />
      <BackupSection {...props} />
      <RestoreSection {...props} />
    </Screen>
  );
}

/**
 * The options exist only while backup is on, whereas restoring has its own section and stays
 * available when it is off.
 */
function BackupSection({ steps, stored }: Props) {
  const enabled = useStore((state) => state.cloudBackup.enabled);
  const { busy, show, start } = steps;
  // The new setup goes to its own view. When turnOnBackup comes back with nothing, the screen
  // stays as it is.
  const turnOn = async () => {
    const setup = await turnOnBackup();
    if (setup) show({ name: 'setup', setup });
  };
  return (
    <Section
      title="Cloud backup"
      footer="Your data is encrypted on this phone before it’s uploaded, with a key only your recovery code can recreate. Velno can’t read it. The newest 3 backups are kept. Photos are included only if you turn that on."
    >
      <SectionRow
        label="Back up to Velno"
        toggle={{
          value: enabled,
          // Switching off never waits.
          disabled: !enabled && busy !== null,
          // Only switching on goes through start and claims busy. Switching off calls the service
          // directly, so it works in the middle of other work.
          onValueChange: (isOn) => (isOn ? start('setup', turnOn) : disableBackup()),
        }}
      />
      {enabled ? <BackupRows steps={steps} stored={stored} /> : null}
    </Section>
  );
}

/** What can be chosen and done while backup is on. */
function BackupRows({ steps, stored }: Props) {
  const { busy, start } = steps;
  // Settings may lack autoSync and includePhotos; a missing value counts as off, which gives the
  // switches a definite state.
  const {
    autoSync = false,
    codeChanged,
    includePhotos = false,
    lastSyncAt,
  } = useStore((state) => state.cloudBackup);
  // Called for the new render, not for its value: the relative times below would otherwise stand
  // still while the screen is open.
  useNow();

  // The first sync runs as part of switching on, and its outcome becomes the note. An empty note
  // means there is nothing worth a dialog.
  const turnOnSync = async () => {
    const note = syncNote(await setAutoSync(true));
    // It may have been switched off while it ran.
    if (note && backupSettings().autoSync) showDialog('Sync', note);
  };
  const backUp = async () => {
    const result = await backUpNow();
    if (!result.ok) {
      showDialog('Backup failed', describeBackupError(result));
      return;
    }
    // The text from photoNote brings its own leading space or is empty, so the template puts none
    // before it.
    const { backup, photos } = result;
    const size = backupSize(backup.sizeBytes);
    showDialog('Backed up', `Encrypted backup saved (${size}).${photoNote(photos)}`);
  };

  return (
    <SectionRows>
      <SectionRow
        label="Include photos (uses more data)"
        detail="Receipt, credential and evidence photos, encrypted the same way. Up to 200 MB, the newest first."
        toggle={{ value: includePhotos, onValueChange: setBackupPhotos }}
      />
      <SectionRow
        label="Sync automatically"
        detail={
          autoSync
            ? `Backs up when you open Velno, and merges your other devices’ backups; the newest edit of each record wins.${lastSyncAt ? ` Last synced ${relative(lastSyncAt)}.` : ''}`
            : 'Off: new records are backed up only with “Back up now”. When on, phones using this recovery code merge each other’s records and settings. Calendar selection stays per device.'
        }
        toggle={{
          value: autoSync,
          disabled: !autoSync && busy !== null,
          // As with backup itself, switching off bypasses start, even during the first sync. That
          // is why turnOnSync reads the settings again before it reports.
          onValueChange: (isOn) => (isOn ? start('sync', turnOnSync) : void setAutoSync(false)),
        }}
      />
      <SectionRow label="Last backup" detail={useLastBackup()} />
      <View style={styles.block}>
        <Button
          label="Back up now"
          icon="cloud-upload-outline"
          variant="secondary"
          disabled={busy !== null}
          loading={busy === 'backup'}
          onPress={() => start('backup', backUp)}
        />
      </View>
      {stored.isSetUp && !codeChanged && (busy === 'rotate' || !stored.rotation) ? (
        <ChangeCodeRow steps={steps} stored={stored} />
      ) : null}
    </SectionRows>
  );
}

/**
 * A hook, because it reads the store. BackupRows calls it inside its JSX, where it must stay
 * unconditional. A size of null turns into false and is filtered out together with its separator:
 * 1,048,576 bytes give “5m ago · 1.0 MB”, an unknown size just “5m ago”.
 */
function useLastBackup(): string {
  const { lastBackupAt, lastBackupSizeBytes: size } = useStore((state) => state.cloudBackup);
  if (!lastBackupAt) return 'Not backed up yet';
  return [relative(lastBackupAt), size !== null && backupSize(size)].filter(Boolean).join(' · ');
}

/**
 * Shown only with a code that is set up and still valid. A rotation left unfinished hides the row,
 * because the notice above takes over; while 'rotate' is running the row stays, since a rotation
 * may be stored by then, and it tells of the progress without being pressable.
 */
function ChangeCodeRow({ steps, stored }: Props) {
  const { busy, start } = steps;
  if (busy === 'rotate') {
    return (
      <SectionRow
        label="Changing your recovery code…"
        tone="action"
        detail="Keep Velno open. With many photos, this takes a few minutes."
      />
    );
  }
  // The dialog comes before start, so reading it blocks nothing else. Work begins with “Change
  // code”, under the name that the row and the notices both check.
  const ask = () =>
    showDialog(
      'Change recovery code?',
      'Velno makes a new code, backs up to it and checks that backup. The backups under your old code are deleted only after you’ve saved the new one. Your other devices will then ask for it.',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Change code', onPress: () => start('rotate', () => changeCode(steps, stored)) },
      ],
    );
  return (
    <SectionRow
      label="Change recovery code"
      tone="action"
      detail="If you think your code leaked. Your backups move to a new code."
      onPress={busy === null ? ask : undefined}
    />
  );
}

function RestoreSection({ steps, stored }: Props) {
  const { busy, control, show, start } = steps;
  const typed = useWatch({ control, name: 'code' });

  // Without an argument it searches with this phone's own code, otherwise with the typed one. The
  // code goes along to the list of backups, so that the next view knows which one they belong to.
  const find = async (code?: string) => {
    const result = await listBackups(code);
    // The search is slow enough for the user to leave; its result, good or bad, is then dropped.
    if (!steps.isShown()) return;
    if (!result.ok) showDialog('Couldn’t find backups', describeBackupError(result));
    else if (result.backups.length === 0) {
      // A typed code that finds nothing may simply be mistyped, so that text also asks to check
      // it.
      const text = code === undefined ? NO_BACKUPS : NO_BACKUPS_OF_TYPED_CODE;
      showDialog('No backups yet', text);
    } else show({ name: 'backups', backups: result.backups, code });
  };

  return (
    <Section title="Restore" footer="Restoring merges a backup into this device.">
      {stored.isSetUp ? (
        <SectionRow
          label="Restore from my backups"
          tone="action"
          onPress={busy === null ? () => start('find', () => find()) : undefined}
        />
      ) : null}
      <View style={styles.block}>
        <RecoveryCodeField steps={steps} label="Recovery code from another device" />
        <Button
          label="Find backups"
          variant="secondary"
          disabled={busy !== null || typed.trim() === ''}
          loading={busy === 'find'}
          onPress={() => start('find', () => find(typed))}
        />
      </View>
    </Section>
  );
}

const styles = StyleSheet.create({ block: { gap: space.md, padding: space.lg } });
