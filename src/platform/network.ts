import * as ExpoNetwork from 'expo-network';

import type { Network, NetworkState, NetworkType } from './network.types';

const TYPES: Record<ExpoNetwork.NetworkStateType, NetworkType> = {
  NONE: 'none',
  UNKNOWN: 'unknown',
  CELLULAR: 'cellular',
  WIFI: 'wifi',
  BLUETOOTH: 'bluetooth',
  ETHERNET: 'ethernet',
  WIMAX: 'wimax',
  VPN: 'other',
  OTHER: 'other',
};

function fromSystem(state: ExpoNetwork.NetworkState): NetworkState {
  return {
    type: state.type ? TYPES[state.type] : 'unknown',
    connected: state.isConnected ?? null,
    reachable: state.isInternetReachable ?? null,
  };
}

export const network: Network = {
  async current() {
    return fromSystem(await ExpoNetwork.getNetworkStateAsync());
  },

  subscribe(listener) {
    const subscription = ExpoNetwork.addNetworkStateListener((state) =>
      listener(fromSystem(state)),
    );
    return () => subscription.remove();
  },
};
