import type { FileMove } from '@/domain/storage/set-aside';
import { messageOf } from '@/domain/values/message-of';
import { err, ok, type Result } from '@/domain/values/result';
import { files } from '@/platform/files';
import { reportStoreError } from '../report-store-error';
import { encryptedFileFor, isStored, replaceEncryptedFile } from './stored-files';

async function copyFile(from: string, to: string): Promise<void> {
  await replaceEncryptedFile(to, (uri) => files.copy(encryptedFileFor(from), uri));
}

async function moveFile(from: string, to: string): Promise<void> {
  try {
    await files.move(encryptedFileFor(from), encryptedFileFor(to));
  } catch (error) {
    // The device may have moved the file and failed only after that.
    if ((await isStored(from)) || !(await isStored(to))) throw error;
  }
}

/**
 * Moves stored files, and back when a move fails. Gives their new names.
 *
 * The file `replaced`, if any, never leaves its place: it is copied where it should have moved, and
 * the last move lays the new file over it. Were it moved, an end of the process right then would
 * leave an app without data.
 */
export async function runMoves(
  moves: readonly FileMove[],
  replaced?: string,
): Promise<Result<readonly string[], string>> {
  const done: FileMove[] = [];
  try {
    for (const move of moves) {
      const { from, to } = move;
      if (to !== replaced && (await isStored(to))) throw new Error(`${to} is already in use`);
      await (from === replaced ? copyFile(from, to) : moveFile(from, to));
      done.push(move);
    }
    return ok(moves.map((move) => move.to));
  } catch (error) {
    reportStoreError(error, {
      area: 'hydration',
      detail: { operation: 'moveFiles', count: done.length },
    });
    // The copy of the replaced file stays: nobody knows for sure what is in its place now.
    for (const move of done.reverse()) if (move.from !== replaced) await undo(move);
    return err(messageOf(error));
  }
}

async function undo({ from, to }: FileMove): Promise<void> {
  try {
    if (!(await isStored(from))) await moveFile(to, from);
  } catch (error) {
    reportStoreError(error, {
      area: 'hydration',
      level: 'warning',
      detail: { operation: 'undoMove' },
    });
  }
}
