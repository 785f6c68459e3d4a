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
  const reachable = state.isInternetReachable ?? null;
  return {
    type: state.type ? TYPES[state.type] : 'unknown',
    // Expo takes a kind of connection that it doesn't know, such as a satellite's, for none.
    connected: reachable || (state.isConnected ?? null),
    reachable,
  };
}

export const network: Network = {
  async current() {
    return fromSystem(await ExpoNetwork.getNetworkStateAsync());
  },

  subscribe(listener) {
    let last = '';
    const subscription = ExpoNetwork.addNetworkStateListener((event) => {
      // Android also reports every change of the signal's strength.
      const state = fromSystem(event);
      const text = JSON.stringify(state);
      if (text === last) return;
      last = text;
      listener(state);
    });
    return () => subscription.remove();
  },
};
