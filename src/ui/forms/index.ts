export { DateField, type DateFieldProps } from './date-field';
export { fieldArrayPath, type FieldBinding } from './field-binding';
export { FieldError } from './field-error';
export { FieldLabel } from './field-label';
export {
  FormReviewProvider,
  useFieldReviewContext,
  type FieldReview,
  type FieldReviewSource,
} from './field-review';
export { fieldStyles } from './field-styles';
export { FormDateField } from './form-date-field';
export { FormInlineMoneyField } from './form-inline-money-field';
export { formIssues, type FormIssue } from './form-issues';
export { FormMoneyField } from './form-money-field';
export { FormSwitch } from './form-switch';
export { FormTextField } from './form-text-field';
export { FormTokenField } from './form-token-field';
export type { ReviewEntries, ReviewEntry } from './review-flags';
export { TextField, type TextFieldProps } from './text-field';
export { TokenField, type TokenFieldHandle, type TokenFieldProps } from './token-field';
export { useFocusRing } from './use-focus-ring';
export { useFormField, type FormField } from './use-form-field';
export { useFormIssues } from './use-form-issues';
export { useFormReview, type ReviewFlags } from './use-form-review';
export { useSchemaForm } from './use-schema-form';
