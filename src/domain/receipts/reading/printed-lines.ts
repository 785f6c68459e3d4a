type Point = { readonly x: number; readonly y: number };

/** A piece of text on a photo, with its corners from the start of its upper edge around. */
type PrintedPiece = { readonly text: string; readonly corners: readonly Point[] };

/** A piece on a photo turned so that the text runs from left to right. */
type Placed = { text: string; start: Point; end: Point; height: number };

const ORIGIN: Point = { x: 0, y: 0 };

/** How far beside a line's direction its next piece may stand, in heights of a letter. */
const OFF_LINE = 0.5;
/** A piece this many times as long as it is high shows in which direction its line goes on. */
const LONG = 3;

/**
 * The text of a receipt in the lines in which it was printed. Recognisers give a label and its
 * amount as two pieces when there is a gap between them, and often all labels before all amounts.
 */
export function printedLines(pieces: readonly PrintedPiece[]): string[] {
  const tilt = tiltOf(pieces);
  const fromTheLeft = pieces
    .filter(({ text }) => text.trim() !== '')
    .map((piece) => placed(piece, tilt))
    .sort((a, b) => a.start.x - b.start.x);

  const lines: Placed[][] = [];
  for (const piece of fromTheLeft) {
    const nearest = lines
      .map((line) => ({ line, distance: distanceFrom(line, piece) }))
      .reduce((near, next) => (next.distance < near.distance ? next : near), NONE);
    if (nearest.distance <= OFF_LINE) nearest.line.push(piece);
    else lines.push([piece]);
  }
  return lines
    .sort(([a], [b]) => (a?.start.y ?? 0) - (b?.start.y ?? 0))
    .map((line) => line.map(({ text }) => text).join(' '));
}

const NONE: { line: Placed[]; distance: number } = { line: [], distance: Infinity };

/** How far a piece stands from where the line leads to, in heights of a letter. */
function distanceFrom(line: readonly Placed[], piece: Placed): number {
  const last = line.at(-1);
  const height = Math.min(last?.height ?? 0, piece.height);
  if (!last || height === 0 || piece.start.x < last.end.x - height / 2) return Infinity;
  // Paper bends, and a photo from the side makes lines run apart: each has a direction of its own.
  const length = last.end.x - last.start.x;
  const slope = length >= LONG * last.height ? (last.end.y - last.start.y) / length : 0;
  const leadsTo = last.end.y + slope * (piece.start.x - last.end.x);
  return Math.abs(piece.start.y - leadsTo) / height;
}

/** The direction in which the text of the photo runs, in radians: that of the longest piece. */
function tiltOf(pieces: readonly PrintedPiece[]): number {
  let longest = { length: 0, tilt: 0 };
  for (const { corners } of pieces) {
    const [from = ORIGIN, to = ORIGIN] = corners;
    const length = Math.hypot(to.x - from.x, to.y - from.y);
    if (length > longest.length) {
      longest = { length, tilt: Math.atan2(to.y - from.y, to.x - from.x) };
    }
  }
  return longest.tilt;
}

function placed({ text, corners }: PrintedPiece, tilt: number): Placed {
  const turned = ({ x, y }: Point): Point => ({
    x: x * Math.cos(tilt) + y * Math.sin(tilt),
    y: y * Math.cos(tilt) - x * Math.sin(tilt),
  });
  const between = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });
  const [topStart = ORIGIN, topEnd = ORIGIN, bottomEnd = ORIGIN, bottomStart = ORIGIN] = corners;
  return {
    text: text.trim(),
    start: turned(between(topStart, bottomStart)),
    end: turned(between(topEnd, bottomEnd)),
    height: Math.hypot(bottomStart.x - topStart.x, bottomStart.y - topStart.y),
  };
}
