import { useState } from 'react';
import type { IgnorePatternKind } from '@/domain/records/ignore-pattern';
import { titleKey } from '@/domain/text/fold-text';
import { joinFirst } from '@/domain/text/phrases';
import { Text } from '@/platform/text';
import { ListRow } from '@/ui/components/list-row';
import { Sheet } from '@/ui/components/sheet';
import type { IconName } from '@/ui/theme/icon-name';
import { type } from '@/ui/theme/text-styles';

type Option = {
  readonly kind: IgnorePatternKind;
  readonly icon: IconName;
  readonly label: string;
  readonly hint: (titles: string) => string;
};

const OPTIONS: readonly Option[] = [
  {
    kind: 'event',
    icon: 'calendar-clear-outline',
    label: 'Just these events',
    hint: () => 'They will not show up again',
  },
  {
    kind: 'title',
    icon: 'text-outline',
    label: 'Everything with this title',
    hint: (titles) => `All events called ${titles}, also future ones`,
  },
  {
    kind: 'series',
    icon: 'repeat-outline',
    label: 'The whole recurring series',
    hint: () => 'For repeating events',
  },
];

type Props = {
  visible: boolean;
  /** What the chosen events are called. */
  titles: readonly string[];
  onClose: () => void;
  /** The owner then closes the sheet. */
  onIgnore: (remember: IgnorePatternKind) => void;
};

/** Asks how much more than the chosen events the user never wants to see again. */
export function IgnoreSheet({ visible, titles, onClose, onIgnore }: Props) {
  const asked = namesOf(titles);
  // Nothing is chosen any more while the sheet leaves.
  const [named, setNamed] = useState(asked);
  if (visible && asked !== named) setNamed(asked);
  return (
    <Sheet visible={visible} title="Ignore and remember" onClose={onClose}>
      {OPTIONS.map(({ kind, icon, label, hint }) => (
        <ListRow
          key={kind}
          icon={icon}
          title={label}
          // A subtitle is cut, and its end says what is meant.
          footer={<Text style={type.small}>{hint(named)}</Text>}
          accessibilityLabel={`${label}, ${hint(named)}`}
          right={false}
          onPress={() => onIgnore(kind)}
        />
      ))}
    </Sheet>
  );
}

/** “ED Day” and “ED Night”, each once however it is written. */
function namesOf(titles: readonly string[]): string {
  const byKey = new Map(titles.map((title) => [titleKey(title), `“${title}”`]));
  return joinFirst([...byKey.values()], 'title');
}
