/*
 * Lays out the profile page in three sections: specialty and credentials, billing identity, and
 * tax home. Only the billing identity belongs to the form created here, and the Save button in the
 * footer acts on that form. The other settings are separate components that get no form control
 * from this page, and the link rows lead to pages with further details.
 */
import { StyleSheet, View } from 'react-native';
import { pathTo } from '@/domain/paths';
import { Button } from '@/ui/components/button';
import { Screen } from '@/ui/components/screen';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { space } from '@/ui/theme/tokens';
import { SpecialtySetting } from '../availability/specialty-setting';
import { CredentialsSettingRow } from '../credentials/credentials-setting-row';
import {
  BILLING_IDENTITY_NOTE,
  BillingIdentityFields,
  useBillingIdentityForm,
} from '../invoices/billing-identity-form';
import { TaxHomeSetting } from '../tax-home/tax-home-setting';

/** Who the user is: on invoices and for taxes. The tax home saves itself. */
export function ProfileScreen() {
  // `control` ties the fields in the second section to this form, and `save` must come from the
  // same call, or the button would save a form that nobody filled in.
  const { control, save } = useBillingIdentityForm('Profile saved');
  return (
    <Screen footer={<Button label="Save" haptic="success" onPress={save} />}>
      <Section title="About you">
        <View style={styles.fields}>
          <SpecialtySetting />
        </View>
        <CredentialsSettingRow />
      </Section>
      <Section title="Name, contact and invoice details" footer={BILLING_IDENTITY_NOTE}>
        <View style={styles.fields}>
          <BillingIdentityFields control={control} />
        </View>
        <SectionRow
          label="Payer billing"
          detail="Each payer's billing email and invoice numbering"
          href={pathTo('billing', 'details')}
        />
      </Section>
      <Section
        title="Tax home"
        footer="Assignments at hospitals in another state count as away from your tax home in the work-by-state report. You can mark an assignment manually; distance is not checked."
      >
        <View style={styles.fields}>
          <TaxHomeSetting />
        </View>
        <SectionRow
          label="Tax-home status and evidence"
          detail="One-year rule, questionnaire and documents"
          href={pathTo('tax-home')}
        />
      </Section>
    </Screen>
  );
}

/**
 * Spaces and pads the input fields only. The rows stand outside these views and so don't get this
 * padding.
 */
const styles = StyleSheet.create({ fields: { gap: space.lg, padding: space.lg } });
