/** Small texts that need no protection. */
export interface KeyValue {
  /** Null when nothing is stored under the name. */
  get(name: string): Promise<string | null>;
  set(name: string, value: string): Promise<void>;
  remove(name: string): Promise<void>;
  /** Removes whatever is stored, under any name. */
  clear(): Promise<void>;
}
