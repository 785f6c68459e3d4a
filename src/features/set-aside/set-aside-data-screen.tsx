/*
 * Lets the user restore a set-aside copy, or merge data from such a copy or from an encrypted
 * file. The path parameters choose the view: source 'import' leads to the file, and otherwise name
 * has to match one of the copies on the device. Both views hand a way to prepare the data to
 * useMergeFlow, then show its preview and its merged view in place of their own content. Restoring
 * exists only for copies, and replaces the current data where merging adds to it.
 */
import { Stack } from 'expo-router';
import type { SetAsideReason } from '@/domain/storage/set-aside';
import { Text } from '@/platform/text';
import {
  pickEncryptedDataMerge,
  prepareSetAsideMerge,
  restoreSetAside,
} from '@/services/imports/set-aside-data';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { Screen } from '@/ui/components/screen';
import { showDialog } from '@/ui/feedback/dialog';
import { settleUndo } from '@/ui/feedback/undo';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { type } from '@/ui/theme/text-styles';
import { holdData } from '../merging/hold-data';
import { comingBackNote } from '../merging/merge-texts';
import { MergedView, MergePreview } from './merge-steps';
import { forgetMergeUndo } from './merge-undo';
import { reportOutcome, UNCHANGED } from './tell-outcome';
import { useMergeFlow } from './use-merge-flow';
import { useSetAsideStores, type LabelledCopy } from './use-set-aside-stores';

/** The `source` that opens the screen for a file instead of a copy. */
const IMPORT_ENCRYPTED_SOURCE = 'import';

/** Brings back data that the phone has put aside, or that the user saved as it was. */
export function SetAsideDataScreen() {
  const { name, source } = usePathParams<{ name?: string; source?: string }>();
  const copies = useSetAsideStores();
  // The file view needs no copies, so it comes before the wait for them.
  if (source === IMPORT_ENCRYPTED_SOURCE) return <ImportEncryptedView />;
  // Without a list yet, an empty screen stands in. Going on would tell the user that there is
  // nothing to restore before that is known.
  if (!copies) return <Screen />;
  // A copy can be gone by the time the screen opens, for instance through an old path, so no match
  // is an ordinary case with its own message.
  const copy = copies.find((one) => one.name === name);
  if (copy) return <SetAsideFileView copy={copy} />;
  return (
    <Screen centered>
      <EmptyState
        icon="file-tray-outline"
        title="Nothing to restore"
        message="This data was restored already or is no longer on this device."
      />
    </Screen>
  );
}

/**
 * Each text is a full sentence with its full stop, because the card adds another one right after
 * it.
 */
const ORIGINS: Readonly<Record<SetAsideReason, string>> = {
  'set-aside':
    'This is the data Velno held before it was set aside with Start fresh or replaced by a restore.',
  'before-merge':
    'This is a copy of the data Velno held just before a merge, saved so the merge can be undone.',
};

function SetAsideFileView({ copy }: { copy: LabelledCopy }) {
  const { label, name, reason } = copy;
  // The preparation is passed as a function, so nothing is read until the user presses Merge. The
  // second argument is what the user is told about their data when nothing came of it.
  const flow = useMergeFlow(() => prepareSetAsideMerge(name), UNCHANGED.copy);
  const { busy, leave, merged, prepare, preview, start } = flow;
  // merged is tested before preview, so a preview that the flow still holds can't hide the merged
  // view.
  if (merged) return <MergedView flow={flow} />;
  if (preview) {
    return <MergePreview flow={flow} preview={preview} title={label} source="the set-aside data" />;
  }

  // This only makes the handler. It runs when the user confirms in the dialog below, and 'restore'
  // is the name that busy then has for the button.
  const restore = start('restore', async () => {
    // Neither belongs to the data that comes back.
    settleUndo();
    // Once forgotten, an older merge can't be undone from its toast: runMergeUndo answers 'used'
    // for it. This has to come before the swap, or that undo could replace the data just restored.
    forgetMergeUndo();
    const outcome = await holdData(() => restoreSetAside(name));
    reportOutcome(outcome);
    // Both outcomes mean that the data was switched; the second one only shows after a restart.
    // After any other outcome the screen stays, so the user can try again or merge instead.
    if (outcome === 'restored' || outcome === 'restored-unloaded') leave();
  });
  // The backup setting is read at the press, not subscribed to, so the note fits the setting at
  // the moment the dialog opens.
  const ask = () =>
    showDialog(
      'Restore this data?',
      `Velno switches to the data set aside on this date. Your current data is set aside first, not deleted, so you can switch back.${comingBackNote(useStore.getState().cloudBackup)}`,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Restore', onPress: restore },
      ],
    );
  return (
    <Screen
      footer={
        <>
          <Button
            label="Restore this data"
            disabled={busy !== null}
            loading={busy === 'restore'}
            onPress={ask}
          />
          <Button
            label="Merge into current data"
            variant="secondary"
            disabled={busy !== null}
            loading={busy === 'prepare'}
            onPress={prepare}
          />
        </>
      }
    >
      <Card title={label} mode="content" footer="Encrypted with this device's key.">
        <Text style={type.body}>
          {`${ORIGINS[reason]} It is kept on this device and has not been deleted.`}
        </Text>
        <Text style={type.body}>
          Restoring checks that the data opens first. Only then is your current data set aside the
          same way, and this data takes its place.
        </Text>
        <Text style={type.body}>
          Merging adds what this data has to your current data instead, after showing what changes.
          This copy stays here either way.
        </Text>
      </Card>
    </Screen>
  );
}

const FILE_TITLE = 'Encrypted data file';

/**
 * The title is set outside the steps, so it stays the same while they go from choosing a file to
 * the preview and the merged view.
 */
function ImportEncryptedView() {
  return (
    <>
      <Stack.Screen options={{ title: FILE_TITLE }} />
      <EncryptedFileSteps />
    </>
  );
}

function EncryptedFileSteps() {
  // The picker itself is the preparation, so Choose file opens it through prepare. The message is
  // the one for a file, as there is no set-aside copy to speak of.
  const flow = useMergeFlow(pickEncryptedDataMerge, UNCHANGED.file);
  const { busy, merged, prepare, preview } = flow;
  if (merged) return <MergedView flow={flow} />;
  if (preview) {
    return <MergePreview flow={flow} preview={preview} title={FILE_TITLE} source="the file" />;
  }
  return (
    <Screen
      footer={
        <Button
          label="Choose file"
          icon="document-outline"
          disabled={busy !== null}
          loading={busy === 'prepare'}
          onPress={prepare}
        />
      }
    >
      <Card title="Merge an encrypted data file" mode="content">
        <Text style={type.body}>
          Choose a file saved with Export encrypted data on this device. You'll see what changes
          before anything is merged.
        </Text>
        <Text style={type.body}>
          The file is encrypted with this device's key, so only a file from this device opens. Any
          other file changes nothing.
        </Text>
      </Card>
    </Screen>
  );
}
