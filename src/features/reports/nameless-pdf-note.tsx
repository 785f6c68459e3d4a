import { useRouter } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { useStore } from '@/store/store';
import { Button } from '@/ui/components/button';

/** Stands by the buttons that print, and leads to the name that heads every paper. */
export function NamelessPdfNote() {
  const router = useRouter();
  const isNamed = useStore(({ billingIdentity }) => Boolean(billingIdentity?.name.trim()));
  if (isNamed) return null;
  return (
    <Button
      label="Your name isn't on the PDF yet."
      variant="link"
      size="sm"
      onPress={() => router.push(pathTo('profile'))}
    />
  );
}
