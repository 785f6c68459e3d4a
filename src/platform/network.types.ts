export type NetworkType =
  | 'none'
  | 'wifi'
  | 'ethernet'
  | 'cellular'
  | 'bluetooth'
  | 'wimax'
  | 'other'
  | 'unknown';

export type NetworkState = {
  readonly type: NetworkType;
  /** Null while the system can't tell, as is `reachable`. */
  readonly connected: boolean | null;
  /** Whether the internet itself answers, not only the local network. */
  readonly reachable: boolean | null;
};

export interface Network {
  current(): Promise<NetworkState>;
  /** Calls the listener on every change; gives the function that ends it. */
  subscribe(listener: (state: NetworkState) => void): () => void;
}
