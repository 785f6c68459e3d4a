import type { SampleSeed } from '@/domain';
import type { CreateSlice } from './slice';

export type SampleDataSlice = {
  /** What the demo added, until it is taken away again. */
  sampleSeed: SampleSeed | null;
};

export const createSampleDataSlice: CreateSlice<SampleDataSlice> = () => ({ sampleSeed: null });
