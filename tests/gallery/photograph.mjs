// Pictures of gallery pages, light and dark, at standard and at large text:
//   node tests/gallery/photograph.mjs PAGE [PAGE ...] [--width 390] [--height 844] [--out FOLDER]
import { option, takePictures } from '../pictures.mjs';

const words = process.argv.slice(2);
const out = option(words, 'out', '.cache/pictures');
const width = option(words, 'width', '390');
const height = option(words, 'height', '844');
if (words.length === 0) {
  console.error('Name at least one page of tests/gallery/pages.');
  process.exit(2);
}
await takePictures(
  'gallery',
  words.map((page) => `/${page}`),
  { out, width, height },
);
