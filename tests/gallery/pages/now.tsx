/*
 * Follows a short shift from next to on now to over as the shared clock moves. The state is worked
 * out on each render and not stored, so it changes when the page renders with a later time.
 */
import { useState } from 'react';
import { Text } from '@/platform/text';
import { Card } from '@/ui/components/card';
import { Screen } from '@/ui/components/screen';
import { useNow, useNowMovesAt, useToday } from '@/ui/now';
import { type } from '@/ui/theme/text-styles';

const inMinutes = (from: Date, minutes: number) =>
  new Date(from.getTime() + minutes * 60_000).toISOString();

/** A shift that starts in two minutes and lasts an hour. */
export default function NowPage() {
  const now = useNow();
  const today = useToday();
  // Only the first render's times are kept. Without state, the start would stay two minutes ahead
  // for good.
  const [{ start, end }] = useState({ start: inMinutes(now, 2), end: inMinutes(now, 62) });
  useNowMovesAt(start, end);

  const at = now.toISOString();
  // ISO strings in UTC sort like the times they stand for. The start counts as on now, and the end
  // as over.
  const state = at < start ? 'next' : at < end ? 'on now' : 'over';
  return (
    <Screen>
      <Card title={today}>
        <Text style={type.h2}>The shift is {state}</Text>
        <Text style={type.small}>{now.toLocaleTimeString('en-US')}</Text>
      </Card>
    </Screen>
  );
}
