import { appActivity } from '@/platform/app-activity';

// Fields that save themselves do so when the user leaves them. On a phone that is not enough: a tap
// on a button, and putting the app away, leave the cursor where it is.

/** Each saves what is typed in one form. */
const savers = new Set<() => void>();

/** Has the function called whenever typed entries must be saved, until the returned one is called. */
export function savesTypedEntries(save: () => void): () => void {
  savers.add(save);
  return () => void savers.delete(save);
}

/** For whatever reads the stored records on the user's behalf: what they see typed there counts. */
export function saveTypedEntries(): void {
  for (const save of savers) save();
}

appActivity.subscribe((state) => {
  if (state === 'background') saveTypedEntries();
});
