/*
 * Replays short histories of the network through the reconnect decision and compares, look by
 * look, whether a reading is started. The state returned for one look goes into the next, so the
 * order of looks in a row matters.
 */
import { expect, test } from 'vitest';
import type { NetworkKind } from '../../network-kind';
import { decideOcrReconnect, INITIAL_OCR_RECONNECT_STATE } from './ocr-reconnect';

type Look = [kind: NetworkKind, nowMs: number, more?: { inFlight?: boolean; hasPending?: boolean }];

test.each<[string, Look[], boolean[]]>([
  ['the first look', [['metered', 0]], [false]],
  [
    'a way back to any network',
    [
      ['offline', 0],
      ['unknown', 1],
    ],
    [false, true],
  ],
  [
    'a better network',
    [
      ['metered', 0],
      ['unmetered', 1],
    ],
    [false, false],
  ],
  [
    'a network that comes and goes',
    [
      ['offline', 0],
      ['metered', 1],
      ['offline', 2],
      ['metered', 30_000],
      ['offline', 30_000],
      ['metered', 30_001],
    ],
    [false, true, false, false, false, true],
  ],
  [
    'a clock that was set back',
    [
      ['offline', 0],
      ['metered', 50_000],
      ['offline', 0],
      ['metered', 10_000],
    ],
    [false, true, false, true],
  ],
  [
    'a reading under way, and no look again after it',
    [
      ['offline', 0],
      ['metered', 1, { inFlight: true }],
      ['unmetered', 2],
    ],
    [false, false, false],
  ],
  [
    'nothing to read',
    [
      ['offline', 0],
      ['metered', 1, { hasPending: false }],
    ],
    [false, false],
  ],
])('%s', (_what, looks, fires) => {
  let state = INITIAL_OCR_RECONNECT_STATE;
  const fired = looks.map(([kind, nowMs, more]) => {
    // Unless a row says otherwise, photos wait and none is being read. The spread comes last so
    // that a row can override this.
    const event = { kind, nowMs, inFlight: false, hasPending: true, ...more };
    const decision = decideOcrReconnect(state, event);
    // After the firing at 1, a return at 30,000 is 29,999 ms later and too early; at 30,001 the
    // full 30,000 have passed.
    state = decision.state;
    return decision.fire;
  });
  expect(fired).toEqual(fires);
});
