/*
 * Shows one of two views, depending on whether a picked file is waiting for a decision. Without a
 * preview there is a button that picks a file, and below it the last import if one can be loaded.
 * With a preview the user sees what would change, and applies or cancels it. All state and actions
 * come from a single call of the steps hook, which is handed down to the parts, so they share one
 * busy value.
 */
import { StyleSheet, View } from 'react-native';
import { pathTo } from '@/domain/paths';
import { Text } from '@/platform/text';
import type { ImportPreview } from '@/services/imports/import-file';
import type { DataImportUndo } from '@/services/imports/import-undo';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';
import { Callout } from '@/ui/components/callout';
import { Screen } from '@/ui/components/screen';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { showDialog } from '@/ui/feedback/dialog';
import { dayTime } from '@/ui/format/dates';
import { useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';
import { MergePreviewCard } from '../merging/merge-preview-card';
import { comingBackNote } from '../merging/merge-texts';
import { arrivingText, importRules, keptText } from './import-texts';
import { useImportSteps, type ImportSteps } from './use-import-steps';

/** Merges an exported file into the data of this phone, once the user has seen what that brings. */
export function ImportDataScreen() {
  const steps = useImportSteps();
  const { busy, lastImport, pick, preview } = steps;
  // Cancelling or a successful import sets the preview back to null, which leads back to the view
  // below. A refused import leaves it in place.
  if (preview) return <Preview steps={steps} preview={preview} />;
  // The button also spins for 'apply': when the user leaves during an import and comes back, the
  // preview is gone but the import still runs.
  return (
    <Screen>
      <Section
        title="Import from file"
        footer="Choose a file made with “Export all data”. You’ll see what changes before anything is imported. A zip exported with photos brings its photos back too."
      >
        <View style={styles.block}>
          <Button
            label="Choose file"
            icon="document-outline"
            disabled={busy !== null}
            loading={busy === 'pick' || busy === 'apply'}
            onPress={pick}
          />
        </View>
      </Section>
      {lastImport ? <LastImport steps={steps} undo={lastImport} /> : null}
    </Screen>
  );
}

/**
 * Shows when the last import happened, with ways to undo it or to look at the copy from before it.
 * It is rendered only when such an import was loaded.
 */
function LastImport({ steps, undo }: { steps: ImportSteps; undo: DataImportUndo }) {
  const today = useToday();
  // The backup setting is read from the store at the moment of the press, as only the dialog needs
  // it; the row doesn't have to follow its changes.
  const ask = () =>
    showDialog(
      'Undo last import?',
      `Data the import added or changed goes back to how it was before.${comingBackNote(useStore.getState().cloudBackup)}`,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Undo import', style: 'destructive', onPress: steps.undo },
      ],
    );
  // The name of the copy is encoded for the link, since a character such as & would otherwise end
  // the parameter early.
  return (
    <Section
      title="Last import"
      footer="A copy of this device’s data from before the import is kept, encrypted, until the next import. Undo works while the imported data hasn’t been edited."
    >
      <SectionRow label={`Imported ${dayTime(undo.importedAt, today)}`} />
      <SectionRow
        label={steps.busy === 'undo' ? 'Undoing…' : 'Undo last import'}
        tone="action"
        onPress={ask}
      />
      <SectionRow
        label="Copy from before the import"
        detail="See it, and go back to it"
        href={`${pathTo('set-aside-data')}?name=${encodeURIComponent(undo.copy)}`}
      />
    </Section>
  );
}

/** What the file would bring, and the last chance to leave it. */
function Preview({ steps, preview }: { steps: ImportSteps; preview: ImportPreview }) {
  // Both buttons are disabled while any step runs. For Cancel this matters most: it clears the
  // preview, and clearing closes it, which must not happen while it is being applied.
  const { apply, busy, cancel } = steps;
  return (
    <Screen
      footer={
        <>
          <Button
            label="Import"
            disabled={busy !== null}
            loading={busy === 'apply'}
            onPress={apply}
          />
          <Button label="Cancel" variant="ghost" disabled={busy !== null} onPress={cancel} />
        </>
      }
    >
      <MergePreviewCard
        title={preview.fileName}
        summary={preview.summary}
        source="the file"
        quarantined={preview.quarantined}
        photos={preview.photos}
      />
      {preview.arriving.length > 0 ? (
        <Callout tone="warn" body={arrivingText(preview.arriving)} />
      ) : null}
      {preview.kept.length > 0 ? <Callout body={keptText(preview.kept)} /> : null}
      <Text style={type.small}>{importRules(preview)}</Text>
    </Screen>
  );
}

const styles = StyleSheet.create({ block: { padding: space.lg } });
