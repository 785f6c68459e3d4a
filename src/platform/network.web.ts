import type { Network, NetworkState } from './network.types';

/** Browsers tell whether there is a connection, and not reliably of what kind. */
function state(): NetworkState {
  const connected = navigator.onLine;
  return { type: connected ? 'unknown' : 'none', connected, reachable: connected };
}

export const network: Network = {
  async current() {
    return state();
  },

  subscribe(listener) {
    const report = () => listener(state());
    window.addEventListener('online', report);
    window.addEventListener('offline', report);
    return () => {
      window.removeEventListener('online', report);
      window.removeEventListener('offline', report);
    };
  },
};
