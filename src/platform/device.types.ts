/** What a problem report says about the phone. A text the system doesn't give is null. */
export type Device = {
  readonly appVersion: string | null;
  readonly buildNumber: string | null;
  /** In lower case, such as "android". */
  readonly osName: string;
  /** The release text, such as "14". */
  readonly osVersion: string | null;
  readonly apiLevel: number | null;
  readonly manufacturer: string | null;
  readonly model: string | null;
};
