import type { Bytes } from './bytes';

export type FileInfo = {
  readonly size: number;
  /** Milliseconds since the epoch. */
  readonly modifiedAt: number;
};

export type AppendBytes = (bytes: Bytes) => Promise<void>;

/** Files of the app itself. Every path is a URI; those of directories end in "/". */
export interface Files {
  /** Kept until the app is removed. */
  readonly documentDirectory: string;
  /** The system may empty it at any time. */
  readonly cacheDirectory: string;
  /** Rejects when the file is missing, as `readBytes` does. */
  readText(uri: string): Promise<string>;
  readBytes(uri: string): Promise<Bytes>;
  /** Reads only so many bytes, or all that a shorter file has. */
  readStart(uri: string, length: number): Promise<Bytes>;
  /** Creates the file, and its directory, when missing; replaces its whole content otherwise. */
  writeText(uri: string, text: string): Promise<void>;
  writeBytes(uri: string, bytes: Bytes): Promise<void>;
  /**
   * Writes a file piece by piece, for one that the memory can't hold. When a piece fails, what was
   * written may stay.
   */
  writeInPieces(uri: string, write: (append: AppendBytes) => Promise<void>): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  /** Replaces a file at `to` in one step: a reader sees the old file or the new one. */
  move(from: string, to: string): Promise<void>;
  /** Removes a file, or a directory with all it holds. Does nothing when it is missing. */
  remove(uri: string): Promise<void>;
  /**
   * Names of the files, not the folders, right inside the directory; none when it is missing. A
   * name is plain text: `encodeURIComponent` makes it a part of a URI again.
   */
  list(directoryUri: string): Promise<readonly string[]>;
  /** Names of the folders right inside the directory; none when it is missing. */
  listFolders(directoryUri: string): Promise<readonly string[]>;
  /** Null when there is no such file. */
  info(uri: string): Promise<FileInfo | null>;
  /** How many bytes still fit; infinite where nobody can tell. */
  freeSpace(): Promise<number>;
  /** Makes missing parents too. Does nothing when the directory exists. */
  makeDirectory(uri: string): Promise<void>;
}
