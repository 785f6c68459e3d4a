import { colors } from '../theme/colors';
import { themedStyles } from '../theme/themed-styles';
import { radius, space } from '../theme/tokens';
import type { FieldReview } from './field-review';

/** What the boxes of all inputs share; also for search and select boxes that screens draw. */
export const fieldStyles = themedStyles(() => ({
  box: {
    minHeight: 48,
    paddingHorizontal: space.md,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.md,
    backgroundColor: colors.surface,
    fontSize: 16,
    color: colors.ink,
  },
  /** The thicker border takes its room from the padding, so that nothing moves. */
  focused: {
    paddingHorizontal: space.md - 1,
    borderWidth: 2,
    borderColor: colors.primary,
  },
  /** An input inside a box that its parent draws. */
  bare: {
    flex: 1,
    // A browser's input is some 20 letters wide by itself, more than a phone has room for.
    minWidth: 0,
    alignSelf: 'stretch',
    paddingHorizontal: 0,
    fontSize: 16,
    color: colors.ink,
  },
  flagged: { borderColor: colors.warn, backgroundColor: colors.warnSoft },
  marked: { paddingHorizontal: space.md - 1, borderWidth: 2, borderColor: colors.warnSoft },
  errorBorder: { borderColor: colors.danger },
  errorText: { fontSize: 13, color: colors.danger },
  pressed: { backgroundColor: colors.bg },
}));

const isMarked = (review: FieldReview | undefined) => !!review?.needsReview && !review.confirmed;
const isFlagged = (review: FieldReview | undefined) => isMarked(review) && !review?.quiet;

/** For what stands in an empty field: the usual grey is too pale on the ground of a flag. */
export function emptyTextColor(review: FieldReview | undefined): string {
  return isFlagged(review) ? colors.muted : colors.textTertiary;
}

/** Shows on the box of a value that the user should look at, or that is wrong. */
export function fieldMarks(review: FieldReview | undefined, error: string | undefined) {
  return [
    isMarked(review) && (review?.quiet ? fieldStyles.marked : fieldStyles.flagged),
    !!error && fieldStyles.errorBorder,
  ];
}
