/*
 * Wraps the browser's chosen file, reading only the requested slice into memory.
 */
import { chooseFile } from './choose-file';
import type { FilePicker } from './file-picker.types';

export const filePicker: FilePicker = {
  async pickSingleFile(mimeTypes) {
    const file = await chooseFile({ accept: mimeTypes.filter((type) => type !== '*/*').join() });
    if (!file) return null;
    return {
      name: file.name,
      size: file.size,
      // `slice` stops at the file's end, so the last read may be shorter.
      read: async (from, length) =>
        new Uint8Array(await file.slice(from, from + length).arrayBuffer()),
      release: async () => {},
    };
  },
};
