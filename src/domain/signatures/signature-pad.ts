import {
  SIGNATURE_GRID_WIDTH,
  SIGNATURE_MIN_HEIGHT,
  type DrawnSignature,
  type SignaturePoint,
  type SignatureStroke,
} from '../records/drawn-signature';
import { clamp } from '../values/clamp';
import { assertNever } from '../values/result';
import { gridHeight } from './fit-signature';

// What touches on a pad draw. The height of a drawing is that of the pad on which it was begun; on a
// pad of another shape it is shown as large as it fits, in the middle.

/** A pad's size on the screen. */
export type PadSize = { width: number; height: number };

/** A new point of a stroke lies at least this far from the last one. */
export const SIGNATURE_MIN_POINT_DISTANCE = 3;

export type SignaturePadState = {
  /** The finished ones. */
  strokes: SignatureStroke[];
  /** What is being drawn; empty while nothing touches the pad. */
  live: SignatureStroke;
  /** Of the grid. */
  height: number;
};

export type SignaturePadAction =
  | { type: 'begin'; point: SignaturePoint; height: number }
  | { type: 'move'; point: SignaturePoint }
  | { type: 'end' | 'undo' | 'clear' };

export function signaturePadState(
  signature: DrawnSignature | undefined,
  height: number,
): SignaturePadState {
  const strokes = (signature?.strokes ?? []).map((stroke) => [...stroke]);
  return { strokes, live: [], height: signature?.height ?? height };
}

export function signaturePadReducer(
  state: SignaturePadState,
  action: SignaturePadAction,
): SignaturePadState {
  const { strokes, live } = state;
  switch (action.type) {
    case 'begin':
      return {
        strokes,
        live: [action.point],
        height: strokes.length > 0 ? state.height : action.height,
      };
    case 'move':
      return live.length > 0 ? { ...state, live: appendSignaturePoint(live, action.point) } : state;
    case 'end':
      return live.length > 0 ? { ...state, strokes: [...strokes, live], live: [] } : state;
    case 'undo':
      return { ...state, strokes: strokes.slice(0, -1), live: [] };
    case 'clear':
      return { ...state, strokes: [], live: [] };
    default:
      return assertNever(action, `Unhandled signature pad action ${JSON.stringify(action)}`);
  }
}

export function appendSignaturePoint(
  stroke: SignatureStroke,
  point: SignaturePoint,
): SignatureStroke {
  const last = stroke.at(-1);
  const isNear =
    last && Math.hypot(point[0] - last[0], point[1] - last[1]) < SIGNATURE_MIN_POINT_DISTANCE;
  return isNear ? [...stroke] : [...stroke, point];
}

/** The height of the grid on which a pad draws, once it is measured. */
export function signatureGridHeight({ width, height }: PadSize): number {
  return width > 0 ? gridHeight((SIGNATURE_GRID_WIDTH * height) / width) : SIGNATURE_MIN_HEIGHT;
}

/**
 * Where a touch lies on a drawing of the given height, which may have been begun on a pad of
 * another shape. What runs past an edge is held there.
 */
export function toSignaturePoint(
  { x, y }: { x: number; y: number },
  pad: PadSize,
  height = signatureGridHeight(pad),
): SignaturePoint {
  const scale = Math.min(pad.width / SIGNATURE_GRID_WIDTH, pad.height / height);
  const onGrid = (position: number, padLength: number, gridLength: number) => {
    const margin = (padLength - gridLength * scale) / 2;
    const units = scale > 0 && Number.isFinite(position) ? (position - margin) / scale : 0;
    return clamp(Math.round(units), 0, gridLength);
  };
  return [onGrid(x, pad.width, SIGNATURE_GRID_WIDTH), onGrid(y, pad.height, height)];
}
