import { useCallback } from 'react';
import { pathTo } from '@/domain/paths';
import { ShareTokenSchema, type ShareAccessEntry } from '@/domain/share-links/share-records';
import { loadShareAccessLog } from '@/services/share-links/share-links';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { RecordNotFound } from '@/ui/components/record-not-found';
import { Screen } from '@/ui/components/screen';
import { SkeletonRows } from '@/ui/components/skeleton-layouts';
import { dayTime } from '@/ui/format/dates';
import { useLeave } from '@/ui/navigation/use-leave';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { useToday } from '@/ui/now';
import { browserLabel } from './share-link-texts';
import { useLoadOnFocus } from './use-load-on-focus';
import { useRevoke } from './use-revoke';

const NOTE =
  'Only the time and the kind of browser are kept for each open, never the IP address or other details about the viewer.';

/** When a link was opened, and the way to revoke it. */
export function ShareLinkScreen() {
  const { token } = usePathParams();
  const known = ShareTokenSchema.safeParse(token).data;
  return known === undefined ? <RecordNotFound kind="shareLink" /> : <Activity token={known} />;
}

function useShareAccessLog(token: string) {
  return useLoadOnFocus(useCallback(() => loadShareAccessLog(token), [token]));
}

function Activity({ token }: { token: string }) {
  const { state, refreshing, refresh } = useShareAccessLog(token);
  const leave = useLeave(pathTo('share-links'));
  const { confirmRevoke, revoking } = useRevoke(() => leave());
  return (
    <Screen
      refresh={{ refreshing, onRefresh: refresh }}
      footer={
        <Button
          label="Revoke link"
          icon="trash-outline"
          variant="danger"
          loading={revoking}
          onPress={() => confirmRevoke(token)}
        />
      }
    >
      {state.status === 'loading' ? <SkeletonRows count={3} label="Loading opens" /> : null}
      {state.status === 'error' ? (
        <EmptyState
          icon="cloud-offline-outline"
          title="Couldn't load opens"
          message={state.message}
          action={{ label: 'Try again', onPress: refresh, loading: refreshing }}
        />
      ) : null}
      {state.status === 'ready' ? <Opens opens={state.value} /> : null}
    </Screen>
  );
}

function Opens({ opens }: { opens: readonly ShareAccessEntry[] }) {
  const today = useToday();
  if (opens.length === 0) {
    return <EmptyState icon="eye-off-outline" title="Not opened yet" message={NOTE} />;
  }
  return (
    <Card title="Opens" footer={NOTE}>
      {opens.map(({ accessedAt, uaFamily }, index) => (
        <ListRow
          // Two may have come at the same moment, and the rows keep nothing.
          key={index}
          icon="eye-outline"
          title={dayTime(accessedAt, today)}
          subtitle={browserLabel(uaFamily)}
        />
      ))}
    </Card>
  );
}
