/*
 * Offers the export of all data as a settings row. A press opens a dialog with two kinds of
 * export, and both go through one runner that refuses a second start. The running flag sits in a
 * store outside the component, so a row that is mounted anew still shows the progress.
 */
import { ActivityIndicator } from 'react-native';
import { create } from 'zustand';
import { plural, pluralVerb } from '@/domain/text/phrases';
import { messageOf } from '@/domain/values/message-of';
import { reportHandled } from '@/services/error-reports/reporter';
import { exportAllData, exportAllDataWithPhotos } from '@/services/exports/export-data';
import { SectionRow } from '@/ui/components/section-row';
import { showDialog } from '@/ui/feedback/dialog';
import { saveTypedEntries } from '@/ui/forms/typed-entries';
import { colors } from '@/ui/theme/colors';

/** With many photos an export takes minutes, and goes on when the user leaves the settings. */
const useExport = create(() => ({ isRunning: false }));

export function ExportDataRow() {
  const { isRunning } = useExport();
  // This variant has no press handler, so the dialog can't be opened again from here while an
  // export runs.
  if (isRunning) {
    return (
      <SectionRow label="Exporting your data…" detail="Keep Velno open. Photos take a while.">
        <ActivityIndicator color={colors.primary} />
      </SectionRow>
    );
  }
  return (
    <SectionRow
      label="Export all data"
      detail="All records as a file, with photos if you choose"
      tone="action"
      onPress={promptDataExport}
    />
  );
}

function promptDataExport(): void {
  showDialog(
    'Export all data',
    'Records only makes a small file. With photos makes a zip that includes your receipt, credential and evidence photos, unencrypted.',
    [
      { text: 'Cancel', style: 'cancel' },
      { text: 'With photos (zip)', onPress: () => void run(exportWithPhotos) },
      { text: 'Records only', onPress: () => void run(exportAllData) },
    ],
  );
}

async function run(exportData: () => Promise<void>): Promise<void> {
  // Nothing is awaited between this check and the next line, so two quick presses can't both get
  // through.
  if (useExport.getState().isRunning) return;
  useExport.setState({ isRunning: true });
  try {
    // Must come before the export, or what is still being typed would be absent from the file.
    saveTypedEntries();
    await exportData();
  } catch (error) {
    // The error ends here, which is why the dialog buttons can drop the promise.
    reportHandled(error, { area: 'dataExport', detail: { operation: 'exportAllData' } });
    showDialog('Export failed', messageOf(error));
  } finally {
    // Also runs after a failure; otherwise the row would stay on its spinner and the check at the
    // top would refuse each later export.
    useExport.setState({ isRunning: false });
  }
}

async function exportWithPhotos(): Promise<void> {
  const { missing } = await exportAllDataWithPhotos();
  // The zip was made even if photos were missing, so this is a notice and not an error.
  if (missing === 0) return;
  const [were, are] = [pluralVerb(missing, 'was', 'were'), pluralVerb(missing, 'isn’t', 'aren’t')];
  showDialog(
    'Some photos were missing',
    `${plural(missing, 'photo')} ${were} no longer on this phone and ${are} in the zip.`,
  );
}
