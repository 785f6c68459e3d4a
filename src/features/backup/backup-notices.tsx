/*
 * Stacks the warnings about backup and sync, with buttons where something can be done about them
 * here. The conditions come from the stored settings, the stored code with its unfinished
 * rotation, and the check for a stale sync; they are tested separately, so several notices can
 * stand together. A button either opens a view through steps.show or runs work under a name
 * through steps.start. The same names are compared with steps.busy, which disables the notice
 * buttons while anything runs and makes the matching one spin.
 */
import { router } from 'expo-router';
import type { ComponentProps, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  isNewCodeUnsaved,
  isRotationCancellable,
  type RecoveryCodeRotation,
} from '@/domain/backup/code-rotation';
import { needsAppUpdate } from '@/domain/backup/format-version';
import { pathTo } from '@/domain/paths';
import { describeBackupError } from '@/services/backup/backup-errors';
import { pendingNewCode } from '@/services/backup/change-code';
import { useStaleSync } from '@/services/backup/vault-sync';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Callout } from '@/ui/components/callout';
import { showDialog } from '@/ui/feedback/dialog';
import { space } from '@/ui/theme/tokens';
import {
  backupObstacle,
  BACKUPS_FAILING,
  recordsNotShown,
  syncAnywayNote,
  UNSAVED_CODE,
  UNSAVED_CODE_IN_USE,
  UPDATE_TEXT,
} from './backup-texts';
import { cancelChange, changeCode, finishChange } from './change-code-action';
import type { BackupSteps, StoredCode } from './use-backup-steps';

type Props = { steps: BackupSteps; stored: StoredCode };

/** What keeps this phone from backing up or syncing, with the way out of it. */
export function BackupNotices({ steps, stored }: Props) {
  const settings = useStore((state) => state.cloudBackup);
  const { enabled, codeChanged } = settings;
  const { busy, show } = steps;
  const notShown = recordsNotShown(settings);
  // The section below says so then.
  const isChanging = enabled && busy === 'rotate';
  // The failing callout asks for the first obstacle only: with both codeChanged and a failure
  // streak, backupObstacle names the changed code, and the callout stays away because its advice
  // to back up now wouldn't help. A rotation is likewise held back until the changed code has been
  // dealt with. While backup is off, there is no row below to show a running change, so isChanging
  // is false and the rotation notice stays, with its own button spinning.
  return (
    <>
      {enabled && codeChanged ? (
        <Notice
          title="Recovery code changed"
          body="Your recovery code was changed on another device, so backup and sync stopped here. Enter the new code to continue. Nothing on this phone was deleted."
        >
          <NoticeButton
            steps={steps}
            label="Enter new code"
            onPress={() => show({ name: 'newCode' })}
          />
        </Notice>
      ) : null}
      {enabled && stored.isSetUp === false ? (
        <Callout
          tone="warn"
          title="No recovery code on this phone"
          body="Nothing can be backed up without one. Turn backup off and on again to get a new code."
        />
      ) : null}
      {enabled && needsAppUpdate(settings) ? (
        <Callout tone="warn" title="Update Velno to sync" body={UPDATE_TEXT} />
      ) : null}
      {enabled && backupObstacle(settings, stored) === BACKUPS_FAILING ? (
        <Callout
          tone="warn"
          title={BACKUPS_FAILING}
          body="Your latest changes aren’t backed up yet. “Back up now” tries again and says what is wrong."
        />
      ) : null}
      {stored.rotation && !codeChanged && !isChanging ? (
        <CodeChangeNotice steps={steps} stored={stored} rotation={stored.rotation} />
      ) : null}
      <PausedSyncNotice steps={steps} />
      {notShown ? (
        <Notice
          title={notShown}
          body="Amounts may differ from your other devices. Your backups keep what is missing here."
        >
          <NoticeButton
            steps={steps}
            label="Recovered data"
            variant="secondary"
            onPress={() => router.navigate(pathTo('recovered-data'))}
          />
        </Notice>
      ) : null}
    </>
  );
}

function Notice({ title, body, children }: { title: string; body: string; children: ReactNode }) {
  return (
    <View style={styles.notice}>
      <Callout tone="warn" title={title} body={body} />
      <ButtonRow>{children}</ButtonRow>
    </View>
  );
}

/**
 * Size, width, disabled and loading can't be passed in: NoticeButton sets them itself, so that no
 * notice stays pressable while another one's work is running.
 */
type ButtonProps = Pick<
  ComponentProps<typeof Button>,
  'accessibilityLabel' | 'label' | 'onPress' | 'variant'
> & {
  steps: BackupSteps;
  /** What runs when it is pressed. */
  action?: string;
};

