import { z } from 'zod';
import { NetworkKindSchema } from '../../network-kind';

/** What the decision remembers from one look at the network to the next. */
export const OcrReconnectStateSchema = z.object({
  lastKind: NetworkKindSchema.nullable(),
  /** When it last started a reading of the waiting photos. */
  lastFiredAtMs: z.number().nullable(),
});
export type OcrReconnectState = z.infer<typeof OcrReconnectStateSchema>;

export const INITIAL_OCR_RECONNECT_STATE: OcrReconnectState = {
  lastKind: null,
  lastFiredAtMs: null,
};

/** One look at the network and at the photos that wait to be read. */
export const OcrReconnectEventSchema = z.object({
  kind: NetworkKindSchema,
  nowMs: z.number(),
  /** Photos are being read right now. */
  inFlight: z.boolean(),
  hasPending: z.boolean(),
});
export type OcrReconnectEvent = z.infer<typeof OcrReconnectEventSchema>;

/** A network that comes and goes must not start one reading after the other. */
export const OCR_RECONNECT_DEBOUNCE_MS = 30_000;

/** Whether the waiting photos should be read now, because the phone is online again. */
export function decideOcrReconnect(
  { lastKind, lastFiredAtMs }: OcrReconnectState,
  { kind, nowMs, inFlight, hasPending }: OcrReconnectEvent,
): { fire: boolean; state: OcrReconnectState } {
  const isBack = lastKind === 'offline' && kind !== 'offline';
  // Without its sign, a clock that was set back delays nothing for long.
  const sinceLast = lastFiredAtMs === null ? Infinity : Math.abs(nowMs - lastFiredAtMs);
  const fire = isBack && hasPending && !inFlight && sinceLast >= OCR_RECONNECT_DEBOUNCE_MS;
  return { fire, state: { lastKind: kind, lastFiredAtMs: fire ? nowMs : lastFiredAtMs } };
}
