/*
 * Checks that printedLines puts labels and amounts back on one line however the receipt was
 * photographed. One flat layout is bent by a function into the corners a recogniser would give,
 * and each bend must yield the same lines. A second test covers pieces that overlap, are blank or
 * have no corners.
 */
import { expect, test } from 'vitest';
import { printedLines } from './printed-lines';

type Print = readonly [text: string, x: number, y: number, width: number];

/** As recognisers give it: all that stands at the left, then the amounts at the right. */
const RECEIPT: readonly Print[] = [
  ['SHELL OIL 5743', 180, 0, 260],
  ['Unleaded', 0, 80, 150],
  ['Sales tax', 0, 120, 160],
  ['TOTAL', 0, 160, 90],
  ['Thank you', 200, 220, 170],
  ['41.02', 560, 80, 90],
  ['3.00', 575, 120, 75],
  ['44.02', 560, 160, 90],
];
const LINES = ['SHELL OIL 5743', 'Unleaded 41.02', 'Sales tax 3.00', 'TOTAL 44.02', 'Thank you'];

type Bend = (x: number, y: number) => { x: number; y: number };
const turnedBy =
  (degrees: number): Bend =>
  (x, y) => {
    const angle = (degrees * Math.PI) / 180;
    return {
      x: Math.round(x * Math.cos(angle) - y * Math.sin(angle)),
      y: Math.round(x * Math.sin(angle) + y * Math.cos(angle)),
    };
  };

/**
 * Corners go around from the upper left, since printedLines takes the direction from the first two
 * and the height from the first and last.
 */
const photo = (bend: Bend) =>
  RECEIPT.map(([text, x, y, width]) => ({
    text,
    corners: [bend(x, y), bend(x + width, y), bend(x + width, y + 28), bend(x, y + 28)],
  }));

// In the last case, the amount beside TOTAL starts about 20 above the end of its label, more than
// half its height of 24. Only the label's own slope leads to it.
test.each<[string, Bend]>([
  ['held straight', turnedBy(0)],
  ['a little askew', turnedBy(-4)],
  ['lying on its side', turnedBy(90)],
  ['upside down', turnedBy(178)],
  // The lower lines rise towards the right, the upper ones don't.
  ['from the side', (x, y) => ({ x, y: Math.round(y - (x * y) / 4000) })],
])('labels find their amounts on a receipt photographed %s', (_how, bend) => {
  expect(printedLines(photo(bend))).toEqual(LINES);
});

test('pieces above each other stay apart, and blank ones count for nothing', () => {
  const corners = [
    { x: 0, y: 0 },
    { x: 90, y: 0 },
    { x: 90, y: 28 },
    { x: 0, y: 28 },
  ];
  // Ten lower, the two overlap, but neither starts past the other's end, so they can't share a
  // line.
  const lower = corners.map(({ x, y }) => ({ x, y: y + 10 }));
  expect(
    printedLines([
      { text: 'TOTAL\n', corners: lower },
      { text: ' ', corners },
      { text: 'Tip', corners },
      { text: 'without a place', corners: [] },
    ]),
  ).toEqual(expect.arrayContaining(['Tip', 'TOTAL', 'without a place']));
  expect(printedLines([])).toEqual([]);
});
