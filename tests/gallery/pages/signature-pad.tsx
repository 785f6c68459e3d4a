/*
 * Binds two signature pads to one form and prints each value as JSON, so the strokes held by the
 * form can be read off the page. One pad starts empty; the other starts with a ready drawing in a
 * box 200 wide. `SignatureImage` takes that drawing from the constant, not the form, so changes on
 * the pad don't reach it. The empty view at the end adds height to scroll.
 */
import { useForm, useWatch } from 'react-hook-form';
import { ScrollView, View } from 'react-native';
import type { DrawnSignature } from '@/domain/records/drawn-signature';
import { Text } from '@/platform/text';
import { SignatureImage } from '@/ui/components/signature-image';
import { FormSignaturePad } from '@/ui/forms/form-signature-pad';
import { type } from '@/ui/theme/text-styles';
import { space } from '@/ui/theme/tokens';

/** Drawn on a pad that was half as high as it was wide. */
// prettier-ignore
const EARLIER: DrawnSignature = {
  height: 500,
  strokes: [
    [[80, 330], [150, 120], [210, 330], [270, 140], [330, 330], [410, 250]],
    [[440, 330], [500, 210], [560, 330], [640, 230], [700, 320], [900, 290]],
  ],
};

type Values = { signature: DrawnSignature | undefined; earlier: DrawnSignature | undefined };

export default function SignaturePadPage() {
  const { control } = useForm<Values>({
    defaultValues: { signature: undefined, earlier: EARLIER },
  });
  // Subscribes the page to the form, so the printed values follow the pads. An unset value is
  // printed as `null`, since `JSON.stringify(undefined)` gives no text at all.
  const values = useWatch({ control });
  return (
    <ScrollView testID="page" contentContainerStyle={{ gap: space.lg, padding: space.lg }}>
      <FormSignaturePad
        control={control}
        name="signature"
        accessibilityLabel="Approver signature pad"
      />
      <Text style={type.small} testID="drawn">
        {JSON.stringify(values.signature ?? null)}
      </Text>
      <View style={{ width: 200 }}>
        <FormSignaturePad control={control} name="earlier" accessibilityLabel="Earlier signature" />
      </View>
      <Text style={type.small} testID="earlier">
        {JSON.stringify(values.earlier ?? null)}
      </Text>
      <SignatureImage signature={EARLIER} accessibilityLabel="Signature of Ada Lindqvist" />
      <View style={{ height: 900 }} />
    </ScrollView>
  );
}
