import type { Bytes } from './bytes';

/** A file outside the app, which may be larger than the memory. */
export type PickedFile = {
  /** As its folder shows it; a system that doesn't tell says nothing. */
  readonly name?: string;
  readonly size: number;
  /** Gives fewer bytes than asked for where the file ends. */
  read(from: number, length: number): Promise<Bytes>;
  /** To be called when nothing reads the file any more. */
  release(): Promise<void>;
};

export interface FilePicker {
  /** Null when the user picked none. */
  pickSingleFile(mimeTypes: readonly string[]): Promise<PickedFile | null>;
}
