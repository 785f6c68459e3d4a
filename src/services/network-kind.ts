import type { NetworkKind } from '@/domain/network-kind';
import { network } from '@/platform/network';
import type { NetworkState, NetworkType } from '@/platform/network.types';

const KINDS: Readonly<Record<NetworkType, NetworkKind>> = {
  none: 'offline',
  wifi: 'unmetered',
  ethernet: 'unmetered',
  cellular: 'metered',
  bluetooth: 'metered',
  wimax: 'metered',
  other: 'unknown',
  unknown: 'unknown',
};

function kindOf({ connected, type }: NetworkState): NetworkKind {
  return connected === false ? 'offline' : KINDS[type];
}

export const networkState = {
  /** Never rejects. */
  async kind(): Promise<NetworkKind> {
    try {
      return kindOf(await network.current());
    } catch {
      return 'unknown';
    }
  },

  /** Calls the listener on every change, not with the kind of now. Gives the function to end it. */
  subscribe(listener: (kind: NetworkKind) => void): () => void {
    try {
      return network.subscribe((state) => listener(kindOf(state)));
    } catch {
      return () => undefined;
    }
  },
};
