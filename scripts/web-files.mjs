import { copyFileSync, mkdirSync } from 'node:fs';
import { basename, join } from 'node:path';

const FOLDER = '.cache/web-files';

/** What reads the text of photos in a browser, by the packages that carry it. */
const TEXT_RECOGNITION = [
  'tesseract.js/dist/worker.min.js',
  // Of the core's forms, the one for browsers that can run the rest of the app.
  'tesseract.js-core/tesseract-core-simd-lstm.wasm.js',
  '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz',
];

/**
 * Gathers the files that the web app loads beside its own code, and gives the setting under which
 * Expo serves them and puts them into a build.
 */
export function gatherWebFiles() {
  const folder = join(FOLDER, 'text-recognition');
  mkdirSync(folder, { recursive: true });
  for (const file of TEXT_RECOGNITION) {
    copyFileSync(join('node_modules', file), join(folder, basename(file)));
  }
  return { EXPO_PUBLIC_FOLDER: FOLDER };
}
