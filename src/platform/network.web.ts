import type { Network, NetworkState } from './network.types';

/** Browsers tell whether there is a connection, and not reliably of what kind. */
function state(): NetworkState {
  // Node.js, in tests, has a navigator that doesn't tell.
  const connected = navigator.onLine !== false;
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
