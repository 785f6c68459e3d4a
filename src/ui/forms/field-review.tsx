import { createContext, use, type ReactNode } from 'react';

/** The mark of a field whose value the app filled in by itself. */
export type FieldReview = {
  readonly needsReview: boolean;
  readonly confirmed: boolean;
  /** Nothing speaks against the value: the mark is there for who looks, and asks nobody to. */
  readonly quiet?: boolean;
  readonly onConfirm: () => void;
};

/** Where bound fields find their marks, and tell of edits. */
export interface FieldReviewSource {
  flag(field: string): FieldReview | undefined;
  edited(field: string): void;
}

const Source = createContext<FieldReviewSource | undefined>(undefined);

type Props = { review: FieldReviewSource; children?: ReactNode };

export function FormReviewProvider({ review, children }: Props) {
  return <Source value={review}>{children}</Source>;
}

export function useFieldReviewContext(): FieldReviewSource | undefined {
  return use(Source);
}
