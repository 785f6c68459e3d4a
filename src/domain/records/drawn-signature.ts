import { z } from 'zod';
import { storedObject } from '../values/stored-object';

/** A signature lies on a grid of this width; its height follows the shape of the pad. */
export const SIGNATURE_GRID_WIDTH = 1000;
export const SIGNATURE_MIN_HEIGHT = 100;
export const SIGNATURE_MAX_HEIGHT = 1000;
export const SIGNATURE_MAX_STROKES = 40;
/** Over all strokes together. */
export const SIGNATURE_MAX_POINTS = 800;

const NOTHING_DRAWN = 'Draw a signature to sign.';

const CoordinateSchema = z.int().min(0).max(SIGNATURE_GRID_WIDTH);

/** [x, y] from the upper left corner, in units of the grid. */
export const SignaturePointSchema = z.tuple([CoordinateSchema, CoordinateSchema]);
export type SignaturePoint = z.infer<typeof SignaturePointSchema>;

/** What one touch drew, from finger down to finger up. */
export const SignatureStrokeSchema = z.array(SignaturePointSchema).min(1).max(SIGNATURE_MAX_POINTS);
export type SignatureStroke = z.infer<typeof SignatureStrokeSchema>;

/** A signature drawn with one finger on the phone. */
export const DrawnSignatureSchema = storedObject({
  height: z.int().min(SIGNATURE_MIN_HEIGHT).max(SIGNATURE_MAX_HEIGHT),
  strokes: z.array(SignatureStrokeSchema).min(1, NOTHING_DRAWN).max(SIGNATURE_MAX_STROKES),
})
  .refine(
    ({ height, strokes }) => strokes.every((stroke) => stroke.every(([, y]) => y <= height)),
    {
      path: ['strokes'],
      error: 'A point is outside the pad.',
    },
  )
  .refine(
    ({ strokes }) =>
      strokes.reduce((points, stroke) => points + stroke.length, 0) <= SIGNATURE_MAX_POINTS,
    { path: ['strokes'], error: 'The signature has too many points.' },
  )
  .refine(({ strokes }) => strokes.some(hasInk), { path: ['strokes'], error: NOTHING_DRAWN });
export type DrawnSignature = z.infer<typeof DrawnSignatureSchema>;

/** A mere touch leaves no line. */
function hasInk([first, ...rest]: SignatureStroke): boolean {
  return rest.some(([x, y]) => x !== first?.[0] || y !== first[1]);
}
