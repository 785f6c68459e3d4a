/*
 * Fills the store with a physician's records and some card transactions, then shows the deductions
 * card for 2025.
 */
import type { CardTransaction } from '@/domain/records/card-transaction';
import { PossibleDeductionsCard } from '@/features/recurring/possible-deductions-card';
import { useStore } from '@/store/store';
import { Screen } from '@/ui/components/screen';
import { physician } from '../../physician';

/**
 * The id joins date and description, so two lines with the same pair would clash.
 */
const line = (date: string, description: string, amountCents: number): CardTransaction => ({
  id: `${date} ${description}`,
  date,
  description,
  amountCents,
  importedAt: '2025-12-01T12:00:00.000Z',
});

const { assignments, hospitals, shifts } = physician('2025-12-01', 4);
// Runs when the module loads, so the card finds the data on its first render. The keys given here
// are replaced and the rest of the store stays. The first charge repeats on the 12th of four
// months at $49.00, while the other two occur once.
useStore.setState({
  assignments,
  hospitals,
  shifts,
  taxHome: { state: 'TX' },
  transactions: [
    ...['07', '08', '09', '10'].map((month) => line(`2025-${month}-12`, 'UPTODATE INC', 4_900)),
    line('2025-06-02', 'VERIZON WIRELESS', 8_500),
    line('2025-03-02', 'MEDPRO MALPRACTICE INSURANCE', 210_000),
  ],
});

export default function PossibleDeductionsPage() {
  return (
    <Screen>
      <PossibleDeductionsCard year={2025} />
    </Screen>
  );
}
