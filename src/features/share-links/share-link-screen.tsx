/*
 * Shows when one link was opened and lets the user revoke it. The token from the path is checked
 * first; Activity then loads the access log together with the list of links, which serves only to
 * name this one. A revoke that succeeds leaves the screen, while one that fails keeps it open.
 */
import { useCallback } from 'react';
import { pathTo } from '@/domain/paths';
import { ShareTokenSchema, type ShareAccessEntry } from '@/domain/share-links/share-records';
import { mapResult } from '@/domain/values/result';
import { Text } from '@/platform/text';
import { listShareLinks, loadShareAccessLog } from '@/services/share-links/share-links';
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
import { type } from '@/ui/theme/text-styles';
import { browserLabel, createdLabel } from './share-link-texts';
import { useLoadOnFocus } from './use-load-on-focus';
import { useRevoke } from './use-revoke';

const NOTE =
  'Only the time and the kind of browser are kept for each open, never the IP address or other details about the viewer.';

/** When a link was opened, and the way to revoke it. */
export function ShareLinkScreen() {
  const { token } = usePathParams();
  // A missing or malformed token gives undefined here, so no request is made for it.
  const known = ShareTokenSchema.safeParse(token).data;
  return known === undefined ? <RecordNotFound kind="shareLink" /> : <Activity token={known} />;
}

/** The opens of a link, and which one it is: a path holds no words that the app would show. */
async function loadActivity(token: string) {
  // Both requests start at once, so the wait is that of the slower one and not their sum.
  const [log, list] = await Promise.all([loadShareAccessLog(token), listShareLinks()]);
  // A failed list costs only the heading: without links no label is found, while the log's own
  // result still decides between the opens and an error.
  const links = list.ok ? list.value : [];
  const link = links.find((each) => each.token === token);
  return mapResult(log, (opens) => ({ opens, label: link && createdLabel(link, links) }));
}

function Activity({ token }: { token: string }) {
  // The function must stay the same between renders. useLoadOnFocus loads again when it gets a new
  // one, so without useCallback every reply would render the screen and start the next request.
  const loadThis = useCallback(() => loadActivity(token), [token]);
  const { state, refreshing, refresh } = useLoadOnFocus(loadThis);
  // Undefined until the log has loaded, and also when the list failed or lacks the token. The
  // revoke button works then too, and its question just doesn't name the link.
  const label = state.status === 'ready' ? state.value.label : undefined;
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
          onPress={() => confirmRevoke(token, label)}
        />
      }
    >
      {label ? (
        <Text accessibilityRole="header" style={type.h2}>
          {label}
        </Text>
      ) : null}
      {state.status === 'loading' ? <SkeletonRows count={3} label="Loading opens" /> : null}
      {state.status === 'error' ? (
        <EmptyState
          icon="cloud-offline-outline"
          title="Couldn't load opens"
          message={state.message}
          action={{ label: 'Try again', onPress: refresh, loading: refreshing }}
        />
      ) : null}
      {state.status === 'ready' ? <Opens opens={state.value.opens} /> : null}
    </Screen>
  );
}

function Opens({ opens }: { opens: readonly ShareAccessEntry[] }) {
  const today = useToday();
  // An empty log is a successful load, not an error. The note about what is kept for an open shows
  // in both cases.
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
