/*
 * Ties each search action id to an icon and a destination, and draws a list of actions as a card
 * of rows. A pressed row only hands its id to onRun; the caller then looks up the href with
 * actionMeta and navigates, so the card itself never changes the screen.
 */
import type { Href } from 'expo-router';
import { pathTo } from '@/domain/paths';
import type { SearchAction, SearchActionId } from '@/domain/search/search-actions';
import { Card } from '@/ui/components/card';
import { ListRow } from '@/ui/components/list-row';
import type { IconName } from '@/ui/theme/icon-name';

/**
 * The Record type demands an entry for each SearchActionId, so a new id doesn't compile until it
 * has an icon and a destination here.
 */
const ACTIONS: Readonly<Record<SearchActionId, { icon: IconName; href: Href }>> = {
  'add-receipt': {
    icon: 'flash-outline',
    href: { pathname: pathTo('receipt', 'new'), params: { mode: 'quick' } },
  },
  'scan-receipt': { icon: 'camera-outline', href: pathTo('receipt', 'capture') },
  'add-shift': { icon: 'add-circle-outline', href: pathTo('shift', 'new') },
  'add-trip': { icon: 'car-outline', href: pathTo('trip', 'new') },
  'open-reports': { icon: 'bar-chart-outline', href: pathTo('reports') },
  'open-tax-summary': { icon: 'document-text-outline', href: pathTo('tax-summary') },
  'add-assignment': { icon: 'briefcase-outline', href: pathTo('assignment', 'new') },
  'add-credential': { icon: 'ribbon-outline', href: pathTo('credential', 'new') },
  'open-mileage': { icon: 'map-outline', href: pathTo('mileage') },
};

export const actionMeta = (action: SearchActionId) => ACTIONS[action];

type Props = {
  title: string;
  actions: readonly SearchAction[];
  onRun: (action: SearchActionId) => void;
};

/** What the user can start from here. */
export function ActionsCard({ title, actions, onRun }: Props) {
  // With no actions the whole card goes, so no title stands over an empty list.
  if (actions.length === 0) return null;
  return (
    <Card title={title}>
      {actions.map((action) => (
        <ListRow
          key={action.id}
          icon={actionMeta(action.id).icon}
          title={action.title}
          accessibilityLabel={`${action.title}, action`}
          onPress={() => onRun(action.id)}
        />
      ))}
    </Card>
  );
}
