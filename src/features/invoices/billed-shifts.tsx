/*
 * Lists the billable shifts of an invoice behind a folded line that sums up the choice, such as "3
 * shifts · $2,940.00". The caller owns the choice: each tap works out the complete new list of ids
 * and hands it over, and the ticks change once it comes back as a prop. Shifts that are over and
 * shifts ahead share one list, but only the former can be ticked together.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { tickedCents, type BillableShift } from '@/domain/billing/invoice-amount';
import { formatCents as money } from '@/domain/money/format-cents';
import { keepDots, plural } from '@/domain/text/phrases';
import type { DateKey } from '@/domain/values/date-key';
import type { Id } from '@/domain/values/id';
import { Text } from '@/platform/text';
import { useCapped } from '@/ui/components/capped-list';
import { Disclosure } from '@/ui/components/disclosure';
import { Tickable } from '@/ui/components/tickable';
import { shortDate } from '@/ui/format/dates';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';

type Props = {
  shifts: readonly BillableShift[];
  ticked: readonly Id[];
  sentOn: DateKey;
  /** Hears all that are ticked from now on. */
  onTick: (ticked: Id[]) => void;
};

/** Says which shifts an invoice bills, and lets the user choose them. */
export function BilledShifts(props: Props) {
  const { shifts, ticked } = props;
  if (shifts.length === 0) return null;
  // An amount of zero is left out of the label, so ticked shifts without a price show as their
  // count alone.
  const cents = tickedCents(shifts, ticked);
  const count = ticked.length > 0 ? plural(ticked.length, 'shift') : 'No shifts';
  return (
    <Disclosure
      label={cents > 0 ? `${count} · ${money(cents)}` : count}
      hint="Shows which shifts this invoice bills"
    >
      <ShiftTicks {...props} />
    </Disclosure>
  );
}

/** How many of the shifts ahead stand below those that are over. */
const AHEAD = 5;

function ShiftTicks({ shifts, ticked, sentOn, onTick }: Props) {
  const chosen = new Set(ticked);
  const over = shifts.filter(({ isAhead }) => !isAhead);
  const isAllOver = over.every(({ id }) => chosen.has(id));
  // Those that an invoice bills ahead are seen at once, and stay where they are when they are left out.
  const [billed] = useState(() => shifts.findLastIndex(({ id }) => chosen.has(id)) + 1);
  // Leaves room for all that are over, or down to the last one billed at first if that is further,
  // plus five. With 6 over and the last ticked shift in ninth place, the cap is max(6, 9) + 5 =
  // 14. This counts on the shifts that are over standing first.
  const { shown, toggle } = useCapped(shifts, Math.max(over.length, billed) + AHEAD);

  // Filters the full list, so the ids are reported in its order, including those of rows that are
  // folded away. A single row flips only itself: the comparison keeps the state of every other
  // shift and inverts its own. The row for all adds those that are over and keeps the ticked ones
  // ahead; if all that are over are ticked already, it passes an empty list.
  const tick = (isTicked: (shift: BillableShift) => boolean) =>
    onTick(shifts.filter(isTicked).map(({ id }) => id));
  return (
    <View>
      {over.length > 1 ? (
        <Tickable
          ticked={isAllOver}
          style={styles.row}
          onPress={() => tick(({ id, isAhead }) => !isAllOver && (!isAhead || chosen.has(id)))}
        >
          <Text style={type.body}>{`All up to ${shortDate(sentOn)}`}</Text>
        </Tickable>
      ) : null}
      {shown.map((shift) => (
        <Tickable
          key={shift.id}
          ticked={chosen.has(shift.id)}
          style={styles.row}
          onPress={() => tick(({ id }) => chosen.has(id) !== (id === shift.id))}
        >
          <Text style={type.body}>{keepDots(`${shortDate(shift.date)} · ${shift.title}`)}</Text>
          <Text style={type.small}>{payText(shift)}</Text>
        </Tickable>
      ))}
      {toggle}
    </View>
  );
}

/** "$2,940.00 · ahead" */
function payText({ openCents, isRest, isAhead }: BillableShift): string {
  // Only an undefined amount means that there is no rate; zero is still printed as money. A rest
  // of 40000 cents ahead reads "$400.00 still open · ahead".
  const pay = openCents === undefined ? 'No pay rate' : money(openCents);
  return [isRest ? `${pay} still open` : pay, ...(isAhead ? ['ahead'] : [])].join(' · ');
}

const styles = themedStyles(() => ({
  // Its padding is only there for the finger.
  row: { marginHorizontal: -space.sm },
}));
