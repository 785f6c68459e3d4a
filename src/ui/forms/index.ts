export { CategoryMultiPicker } from './category-multi-picker';
export { CategoryPicker, type CategoryPickerProps } from './category-picker';
export { ClassificationPicker, type ClassificationPickerProps } from './classification-picker';
export { CurrencyPicker, type CurrencyPickerProps } from './currency-picker';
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
export { FormChoiceChips, FormMultiChips, FormSegmented } from './form-choices';
export { FormDateField } from './form-date-field';
export { FormInlineMoneyField } from './form-inline-money-field';
export { formIssues, type FormIssue } from './form-issues';
export { FormMoneyField } from './form-money-field';
export { FormCategoryPicker, FormClassificationPicker, FormCurrencyPicker } from './form-pickers';
export { FormSwitch } from './form-switch';
export { FormTextField } from './form-text-field';
export { FormTokenField } from './form-token-field';
export { numberText, parseNumberText } from './number-text';
export {
  hoursFromText,
  onboardingRulesFormDefaults,
  onboardingRulesFormSchema,
  type OnboardingRulesForm,
} from './onboarding-rules-form';
export { PickerField, type PickerFieldProps } from './picker-field';
export type { ReviewEntries, ReviewEntry } from './review-flags';
export { shiftFilterFormDefaults, shiftFilterFormSchema } from './shift-filter-form';
export { SIGN_IN_FORM_DEFAULTS, signInFormSchema } from './sign-in-form';
export { TextField, type TextFieldProps } from './text-field';
export { TokenField, type TokenFieldHandle, type TokenFieldProps } from './token-field';
export { useFocusRing } from './use-focus-ring';
export { useFormField, type FormField } from './use-form-field';
export { useFormIssues } from './use-form-issues';
export { useFormReview, type ReviewFlags } from './use-form-review';
export { useSchemaForm } from './use-schema-form';
export { useCategoryShortlist, useCurrencyShortlist } from './use-shortlists';
