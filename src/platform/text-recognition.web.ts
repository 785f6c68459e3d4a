import { files } from './files';
import type { TextRecognition } from './text-recognition.types';

/** The recogniser's own files. The build lays them beside the app; see scripts/web-files.mjs. */
const FOLDER = '/text-recognition';

/** The longer side that letters of a receipt are still clear at, and that is read in seconds. */
const LONGEST_SIDE = 2_000;

async function drawn(imageUri: string): Promise<OffscreenCanvas> {
  const bitmap = await createImageBitmap(new Blob([await files.readBytes(imageUri)]));
  const scale = Math.min(1, LONGEST_SIDE / Math.max(bitmap.width, bitmap.height));
  const canvas = new OffscreenCanvas(bitmap.width * scale, bitmap.height * scale);
  canvas.getContext('2d')?.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return canvas;
}

export const textRecognition: TextRecognition = {
  supported: true,

  async read(imageUri) {
    const image = await drawn(imageUri);
    // Several megabytes with all that they load, and only for those who photograph receipts.
    const { createWorker, OEM, PSM } = await import('tesseract.js');
    const folder = new URL(FOLDER, location.origin).href;
    const worker = await createWorker('eng', OEM.LSTM_ONLY, {
      workerPath: `${folder}/worker.min.js`,
      corePath: `${folder}/tesseract-core-simd-lstm.wasm.js`,
      langPath: folder,
      workerBlobURL: false,
      cacheMethod: 'none',
      // Without one, a failure is thrown once more where nobody can catch it.
      errorHandler: () => undefined,
    });
    try {
      // Other modes tear labels from their amounts, or find text where there is none.
      await worker.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_COLUMN });
      const { data } = await worker.recognize(image, {}, { text: false, blocks: true });
      const lines = (data.blocks ?? []).flatMap(({ paragraphs }) =>
        paragraphs.flatMap((paragraph) => paragraph.lines),
      );
      return lines.map(({ text, bbox: { x0, y0, x1, y1 } }) => ({
        text,
        corners: [
          { x: x0, y: y0 },
          { x: x1, y: y0 },
          { x: x1, y: y1 },
          { x: x0, y: y1 },
        ],
      }));
    } finally {
      await worker.terminate();
    }
  },
};
