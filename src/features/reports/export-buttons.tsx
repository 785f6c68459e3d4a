import type { ExportFormat } from '@/services/exports/share-file';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import type { IconName } from '@/ui/theme/icon-name';

type Props = {
  /** Names the report to us when it can't be exported. */
  report: string;
  pdfLabel?: string;
  /** There is nothing to export. */
  disabled: boolean;
  /** Resolves once the share sheet has closed. */
  onExport: (format: ExportFormat) => Promise<unknown>;
  /** For what is best shared as an archive. */
  onExportZip?: () => Promise<unknown>;
};

type FormatButton = {
  format: string;
  label: string;
  icon: IconName;
  run: () => Promise<unknown>;
};

/** Shares a report, in one format at a time. */
export function ExportButtons({
  report,
  pdfLabel = 'PDF',
  disabled,
  onExport,
  onExportZip,
}: Props) {
  const { busy, run } = useBusyAction('dataExport');
  const buttons: FormatButton[] = [
    { format: 'pdf', label: pdfLabel, icon: 'document-text-outline', run: () => onExport('pdf') },
    { format: 'csv', label: 'CSV', icon: 'grid-outline', run: () => onExport('csv') },
  ];
  if (onExportZip) {
    buttons.unshift({ format: 'zip', label: 'Zip', icon: 'archive-outline', run: onExportZip });
  }
  return (
    <ButtonRow primary="first">
      {buttons.map(({ format, label, icon, run: share }, position) => {
        const operation = `${report}-${format}`;
        return (
          <Button
            key={format}
            label={label}
            icon={icon}
            variant={position === 0 ? 'primary' : 'secondary'}
            width="fill"
            disabled={disabled || busy !== null}
            loading={busy === operation}
            onPress={() => void run(operation, share)}
          />
        );
      })}
    </ButtonRow>
  );
}
