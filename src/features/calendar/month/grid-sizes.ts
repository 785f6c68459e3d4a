import { useMemo } from 'react';
import type { SpanSegment } from '@/domain/shifts/calendar-spans';
import { clamp } from '@/domain/values/clamp';
import { GLYPH_MAX_SCALE, LANE_TEXT_MAX_SCALE } from '@/ui/theme/text-scale';
import { useLayoutScale } from '@/ui/theme/use-text-scale';

/** More bars than these in one week are only counted. */
export const MAX_LANES = 3;
export const LANE_GAP = 2;
/** Above and below the number of a day. */
export const NUMBER_MARGIN = 2;
/** The font size of the codes on the bars. */
export const CODE_SIZE = 12;

export type GridSizes = {
  /** The circle around the number of a day. */
  readonly number: number;
  readonly lane: number;
  readonly glyph: number;
  /** How large the codes on the bars show. */
  readonly code: number;
};

/** The day numbers may grow more than the codes, whose bars are as narrow as a day. */
export function useGridSizes(): GridSizes {
  const scale = useLayoutScale();
  return useMemo(() => {
    const laneScale = Math.min(scale, LANE_TEXT_MAX_SCALE);
    return {
      number: Math.round(30 + (Math.min(scale, GLYPH_MAX_SCALE) - 1) * 16),
      lane: Math.round(18 * laneScale),
      glyph: Math.round(10 * laneScale),
      code: CODE_SIZE * laneScale,
    };
  }, [scale]);
}

/** How far below the top of its week a bar lies. */
export function laneTop({ number, lane }: GridSizes, index: number): number {
  return number + 2 * NUMBER_MARGIN + index * (lane + LANE_GAP);
}

/** How many rows of bars a week needs. */
export function laneCount(days: readonly (readonly SpanSegment[])[]): number {
  const lanes = days.flatMap((segments) => segments.map(({ span }) => span.lane + 1));
  return clamp(Math.max(1, ...lanes), 1, MAX_LANES);
}
