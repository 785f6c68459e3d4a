import { secureItems } from '@/platform/secure-items';

const NAME = 'velno.calendar.icsFeedUrl.v1';

// Whoever has the link can read the schedule, so it is kept as a password would be.

export function readIcsFeedUrl(): Promise<string | null> {
  return secureItems.get(NAME);
}

export function writeIcsFeedUrl(link: string): Promise<void> {
  return secureItems.set(NAME, link, 'afterFirstUnlockThisDeviceOnly');
}

export function deleteIcsFeedUrl(): Promise<void> {
  return secureItems.remove(NAME);
}
