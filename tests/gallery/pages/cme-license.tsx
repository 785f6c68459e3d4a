/*
 * Computes the progress of one test license with one activity of 12.5 hours, then shows it on two
 * cards, one with its rule marked as verified and one with the requirements blanked out.
 */
import { cmeProgress } from '@/domain/cme/cme-progress';
import { activityOf, licenseOf } from '@/domain/cme/test-records';
import { toDateKey } from '@/domain/dates/local-dates';
import { CmeLicenseCard } from '@/features/cme/cme-license-card';
import { clock } from '@/platform/clock';
import { Screen } from '@/ui/components/screen';

const today = toDateKey(clock.now());
const [progress] = cmeProgress(
  [licenseOf({ expiresOn: undefined })],
  [activityOf(today, 12.5)],
  today,
);
/**
 * Splitting the rule off leaves a progress without that key, so the second card cannot inherit it.
 * The assertion relies on one license in giving one progress out.
 */
const { rule, ...unruled } = progress!;

/** A rule whose source has been opened, and a state that has none. */
export default function CmeLicensePage() {
  // Spread after the computed progress, so these values win, even where they are undefined.
  const unknown = { requiredHours: undefined, requiredCategory1Hours: undefined, mandates: [] };
  return (
    <Screen>
      <CmeLicenseCard
        progress={{
          ...unruled,
          rule: rule && { ...rule, verifiedAt: today, sourceUrl: 'https://board.example/cme' },
        }}
      />
      <CmeLicenseCard progress={{ ...unruled, ...unknown }} />
    </Screen>
  );
}
