/*
 * Renders the section for taxes and currency. The tax home is only shown here and is edited on the
 * linked screens, while the hours-of-service switch writes to the store directly and the currency
 * picker brings its own access to it.
 */
import { pathTo } from '@/domain/paths';
import { taxHomeLabel } from '@/domain/tax/away-from-tax-home';
import { useStore } from '@/store/store';
import { Section } from '@/ui/components/section';
import { SectionRow } from '@/ui/components/section-row';
import { HomeCurrencySetting } from './home-currency-setting';

export function MoneySettings() {
  const { dotHoursOfService } = useStore((state) => state.taxOptions);
  // The state alone decides whether "Not set" appears, so a tax home with other details but no
  // state still shows it. The detail falls back to a hint when the label is empty.
  const taxHome = useStore((state) => state.taxHome);
  const setTaxOptions = useStore((state) => state.setTaxOptions);
  return (
    <Section
      title="Money & taxes"
      footer="New receipts start in your home currency. Saved receipts keep theirs; reports convert other currencies at the rates on the tax summary."
    >
      <SectionRow
        label="Tax home"
        detail={taxHomeLabel(taxHome) || 'Address and state, in your profile'}
        value={taxHome.state ? undefined : 'Not set'}
        href={pathTo('profile')}
      />
      <SectionRow
        label="Tax-home status and evidence"
        detail="One-year rule, questionnaire and documents"
        href={pathTo('tax-home')}
      />
      <SectionRow
        label="DOT hours-of-service (80% meals)"
        detail="Only under DOT hours-of-service limits; everyone else deducts 50% of meals"
        toggle={{
          value: dotHoursOfService,
          // Hands over this one option, so keeping any others is up to the setter.
          onValueChange: (value) => setTaxOptions({ dotHoursOfService: value }),
        }}
      />
      <HomeCurrencySetting />
    </Section>
  );
}
