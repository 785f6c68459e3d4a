import { View } from 'react-native';
import type { ExportFormat } from '@/services/exports/share-file';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import type { IconName } from '@/ui/theme/icon-name';
import { NamelessPdfNote } from './nameless-pdf-note';

const BUTTONS: Readonly<Record<ExportFormat | 'zip', { label: string; icon: IconName }>> = {
  zip: { label: 'Zip', icon: 'archive-outline' },
  pdf: { label: 'PDF', icon: 'document-text-outline' },
  csv: { label: 'CSV', icon: 'grid-outline' },
};

type Props = {
  formats?: readonly ExportFormat[];
  /** Names the report to us when it can't be exported. */
  report: string;
  pdfLabel?: string;
  /** There is nothing to export. */
  disabled: boolean;
  /** Resolves once the share sheet has closed. */
  onExport: (format: ExportFormat) => Promise<unknown>;
  /** For a report that is best shared as an archive. */
  onExportZip?: () => Promise<unknown>;
};

/** Shares a report, in one format at a time. */
export function ExportButtons({
  formats = ['pdf', 'csv'],
  report,
  pdfLabel,
  disabled,
  onExport,
  onExportZip,
}: Props) {
  const { busy, run } = useBusyAction('dataExport');
  const button = (
    format: ExportFormat | 'zip',
    share: () => Promise<unknown>,
    isFirst: boolean,
  ) => {
    const operation = `${report}-${format}`;
    const { label, icon } = BUTTONS[format];
    return (
      <Button
        key={format}
        label={format === 'pdf' ? (pdfLabel ?? label) : label}
        icon={icon}
        variant={isFirst ? 'primary' : 'secondary'}
        width="fill"
        disabled={disabled || busy !== null}
        loading={busy === operation}
        onPress={() => void run(operation, share)}
      />
    );
  };
  return (
    <View>
      {disabled ? null : <NamelessPdfNote />}
      <ButtonRow primary="first">
        {onExportZip ? button('zip', onExportZip, true) : null}
        {formats.map((format, position) =>
          button(format, () => onExport(format), position === 0 && !onExportZip),
        )}
      </ButtonRow>
    </View>
  );
}
