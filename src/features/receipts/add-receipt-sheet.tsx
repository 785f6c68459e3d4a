/*
 * Offers the ways to add a receipt as rows of one sheet. The list is built once when the module
 * loads, and the hook turns it into the sheet on each render. A tapped row hands its href to the
 * sheet choice, which passes it on to the router.
 */
import { useRouter, type Href } from 'expo-router';
import { pathTo } from '@/domain/paths';
import { emailForwardingEnabled } from '@/services/config';
import { ListRow } from '@/ui/components/list-row';
import { Sheet } from '@/ui/components/sheet';
import { useSheetChoice } from '@/ui/components/use-sheet-choice';
import type { IconName } from '@/ui/theme/icon-name';

type Way = { icon: IconName; title: string; subtitle?: string; href: Href };

/**
 * The order here is the order on screen. The email way is settled at load time by the config flag,
 * so a later change of the flag wouldn't show. Titles must differ, since they are also the row
 * keys.
 */
const WAYS: readonly Way[] = [
  {
    icon: 'camera-outline',
    title: 'Scan receipt',
    subtitle: 'Reads the amount, merchant and date',
    href: pathTo('receipt', 'capture'),
  },
  {
    icon: 'images-outline',
    title: 'Choose from photos',
    href: { pathname: pathTo('receipt', 'capture'), params: { source: 'library' } },
  },
  ...(emailForwardingEnabled
    ? [
        {
          icon: 'mail-outline',
          title: 'Forward an email',
          subtitle: 'Get your receipts inbox address',
          href: pathTo('drafts'),
        } as const,
      ]
    : []),
  {
    icon: 'create-outline',
    title: 'Enter manually',
    href: { pathname: pathTo('receipt', 'new'), params: { mode: 'quick' } },
  },
];

/** Gives what opens the sheet with the ways to add a receipt, and the sheet. */
export function useAddReceipt() {
  const router = useRouter();
  const { open, choose, sheet } = useSheetChoice<Href>((href) => router.push(href));
  return {
    open,
    sheet: (
      <Sheet {...sheet} title="Add receipt">
        {WAYS.map(({ href, ...way }) => (
          <ListRow key={way.title} {...way} right={false} onPress={() => choose(href)} />
        ))}
      </Sheet>
    ),
  };
}
