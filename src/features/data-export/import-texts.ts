/*
 * Builds the sentences that the import screen and its dialogs show. Each function turns counts or
 * lists from the preview or the result into one string. Optional sentences are written as
 * conditions that give false when they don't apply, and are filtered out before joining with
 * spaces.
 */
import type { PaymentDetail } from '@/domain/data-export/data-import';
import { joinAnd, plural, pluralVerb } from '@/domain/text/phrases';
import type { ImportPreview } from '@/services/imports/import-file';
import { mergeRules, SETTING_NAMES } from '../merging/merge-texts';

/** What an import does with what is here, below the numbers of what it brings. */
export function importRules({ missingPhotos, photos, skipped }: ImportPreview): string {
  // With 1 skipped value the note reads “(1 such value in this file is left out)”, with 3 “(3 such
  // values in this file are left out)”. With 0 the whole bracket is dropped.
  const leftOut = pluralVerb(skipped, 'such value in this file is', 'such values in this file are');
  const lacking = pluralVerb(missingPhotos, 'photo', 'photos');
  return [
    mergeRules('the file'),
    `Sign-in, calendar, app lock, backup, theme, notification and AI settings are never taken from a file${skipped > 0 ? ` (${skipped} ${leftOut} left out)` : ''}.`,
    'You can undo this import afterwards.',
    photos > 0 && `The zip brings back ${plural(photos, 'photo')}.`,
    missingPhotos > 0 &&
      `${missingPhotos} ${lacking} the records point at ${pluralVerb(missingPhotos, 'isn’t', 'aren’t')} in this file.`,
  ]
    .filter(Boolean)
    .join(' ');
}

/**
 * The spread comes first, so the name given here for payerProfiles wins over one from the shared
 * names.
 */
const DETAIL_NAMES = { ...SETTING_NAMES, payerProfiles: 'payers’ billing emails' };

/**
 * Expects at least one detail: an empty list would leave the sentences below without the thing
 * they speak of. The screen checks the length before it calls them.
 */
const namesOf = (details: readonly PaymentDetail[]) =>
  joinAnd(details.map((detail) => DETAIL_NAMES[detail]));

/** Says that what decides where invoices and the money go stays. */
export function keptText(details: readonly PaymentDetail[]): string {
  return `Your ${namesOf(details)} won’t change, though the file has others.`;
}

/** Asks the user to look at what comes from the file. */
export function arrivingText(details: readonly PaymentDetail[]): string {
  return `After the import, check your ${namesOf(details)}. They come from the file, and decide where invoices and your money go.`;
}

type Imported = { readonly photosRestored: number; readonly photosSkipped: number };

/**
 * With 2 restored and 0 skipped, the text is the two fixed sentences and “2 photos restored.”
 */
export function importedText({ photosRestored, photosSkipped }: Imported): string {
  return [
    'The file was merged into this device. Records edited more recently on this device kept their changes.',
    photosRestored > 0 && `${plural(photosRestored, 'photo')} restored.`,
    photosSkipped > 0 &&
      `${plural(photosSkipped, 'photo')} ${pluralVerb(photosSkipped, 'was', 'were')} skipped.`,
  ]
    .filter(Boolean)
    .join(' ');
}
