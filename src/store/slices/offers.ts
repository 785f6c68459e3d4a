/*
 * Gives the store an empty list of offers, without actions.
 */
import type { Offer } from '@/domain';
import type { CreateSlice } from './slice';

export type OffersSlice = {
  offers: Offer[];
};

export const createOffersSlice: CreateSlice<OffersSlice> = () => ({ offers: [] });
