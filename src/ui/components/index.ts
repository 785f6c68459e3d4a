export { AnimatedNumber } from './animated-number';
export { ProgressRing } from './progress-ring';
export { LEADING_SIZE, ROW_INSET } from './row-size';
export { Skeleton, SkeletonGroup } from './skeleton';
export { SkeletonCard, SkeletonField, SkeletonRow, SkeletonRows } from './skeleton-layouts';
export { Stat } from './stat';
