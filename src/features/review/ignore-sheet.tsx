import type { IgnorePatternKind } from '@/domain/records/ignore-pattern';
import { ListRow } from '@/ui/components/list-row';
import { Sheet } from '@/ui/components/sheet';
import { haptic } from '@/ui/feedback/haptic';
import type { IconName } from '@/ui/theme/icon-name';

type Option = {
  readonly kind: IgnorePatternKind;
  readonly icon: IconName;
  readonly label: string;
  readonly hint: string;
};

const OPTIONS: readonly Option[] = [
  {
    kind: 'event',
    icon: 'calendar-clear-outline',
    label: 'Just these events',
    hint: 'They will not show up again',
  },
  {
    kind: 'title',
    icon: 'text-outline',
    label: 'Everything with this title',
    hint: 'e.g. all "Dentist appointment" events',
  },
  {
    kind: 'series',
    icon: 'repeat-outline',
    label: 'The whole recurring series',
    hint: 'For repeating events',
  },
];

type Props = {
  visible: boolean;
  onClose: () => void;
  /** The owner then closes the sheet. */
  onIgnore: (remember: IgnorePatternKind) => void;
};

/** Asks how much more than the chosen events the user never wants to see again. */
export function IgnoreSheet({ visible, onClose, onIgnore }: Props) {
  return (
    <Sheet visible={visible} title="Ignore and remember" onClose={onClose}>
      {OPTIONS.map(({ kind, icon, label, hint }) => (
        <ListRow
          key={kind}
          icon={icon}
          title={label}
          subtitle={hint}
          right={false}
          onPress={() => {
            onIgnore(kind);
            haptic('success');
          }}
        />
      ))}
    </Sheet>
  );
}
