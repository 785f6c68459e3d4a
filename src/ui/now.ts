import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { toDateKey } from '@/domain/dates/local-dates';
import type { DateKey } from '@/domain/values/date-key';
import type { Timestamp } from '@/domain/values/timestamp';
import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';

/*
 * The time that screens show and judge by. It stands still while nothing happens, so that a list is
 * not worked out again with every draw, and moves on when a screen gains the focus, when the app
 * comes back to the foreground, at midnight, and at the moments that a screen names.
 */

/** One reading serves all that is drawn together, so that no two cards disagree. */
const TOGETHER_MS = 1_000;

let now = clock.now();
const followers = new Set<(now: Date) => void>();
const moments = new Set<readonly number[]>();
let stopTimer = () => {};

function nextMidnight(): number {
  return new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1).getTime();
}

/** Sees to the next moment at which now has to move on by itself. */
function awaitNextMoment(): void {
  stopTimer();
  if (followers.size === 0) return;
  // The next midnight is always among them, so that no delay is longer than a timer can take.
  const ahead = [nextMidnight(), ...[...moments].flat()].filter((at) => at > now.getTime());
  const delay = Math.min(...ahead) - clock.now().getTime();
  stopTimer = clock.after(Math.max(0, delay), moveOn);
}

function tellFollowers(): void {
  for (const follower of followers) follower(now);
  awaitNextMoment();
}

function moveOn(): void {
  now = clock.now();
  tellFollowers();
}

appActivity.subscribe((state) => {
  if (state === 'active') moveOn();
});

function freshNow(): Date {
  const reading = clock.now();
  if (Math.abs(reading.getTime() - now.getTime()) >= TOGETHER_MS) now = reading;
  return now;
}

/** Tells the time at once and whenever it moves on, until the returned function is called. */
export function followNow(follower: (now: Date) => void): () => void {
  followers.add(follower);
  freshNow();
  tellFollowers();
  return () => {
    followers.delete(follower);
    awaitNextMoment();
  };
}

/** Lets now move on at these instants too, until the returned function is called. */
export function moveNowAt(instants: readonly Timestamp[]): () => void {
  const own = instants.map((at) => Date.parse(at));
  moments.add(own);
  awaitNextMoment();
  return () => {
    moments.delete(own);
    awaitNextMoment();
  };
}

function useReading<Value>(read: (now: Date) => Value): Value {
  const [value, setValue] = useState(() => read(freshNow()));
  useFocusEffect(useCallback(() => followNow((moved) => setValue(() => read(moved))), [read]));
  return value;
}

/** Today's date at this moment, for what a button does; what is drawn reads `useToday`. */
export function todayKey(): DateKey {
  return toDateKey(clock.now());
}

const asItIs = (moment: Date) => moment;

/** Now, as long as the screen is shown. Where the day is enough, `useToday` redraws less. */
export function useNow(): Date {
  return useReading(asItIs);
}

export function useToday(): DateKey {
  return useReading(toDateKey);
}

/** While the screen is shown, now moves on at these instants: the next shift's start and end. */
export function useNowMovesAt(...instants: readonly (Timestamp | undefined)[]): void {
  const named = instants.filter((at) => at !== undefined).join();
  useFocusEffect(useCallback(() => moveNowAt(named ? named.split(',') : []), [named]));
}
