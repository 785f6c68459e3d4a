/*
 * Draws the two later steps of a merge: the preview that asks for consent, and the view that
 * confirms it and offers to undo. Neither keeps state of its own. Both take a MergeFlow from the
 * screen that uses them, read from it which step is busy, and call its handlers, so the same views
 * serve a set-aside copy and a picked file.
 */
import { Text } from '@/platform/text';
import type { StoreFileMergePreview } from '@/services/imports/set-aside-data';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { Card } from '@/ui/components/card';
import { Screen } from '@/ui/components/screen';
import { type } from '@/ui/theme/text-styles';
import { MergePreviewCard } from '../merging/merge-preview-card';
import { mergeRules } from '../merging/merge-texts';
import type { MergeFlow } from './use-merge-flow';

/**
 * source is put into the middle of sentences, so it needs its article and a small first letter:
 * "the file" gives "never taken from the file, and the file stays on this device afterwards".
 */
type PreviewProps = {
  flow: MergeFlow;
  preview: StoreFileMergePreview;
  title: string;
  /** Names where the data comes from, as in "the file". */
  source: string;
};

/** What a merge would bring, and the last chance to leave it. */
export function MergePreview({ flow, preview, source, title }: PreviewProps) {
  // busy names the step that runs, or is null. A running step disables both buttons, but only
  // 'merge' shows as loading. Merge also stays disabled when the preview holds no changes, which
  // leaves Cancel as the way out.
  const { busy, cancel, merge } = flow;
  return (
    <Screen
      footer={
        <>
          <Button
            label="Merge"
            disabled={busy !== null || !preview.changes}
            loading={busy === 'merge'}
            onPress={merge}
          />
          <Button label="Cancel" variant="ghost" disabled={busy !== null} onPress={cancel} />
        </>
      }
    >
      <MergePreviewCard
        title={title}
        summary={preview.summary}
        source={source}
        quarantined={preview.quarantined}
      />
      <Text style={type.small}>
        {`${mergeRules(source)} Sign-in, calendar, app lock and backup settings are never taken from ${source}, and ${source} stays on this device afterwards.`}
      </Text>
      <Text style={type.small}>
        A copy of your current data is saved first, so you can undo the merge.
      </Text>
    </Screen>
  );
}

export function MergedView({ flow }: { flow: MergeFlow }) {
  // Undo and Done lock each other out while a step runs, so the user can't leave in the middle of
  // an undo. Done wraps leave in a function of its own, so nothing that the button passes on
  // reaches it.
  const { busy, leave, undo } = flow;
  return (
    <Screen
      footer={
        // In one row, which the toast leaves free.
        <ButtonRow>
          <Button
            label="Undo merge"
            variant="secondary"
            width="fill"
            disabled={busy !== null}
            loading={busy === 'undo'}
            onPress={undo}
          />
          <Button label="Done" width="fill" disabled={busy !== null} onPress={() => leave()} />
        </ButtonRow>
      }
    >
      <Card
        title="Data merged"
        mode="content"
        footer="The copy from before the merge is listed under Privacy & data."
      >
        <Text style={type.body}>
          Records edited more recently on this device kept their changes.
        </Text>
        <Text style={type.body}>
          Undo brings back your data as it was just before the merge. The merged data is set aside,
          not deleted, so you can switch back.
        </Text>
      </Card>
    </Screen>
  );
}
