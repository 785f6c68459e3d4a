export const DAY = 86_400_000;
export const ZONE = 'America/Chicago';

export const dayOf = (time: number): string => new Date(time).toISOString().slice(0, 10);

/** The instant at which clocks in the physician's zone show this hour of this day. */
export function at(day: string, hour: number): string {
  const guess = new Date(`${day}T12:00:00Z`);
  const noonThere = guess.toLocaleTimeString('en-US', {
    timeZone: ZONE,
    hour: 'numeric',
    hourCycle: 'h23',
  });
  const offset = 12 - Number(noonThere);
  return new Date(Date.parse(`${day}T00:00:00Z`) + (hour + offset) * 3_600_000).toISOString();
}

/** The times of a record that the physician entered on this day. */
export function stamps(day: string) {
  const time = at(day, 9);
  return { createdAt: time, updatedAt: time, userEditedAt: time };
}
