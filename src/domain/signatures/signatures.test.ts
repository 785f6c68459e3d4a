/*
 * Follows a drawn signature from the touch to the image. Touches become points on a grid 1000
 * units wide, a reducer gathers them into strokes, and fitting thins the strokes and limits their
 * number before they are written as SVG. The tests run on plain values and need no drawing
 * surface.
 */
import { expect, test } from 'vitest';
import type { SignaturePoint, SignatureStroke } from '../records/drawn-signature';
import { capSignatureStrokes, drawnSignatureFrom, simplifyStroke } from './fit-signature';
import {
  signatureGridHeight,
  signaturePadReducer,
  signaturePadState,
  toSignaturePoint,
  type SignaturePadAction,
} from './signature-pad';
import { signaturePath, signatureSvg } from './signature-svg';

const LINE: SignatureStroke = [
  [100, 100],
  [400, 200],
];
const DOT: SignatureStroke = [[50, 50]];
const PAD = { width: 320, height: 160 };

// The height follows the pad's shape: 160 / 360 * 1000 gives 444. A pad 100 wide would come to
// 1600 and stops at 1000, and one without width gets 100.
test.each([
  [{ width: 320, height: 160 }, 500],
  [{ width: 360, height: 160 }, 444],
  [{ width: 100, height: 160 }, 1000],
  [{ width: 0, height: 160 }, 100],
])('a pad of %j draws on a grid %d high', (pad, height) => {
  expect(signatureGridHeight(pad)).toBe(height);
});

// Without a height the pad's own grid counts, so 160 of 320 across is 500. NaN becomes 0, and a
// touch outside the pad lands on the nearest edge.
test.each<[touch: [number, number], pad: typeof PAD, height: number | undefined, SignaturePoint]>([
  [[160, 80], PAD, undefined, [500, 250]],
  [[400, -5], PAD, undefined, [1000, 0]],
  [[Number.NaN, 80], PAD, undefined, [0, 250]],
  [[10, 10], { width: 0, height: 160 }, undefined, [0, 0]],
  // Half as high as the pad, the drawing is shown between a quarter and three quarters of it.
  [[160, 40], PAD, 250, [500, 0]],
  [[160, 120], PAD, 250, [500, 250]],
  // Twice as high, it fills the pad's height and the middle half of its width.
  [[80, 160], PAD, 1000, [0, 1000]],
])('a touch at %j of %j is on a drawing %s high at %j', ([x, y], pad, height, point) => {
  expect(toSignaturePoint({ x, y }, pad, height)).toEqual(point);
});

test('a pad keeps the height with which its first stroke began', () => {
  const draw = (height: number, ...points: SignaturePoint[]): SignaturePadAction[] => [
    { type: 'begin', point: points[0]!, height },
    ...points.slice(1).map((point) => ({ type: 'move' as const, point })),
    { type: 'end' },
  ];
  // The pad starts out 100 high, which must give way to the 500 of the first stroke.
  const after = (actions: SignaturePadAction[], from = signaturePadState(undefined, 100)) =>
    actions.reduce(signaturePadReducer, from);

  // The second point is less than 3 units from the first.
  const first = after([{ type: 'move', point: [9, 9] }, ...draw(500, [0, 0], [2, 2], [3, 0])]);
  expect(first).toEqual({
    strokes: [
      [
        [0, 0],
        [3, 0],
      ],
    ],
    live: [],
    height: 500,
  });
  const second = after(draw(300, [5, 5]), first);
  expect(second).toMatchObject({ strokes: [{}, [[5, 5]]], height: 500 });
  // There are two strokes to undo, so the third undo must change nothing.
  const empty = after([{ type: 'undo' }, { type: 'undo' }, { type: 'undo' }], second);
  expect(empty).toEqual({ strokes: [], live: [], height: 500 });
  expect(after(draw(300, [5, 5]), after([{ type: 'clear' }], second)).height).toBe(300);
});

// prettier-ignore
test.each<[what: string, SignatureStroke, left: number]>([
  ['a point half a unit aside goes', [[0, 0], [500, 0.5], [1000, 0]], 2],
  ['one that is farther stays', [[0, 0], [500, 0.6], [1000, 0]], 3],
  ['a bar drawn out and back keeps its length', [[100, 50], [400, 50], [110, 50]], 3],
  ['so does one that ends where it began', [[100, 50], [400, 50], [100, 50]], 3],
])('%s', (_what, stroke, left) => {
  // The turn of the bar lies on the endless line through its ends, at distance 0. It stays only if
  // distance is measured to the stretch between them: 400 is 290 beyond the end at 110.
  expect(simplifyStroke(stroke, 0.5)).toHaveLength(left);
});

test('a long drawing is thinned until it fits', () => {
  const scribble = Array.from({ length: 2000 }, (_, i): SignaturePoint => [
    Math.round(500 + i * 0.2 * Math.cos(i / 9)),
    Math.round(250 + i * 0.1 * Math.sin(i / 9)),
  ]);
  // Of 47 strokes 40 may stay, with 800 points among them. Lines of two points have nothing to
  // spare, so the scribble must give up most of its 2000.
  const signature = drawnSignatureFrom([scribble, ...Array(45).fill(LINE), []], 499.6);
  if (!signature.ok) throw new Error(signature.error);
  const { height, strokes } = signature.value;
  expect(height).toBe(500);
  expect(strokes).toHaveLength(40);
  expect(strokes.flat().length).toBeLessThanOrEqual(800);
  expect(strokes[0]!.length).toBeGreaterThan(100);
  expect(capSignatureStrokes([[[-5, 900.4]]], 500)).toEqual([[[0, 500]]]);
});

test('only what has ink is a signature', () => {
  const unsigned = { ok: false, error: 'Draw a signature to sign.' };
  expect(drawnSignatureFrom([], 500)).toEqual(unsigned);
  expect(drawnSignatureFrom([DOT, DOT], 500)).toEqual(unsigned);
  expect(drawnSignatureFrom([DOT, LINE], 500)).toMatchObject({ ok: true });
});

test('the image draws dots and lines, in a colour that is one', () => {
  // A move alone paints nothing in SVG, so a dot gets a line one unit long. A stroke without
  // points leaves no trace in the path.
  expect(signaturePath([DOT, [], LINE])).toBe('M50 50h1M100 100L400 200');
  // The quote in this text would end the stroke attribute, so a default colour takes its place.
  const svg = signatureSvg({ height: 500, strokes: [LINE] }, '"/><script>');
  expect(svg).toContain('viewBox="0 0 1000 500"');
  expect(svg).toContain('stroke="#101828"');
  expect(signatureSvg({ height: 500, strokes: [LINE] }, '#0B6e64')).toContain('stroke="#0B6e64"');
});
