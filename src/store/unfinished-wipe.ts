import { keyValue } from '@/platform/key-value';

// Who deletes everything may swipe the app away before it is done. The next start then has to end
// that, whoever starts the app, and must load nothing of what is still there.

/** Lies among the plain values, which go last. */
const WIPING = 'velno.wiping';

type Wipe = () => Promise<void>;

let tellWipe: (wipe: Wipe) => void;
const toldWipe = new Promise<Wipe>((resolve) => (tellWipe = resolve));

/** Says how everything is deleted, which the store itself doesn't know. For the app's entry. */
export function setWipe(wipe: Wipe): void {
  tellWipe(wipe);
}

/** To be called once nothing may keep all data from being deleted. Never rejects, for that reason. */
export async function noteWipe(): Promise<void> {
  await keyValue.set(WIPING, 'true').catch(() => undefined);
}

let finishing: Promise<void> | undefined;

/** Ends a deletion that was cut short. Whether there was one. */
export async function finishWipe(isSettled: Promise<unknown>): Promise<boolean> {
  const note = await keyValue.get(WIPING).catch(() => null);
  if (note === null) return false;
  // What reads the stored data may also move it.
  await isSettled.catch(() => undefined);
  finishing ??= toldWipe.then((wipe) => wipe());
  await finishing;
  return true;
}