/**
 * Any running work disables the button, but only its own makes it spin. With busy at
 * 'cancelRotate', “Cancel the change” spins and “Finish changing code” is merely disabled. Without
 * an action it never spins, which suits buttons that just open something.
 */
function NoticeButton({ steps: { busy }, action, ...rest }: ButtonProps) {
  const isRunning = busy !== null && busy === action;
  return <Button {...rest} size="md" width="fill" disabled={busy !== null} loading={isRunning} />;
}

/**
 * Tells apart two stages of an unfinished change: a new code that the user hasn't saved yet, and
 * one that is saved while the change still has steps left. The unsaved code comes first, because
 * finishing before it is written down could leave the user without a working code.
 */
function CodeChangeNotice({ steps, stored, rotation }: Props & { rotation: RecoveryCodeRotation }) {
  const { show, start } = steps;
  const isCancellable = isRotationCancellable(rotation);
  // Shared by both stages below. It is null once the rotation can't be undone, and then the texts
  // no longer promise that the old code works.
  const cancel = isCancellable ? (
    <NoticeButton
      steps={steps}
      label="Cancel the change"
      variant="secondary"
      action="cancelRotate"
      onPress={() => start('cancelRotate', cancelChange)}
    />
  ) : null;

  if (isNewCodeUnsaved(rotation)) {
    // The code is fetched only on request and goes straight to the view; if none is pending by
    // then, nothing opens.
    const showCode = async () => {
      const code = await pendingNewCode();
      if (code) show({ name: 'rotated', code });
    };
    return (
      <Notice {...(isCancellable ? UNSAVED_CODE : UNSAVED_CODE_IN_USE)}>
        {cancel}
        <NoticeButton
          steps={steps}
          label="Show new code"
          action="showCode"
          onPress={() => start('showCode', showCode)}
        />
      </Notice>
    );
  }

  // In the phase 'switched' the new code is already in use, so what remains is to retire the old
  // one. In other phases changeCode goes on with the rotation and shows the code again. Both run
  // under 'rotate', the name that the overview's row looks for as well.
  const finish = () =>
    rotation.phase === 'switched' ? finishChange(steps) : changeCode(steps, stored);
  return (
    <Notice
      title="Changing your recovery code didn’t finish"
      body={
        isCancellable
          ? 'Your old code still works. Finish the change, or cancel it.'
          : 'Your backups are safe under the new code. Finish to delete the backups under the old one.'
      }
    >
      {cancel}
      <NoticeButton
        steps={steps}
        label="Finish changing code"
        action="rotate"
        onPress={() => start('rotate', finish)}
      />
    </Notice>
  );
}

/** After a year without syncs, a merge may bring back what was deleted elsewhere. */
function PausedSyncNotice({ steps }: { steps: BackupSteps }) {
  const { show, start } = steps;
  const { previewNewestBackup, stale, syncAnyway } = useStaleSync();
  if (!stale) return null;

  // Reading the newest backup changes no records here; it only leads to the preview. An empty
  // vault gets a plain message instead of an error.
  const review = async () => {
    const result = await previewNewestBackup();
    // The download may outlast the screen. Whoever has left gets neither the preview nor a dialog
    // about it.
    if (!steps.isShown()) return;
    if (result.ok) show({ name: 'preview', preview: result.preview });
    else if (result.error === 'no_backups') {
      showDialog('No backups yet', 'There are no backups to review.');
    } else showDialog('Couldn’t open backup', describeBackupError(result));
  };
  // Unlike the review, this reports even after the user has left, since the merge has been carried
  // out by then.
  const sync = async () => showDialog('Sync', syncAnywayNote(await syncAnyway()));
  // Opening the dialog isn't work yet, so it happens outside of start. Only the confirmation
  // starts 'stale', and the button that led here spins from then on.
  const askToSync = () =>
    showDialog(
      'Sync anyway?',
      'Records deleted on another device over a year ago may come back on this phone.',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Sync anyway', onPress: () => start('stale', sync) },
      ],
    );
  return (
    <Notice
      title="Sync paused"
      body="This phone hasn’t synced in over a year. Review what would change, or sync anyway."
    >
      <NoticeButton
        steps={steps}
        label="Sync anyway"
        accessibilityLabel="Sync anyway, after a confirmation"
        variant="secondary"
        action="stale"
        onPress={askToSync}
      />
      <NoticeButton
        steps={steps}
        label="Review restore"
        accessibilityLabel="Review restore: preview the newest backup"
        action="review"
        onPress={() => start('review', review)}
      />
    </Notice>
  );
}

const styles = StyleSheet.create({ notice: { gap: space.sm } });
