/*
 * Lets the user pick how long a link lasts and starts making it. The lifetime lives in the form of
 * useCreateShareLink, while the period and includePersonal come from the props and join it on
 * submit. The button shows as loading until that action ends, and the card's own action leads to
 * the links made before.
 */
import { useRouter } from 'expo-router';
import type { Period } from '@/domain/dates/periods';
import { pathTo } from '@/domain/paths';
import { Text } from '@/platform/text';
import { Button } from '@/ui/components/button';
import { Card } from '@/ui/components/card';
import { FormSegmented } from '@/ui/forms/form-choices';
import { type } from '@/ui/theme/text-styles';
import { SHARE_TTL_CHOICES } from './share-link-form';
import { useCreateShareLink } from './use-create-share-link';

/**
 * The values stay strings because they are the form's input: '30' gets the label '30 days', and
 * the schema turns it into a number on submit.
 */
const LIFETIMES = SHARE_TTL_CHOICES.map((value) => ({ value, label: `${value} days` }));

type Props = {
  period: Period;
  includePersonal: boolean;
  /** There is nothing to share. */
  disabled: boolean;
};

/** Publishes the accountant's package under a link that only its reader can decrypt. */
export function ShareLinkCard({ period, includePersonal, disabled }: Props) {
  const router = useRouter();
  const { form, submit, creating } = useCreateShareLink(period, includePersonal);
  return (
    <Card
      title="Secure link"
      action={{ label: 'Manage', onPress: () => router.push(pathTo('share-links')) }}
    >
      <Text style={type.small}>
        A read-only, encrypted link your accountant opens in a browser. The key travels only inside
        the link, so Velno's server can't read the package. Revoke it any time.
      </Text>
      <FormSegmented
        control={form.control}
        name="ttlDays"
        label="Link expires after"
        accessibilityLabel="Link expires after"
        options={LIFETIMES}
      />
      <Button
        label="Share a secure link"
        icon="link-outline"
        variant="secondary"
        loading={creating}
        disabled={disabled}
        onPress={() => void submit()}
      />
    </Card>
  );
}
