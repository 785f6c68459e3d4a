import {
  DrawnSignatureSchema,
  SIGNATURE_GRID_WIDTH,
  SIGNATURE_MAX_HEIGHT,
  SIGNATURE_MAX_POINTS,
  SIGNATURE_MAX_STROKES,
  SIGNATURE_MIN_HEIGHT,
  type DrawnSignature,
  type SignaturePoint,
  type SignatureStroke,
} from '../records/drawn-signature';
import { clamp } from '../values/clamp';
import { err, ok, type Result } from '../values/result';

// A drawing becomes a signature that is small enough to be stored and printed: points that hardly
// change a line are left out, more of them the more there are.

/** With every point of the grid this far off, only the ends of each stroke are left. */
const COARSEST_TOLERANCE = 2000;

/** What was drawn as a signature, or what the user has to do. */
export function drawnSignatureFrom(
  strokes: readonly SignatureStroke[],
  height: number,
): Result<DrawnSignature> {
  const drawing = { height: gridHeight(height), strokes: capSignatureStrokes(strokes, height) };
  const signature = DrawnSignatureSchema.safeParse(drawing);
  return signature.success
    ? ok(signature.data)
    : err(signature.error.issues[0]?.message || 'Draw a signature to sign.');
}

export function gridHeight(height: number): number {
  return clamp(Math.round(height), SIGNATURE_MIN_HEIGHT, SIGNATURE_MAX_HEIGHT);
}

/** The strokes on their grid, with no more of them and of their points than a signature may have. */
export function capSignatureStrokes(
  strokes: readonly SignatureStroke[],
  height: number,
): SignatureStroke[] {
  const onGrid = strokes
    .filter((stroke) => stroke.length > 0)
    .slice(0, SIGNATURE_MAX_STROKES)
    .map((stroke) =>
      stroke.map(([x, y]): SignaturePoint => [
        clamp(Math.round(x), 0, SIGNATURE_GRID_WIDTH),
        clamp(Math.round(y), 0, gridHeight(height)),
      ]),
    );
  for (let tolerance = 0.5; ; tolerance *= 2) {
    const thinned = onGrid.map((stroke) => simplifyStroke(stroke, tolerance));
    const points = thinned.reduce((count, stroke) => count + stroke.length, 0);
    if (points <= SIGNATURE_MAX_POINTS || tolerance > COARSEST_TOLERANCE) return thinned;
  }
}

/** The points without which a stroke would run elsewhere by more than the tolerance. */
export function simplifyStroke(stroke: SignatureStroke, tolerance: number): SignatureStroke {
  const kept = new Set([0, stroke.length - 1]);
  const spans: [from: number, to: number][] = [[0, stroke.length - 1]];
  for (let span = spans.pop(); span; span = spans.pop()) {
    const [from, to] = span;
    let farthest = 0;
    let distance = tolerance;
    for (let point = from + 1; point < to; point += 1) {
      const away = distanceFromLine(stroke[point]!, stroke[from]!, stroke[to]!);
      if (away > distance) [farthest, distance] = [point, away];
    }
    if (farthest === 0) continue;
    kept.add(farthest);
    spans.push([from, farthest], [farthest, to]);
  }
  return stroke.filter((_, point) => kept.has(point));
}

/** From the line between two points, which ends there: a pen may run out beyond and come back. */
function distanceFromLine(
  [x, y]: SignaturePoint,
  [fromX, fromY]: SignaturePoint,
  [toX, toY]: SignaturePoint,
): number {
  const [width, height] = [toX - fromX, toY - fromY];
  const square = width ** 2 + height ** 2;
  const along = square && clamp(((x - fromX) * width + (y - fromY) * height) / square, 0, 1);
  return Math.hypot(x - fromX - along * width, y - fromY - along * height);
}
