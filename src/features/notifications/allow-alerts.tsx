import type { NotificationPermission } from '@/platform/notifications.types';
import { systemSettings } from '@/platform/system-settings';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { type } from '@/ui/theme/text-styles';

export const ALLOW_IN_BROWSER = 'Allow notifications in your browser’s settings for this site.';

type Props = {
  status: Exclude<NotificationPermission, 'on'>;
  /** What the button says where the system asks, and where only its settings are left. */
  labels: Readonly<Record<Props['status'], string>>;
  enable: () => Promise<void>;
};

/** Leads on to alerts that are off, or tells the way that no button can go. */
export function AllowAlerts({ status, labels, enable }: Props) {
  if (status === 'blocked' && !systemSettings.canOpen) {
    return <Text style={type.small}>{ALLOW_IN_BROWSER}</Text>;
  }
  return (
    <Button label={labels[status]} variant="secondary" size="sm" onPress={() => void enable()} />
  );
}
