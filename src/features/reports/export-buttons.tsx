import type { ExportFormat } from '@/services/exports/share-file';
import { Button } from '@/ui/components/button';
import { ButtonRow } from '@/ui/components/button-row';
import { useBusyAction } from '@/ui/feedback/use-busy-action';
import type { IconName } from '@/ui/theme/icon-name';

type FormatButton = { format: ExportFormat; label: string; icon: IconName };

const FORMATS: readonly FormatButton[] = [
  { format: 'pdf', label: 'PDF', icon: 'document-text-outline' },
  { format: 'csv', label: 'CSV', icon: 'grid-outline' },
];

type Props = {
  /** Names the report to us when it can't be exported. */
  report: string;
  pdfLabel?: string;
  /** There is nothing to export. */
  disabled: boolean;
  /** Resolves once the share sheet has closed. */
  onExport: (format: ExportFormat) => Promise<unknown>;
};

/** Shares a report, in one format at a time. */
export function ExportButtons({ report, pdfLabel, disabled, onExport }: Props) {
  const { busy, run } = useBusyAction('dataExport');
  return (
    <ButtonRow primary="first">
      {FORMATS.map(({ format, label, icon }) => {
        const operation = `${report}-${format}`;
        return (
          <Button
            key={format}
            label={format === 'pdf' ? (pdfLabel ?? label) : label}
            icon={icon}
            variant={format === 'pdf' ? 'primary' : 'secondary'}
            width="fill"
            disabled={disabled || busy !== null}
            loading={busy === operation}
            onPress={() => void run(operation, () => onExport(format))}
          />
        );
      })}
    </ButtonRow>
  );
}
