import type { PSM as PageMode } from 'tesseract.js';
import { files } from './files';
import type { TextRecognition } from './text-recognition.types';

/** The recogniser's own files. The build lays them beside the app; see scripts/web-files.mjs. */
const FOLDER = '/text-recognition';

/** The longer side at which the letters of a receipt are still clear, and read within seconds. */
const LONGEST_SIDE = 2_000;

/** In percent. Below it, a line is the grain of the table rather than print. */
const LEAST_CONFIDENCE = 30;

async function drawn(imageUri: string): Promise<OffscreenCanvas> {
  const bitmap = await createImageBitmap(new Blob([await files.readBytes(imageUri)]));
  const scale = Math.min(1, LONGEST_SIDE / Math.max(bitmap.width, bitmap.height));
  const canvas = new OffscreenCanvas(bitmap.width * scale, bitmap.height * scale);
  canvas.getContext('2d')?.drawImage(bitmap, 0, 0, canvas.width, canvas.height);
  bitmap.close();
  return canvas;
}

async function startRecogniser(image: OffscreenCanvas) {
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

  async function linesOf(mode: PageMode) {
    await worker.setParameters({ tessedit_pageseg_mode: mode });
    // Nobody holds a phone quite straight, and of a tilted line it misreads digits.
    const input = { rotateAuto: true };
    const { data } = await worker.recognize(image, input, { text: false, blocks: true });
    const paragraphs = (data.blocks ?? []).flatMap((block) => block.paragraphs);
    return paragraphs.flatMap(({ lines }) => lines);
  }
  return {
    /** Finds text only where there is some, but loses amounts that stand far from their labels. */
    column: () => linesOf(PSM.SINGLE_COLUMN),
    /** Keeps those, but reads text into an empty photo too, for a quarter of a minute. */
    block: () => linesOf(PSM.SINGLE_BLOCK),
    end: () => worker.terminate(),
  };
}

/** It needs seconds. Some of its files, when they don't come, leave it waiting for ever. */
const LOADING_LIMIT_MS = 25_000;

/** How long the network may take to show that it is there. */
const ANSWER_LIMIT_MS = 5_000;

const networkFailure = (cause?: unknown) => new TypeError('Network request failed', { cause });

/** Starts the recogniser. Where only the network is missing, that fails as any request does. */
async function loadRecogniser(image: OffscreenCanvas) {
  const starting = startRecogniser(image);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => {
      reject(networkFailure());
      starting.then(({ end }) => end()).catch(() => undefined);
    }, LOADING_LIMIT_MS);
  });
  try {
    return await Promise.race([starting, late]);
  } catch (error) {
    const isReachable = await fetch(`${FOLDER}/worker.min.js`, {
      method: 'HEAD',
      cache: 'no-store',
      signal: AbortSignal.timeout(ANSWER_LIMIT_MS),
    }).then(
      // A guest Wi-Fi answers with a page of its own.
      ({ headers, ok }) => ok && !headers.get('content-type')?.startsWith('text/html'),
      () => false,
    );
    throw isReachable ? error : networkFailure(error);
  } finally {
    clearTimeout(timer);
  }
}

export const textRecognition: TextRecognition = {
  supported: true,

  async read(imageUri) {
    const recogniser = await loadRecogniser(await drawn(imageUri));
    try {
      const hasText = (await recogniser.column()).length > 0;
      const lines = hasText ? await recogniser.block() : [];
      return lines
        .filter(({ confidence }) => confidence >= LEAST_CONFIDENCE)
        .map(({ text, bbox: { x0, y0, x1, y1 } }) => ({
          text,
          corners: [
            { x: x0, y: y0 },
            { x: x1, y: y0 },
            { x: x1, y: y1 },
            { x: x0, y: y1 },
          ],
        }));
    } finally {
      await recogniser.end();
    }
  },
};
