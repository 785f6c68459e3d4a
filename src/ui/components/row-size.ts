import { space } from '../theme/tokens';

/** The side of the tile that leads a list row: an icon, a date or a status. */
export const LEADING_SIZE = 40;

/** The space at the sides of a list row; what stands around rows lines up with it. */
export const ROW_INSET = space.md;

/** How a list row places what is in it. */
export const ROW_LAYOUT = {
  flexDirection: 'row',
  alignItems: 'center',
  gap: space.md,
  paddingVertical: space.md,
  paddingHorizontal: ROW_INSET,
} as const;
