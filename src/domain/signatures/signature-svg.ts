import {
  SIGNATURE_GRID_WIDTH,
  type DrawnSignature,
  type SignatureStroke,
} from '../records/drawn-signature';

/** In units of the grid, on the pad as in print. */
export const SIGNATURE_STROKE_WIDTH = 8;

const DEFAULT_INK = '#101828';

/** The strokes as path data; a mere touch becomes a dot. */
export function signaturePath(strokes: readonly SignatureStroke[]): string {
  return strokes
    .map((stroke) => {
      const path = stroke.map(([x, y], point) => `${point === 0 ? 'M' : 'L'}${x} ${y}`).join('');
      return stroke.length === 1 ? `${path}h1` : path;
    })
    .join('');
}

/** An image as wide as what holds it. */
export function signatureSvg({ strokes, height }: DrawnSignature, ink = DEFAULT_INK): string {
  const stroke = /^#[\da-f]{3,8}$/i.test(ink) ? ink : DEFAULT_INK;
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" class="signature" width="100%" viewBox="0 0 ${SIGNATURE_GRID_WIDTH} ${height}" role="img" aria-label="Drawn signature">`,
    `<path d="${signaturePath(strokes)}" fill="none" stroke="${stroke}" stroke-width="${SIGNATURE_STROKE_WIDTH}" stroke-linecap="round" stroke-linejoin="round"/>`,
    '</svg>',
  ].join('');
}
