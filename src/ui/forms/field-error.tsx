import { Text } from '@/platform/text';
import { fieldStyles } from './field-styles';

/** What is wrong with a field. A screen reader says it as it appears. */
export function FieldError({ error }: { error?: string }) {
  if (!error) return null;
  return (
    <Text accessibilityLiveRegion="polite" accessibilityRole="alert" style={fieldStyles.errorText}>
      {error}
    </Text>
  );
}
