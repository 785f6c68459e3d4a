/*
 * Lists the user's links with their expiry and opens. useShareLinks joins the list loaded on focus
 * with the tokens revoked from here, so a row goes as soon as its revoke succeeds, without another
 * load. A tap opens the link's own screen; a long press or the accessibility action asks to revoke
 * it.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { pathTo } from '@/domain/paths';
import { SHARE_MAX_ACTIVE_LINKS, type ShareLinkSummary } from '@/domain/share-links/share-records';
import { listShareLinks } from '@/services/share-links/share-links';
import { Card } from '@/ui/components/card';
import { EmptyState } from '@/ui/components/empty-state';
import { ListRow } from '@/ui/components/list-row';
import { Screen } from '@/ui/components/screen';
import { SkeletonRows } from '@/ui/components/skeleton-layouts';
import { useToday } from '@/ui/now';
import { createdLabel, expiryLabel, opensLabel } from './share-link-texts';
import { useLoadOnFocus } from './use-load-on-focus';
import { useRevoke } from './use-revoke';

const NOTE =
  'These are the links made on this phone. Tap one to see its opens or to revoke it. ' +
  `You can have up to ${SHARE_MAX_ACTIVE_LINKS} active links. ` +
  'Revoking deletes the shared package, and expired links are removed within a day.';

/** The links that the user has shared and the server still keeps. */
export function ShareLinksScreen() {
  const { state, refreshing, refresh, confirmRevoke } = useShareLinks();
  return (
    <Screen refresh={{ refreshing, onRefresh: refresh }}>
      {state.status === 'loading' ? <SkeletonRows count={3} label="Loading secure links" /> : null}
      {state.status === 'error' ? (
        <EmptyState
          icon="cloud-offline-outline"
          title="Couldn't load your links"
          message={state.message}
          action={{ label: 'Try again', onPress: refresh, loading: refreshing }}
        />
      ) : null}
      {state.status === 'ready' ? <Links links={state.value} onRevoke={confirmRevoke} /> : null}
    </Screen>
  );
}

function useShareLinks() {
  // listShareLinks is passed as it is, so it stays the same function between renders and doesn't
  // set off new loads.
  const { state, ...loading } = useLoadOnFocus(listShareLinks);
  // A list that was asked for before a link was revoked may still arrive with it.
  const [revoked, setRevoked] = useState<readonly string[]>([]);
  // The update builds on the latest tokens rather than on those of the render that made this
  // callback, so two revokes that end close together both count.
  const { confirmRevoke } = useRevoke((token) => setRevoked((tokens) => [...tokens, token]));
  const isLeft = ({ token }: ShareLinkSummary) => !revoked.includes(token);
  // Only a ready state has a list to filter; loading and error pass through unchanged. When the
  // last link is revoked the list becomes empty, and Links shows its empty state.
  return {
    ...loading,
    state: state.status === 'ready' ? { ...state, value: state.value.filter(isLeft) } : state,
    confirmRevoke,
  };
}

type LinksProps = {
  links: readonly ShareLinkSummary[];
  onRevoke: (token: string, label: string) => void;
};

function Links({ links, onRevoke }: LinksProps) {
  const router = useRouter();
  const today = useToday();
  if (links.length === 0) {
    return (
      <EmptyState
        icon="link-outline"
        title="No secure links"
        message="Share a read-only link from the accountant package. Links made on this phone show up here with how often they were opened."
        action={{
          label: 'Open accountant package',
          onPress: () => router.navigate(pathTo('accountant-package')),
        }}
      />
    );
  }
  return (
    <Card footer={NOTE}>
      {links.map((link) => {
        // Needs the whole list, as seconds are added only where another link shares the minute.
        // Once one of two such links is revoked and filtered out, the other's label loses its
        // seconds.
        const label = createdLabel(link, links);
        // The question names the link by the same label as its row, so the user can compare the
        // two before confirming.
        const revoke = () => onRevoke(link.token, label);
        return (
          <ListRow
            key={link.token}
            icon={link.status === 'active' ? 'link-outline' : 'time-outline'}
            title={label}
            subtitle={`${expiryLabel(link)} · ${opensLabel(link, today)}`}
            onPress={() => router.push(pathTo('share-link', link.token))}
            onLongPress={revoke}
            accessibilityActions={[{ name: 'revoke', label: 'Revoke link' }]}
            onAccessibilityAction={({ nativeEvent }) => {
              // The event tells by name which action was chosen, and that name must match the one
              // declared above.
              if (nativeEvent.actionName === 'revoke') revoke();
            }}
          />
        );
      })}
    </Card>
  );
}
