import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { suggestOpenRanges } from '@/domain/availability/open-days';
import {
  prefillAvailabilityProfile,
  prefilledFieldsOf,
  profileEdit,
  unreviewedFields,
  withSuggestions,
} from '@/domain/availability/prefill-profile';
import type {
  AvailabilityProfile,
  AvailabilityProfileFields,
  MinRateUnit,
  OpenRange,
} from '@/domain/records/availability-profile';
import { appActivity } from '@/platform/app-activity';
import { clock } from '@/platform/clock';
import {
  profileSources,
  publicProfileOf,
  SOURCE_KEYS,
} from '@/services/availability/profile-sources';
import { publishProfile } from '@/services/availability/publish-profile';
import {
  retryPendingUnpublish,
  type PublishResult,
} from '@/services/availability/withdraw-profile';
import { selector } from '@/store/selector';
import { useStore } from '@/store/store';
import { useLatestCallback } from '@/ui/components/use-latest-callback';
import type { FieldReviewSource } from '@/ui/forms/field-review';
import { useFormReview, type ReviewFlags } from '@/ui/forms/use-form-review';
import { useSelfSavingForm } from '@/ui/forms/use-self-saving-form';
import { useToday } from '@/ui/now';
import {
  answersOf,
  availabilityProfileFormDefaults,
  availabilityProfileFormSchema,
  availabilityProfileReview,
  prefilledFieldOfPath,
  profileFieldsSchema,
  type ProfileFields,
  type ProfileForm,
} from './profile-form';

const AUTOSAVE_MS = 800;

const selectSources = selector(SOURCE_KEYS, (sources) => sources);

/** As it is now: the switch may be used while a request is on its way. */
export const isShared = () => useStore.getState().availabilityProfile.visibility === 'anonymous';

function initialProfile() {
  const state = useStore.getState();
  const { assignments, hospitals } = state;
  return prefillAvailabilityProfile({ ...profileSources(state), assignments, hospitals });
}

/** The gaps in the calendar as it is now. */
export function rangesFromCalendar(): OpenRange[] {
  const { booking, today } = profileSources(useStore.getState());
  return suggestOpenRanges(booking, today);
}

export type ProfileFormState = ReturnType<typeof useProfileForm>;

/** The answers about the work that the user wants. They save themselves, and go to recruiters. */
export function useProfileForm() {
  const profile = useStore((state) => state.availabilityProfile);
  // They stay as they are while the user looks at them.
  const [suggested] = useState(initialProfile);
  const answers = useMemo(() => withSuggestions(profile, suggested), [profile, suggested]);
  /** Without a rate there is nowhere to store what it would be paid per. */
  const [rateUnit, setRateUnit] = useState<MinRateUnit>();
  const stored: ProfileForm = {
    ...availabilityProfileFormDefaults(answers),
    ...(!answers.minRate && rateUnit && { minRateUnit: rateUnit }),
  };

  const uploads = useUploads();
  const edit = (changes: Partial<AvailabilityProfileFields>) => {
    const { availabilityProfile, setAvailabilityProfile } = useStore.getState();
    setAvailabilityProfile(profileEdit(availabilityProfile, suggested, changes));
    uploads.note();
  };
  const save = (changes: Partial<ProfileFields>) => {
    // Also of a rate that is cleared: the user may only be about to type another one.
    setRateUnit(changes.minRateUnit ?? stored.minRateUnit);
    edit(answersOf(changes, stored));
  };
  const form = useSelfSavingForm(profileFieldsSchema, { stored, save });
  const { values, issues, saveValid } = form;

  const flags = useSuggestionFlags(profile, answers);
  /** Also an answer that the user changed back, or filled in anew with the same, is theirs now. */
  const keepReviewed = () => {
    if (issues.length > 0) return;
    const unreviewed = unreviewedFields(useStore.getState().availabilityProfile);
    const kept = prefilledFieldsOf(suggested).filter(
      (field) => unreviewed.includes(field) && !flags.flag(field),
    );
    if (kept.length > 0) edit(Object.fromEntries(kept.map((field) => [field, suggested[field]])));
  };

  const saveSoon = useLatestCallback(() => {
    saveValid();
    keepReviewed();
    uploads.send();
  });
  useEffect(() => clock.after(AUTOSAVE_MS, saveSoon), [saveSoon, values]);
  // After the form, which saves by the same signs.
  useUploadOnLeaving(uploads.send);

  const review: FieldReviewSource = {
    flag(path) {
      const field = prefilledFieldOfPath(path);
      const flag = field && flags.flag(field);
      if (!flag) return undefined;
      const onConfirm = () => {
        flag.onConfirm();
        edit({ [field]: answers[field] });
      };
      return { ...flag, onConfirm };
    },
    edited(path) {
      const field = prefilledFieldOfPath(path);
      if (field) flags.edited(field);
    },
  };

  const today = useToday();
  const sources = useStore(selectSources);
  const preview = useMemo(() => {
    const entered = issues.length === 0 && availabilityProfileFormSchema.safeParse(values).data;
    return publicProfileOf(entered || answers, sources, today);
  }, [answers, issues, sources, today, values]);

  return {
    control: form.control,
    issues,
    review,
    pending: flags.pending,
    preview,
    sync: uploads.sync,
    track: uploads.track,
    /** Stores all that the user sees, as they share it. */
    confirmAll() {
      const { availabilityProfile, setAvailabilityProfile } = useStore.getState();
      const shown = withSuggestions(availabilityProfile, suggested);
      setAvailabilityProfile({ ...shown, unreviewed: [] });
    },
  };
}

/** Marks the answers that the user has yet to confirm, also those that another phone brings in. */
function useSuggestionFlags(
  profile: AvailabilityProfile,
  answers: AvailabilityProfileFields,
): ReviewFlags {
  const unreviewed = unreviewedFields(profile);
  const marked = prefilledFieldsOf(answers).filter((field) => unreviewed.includes(field));
  const flags = useFormReview(() => availabilityProfileReview(marked));
  const known = useRef(marked);
  useLayoutEffect(() => {
    const added = marked.filter((field) => !known.current.includes(field));
    known.current = marked;
    for (const field of added) flags.flagField(field, { mustConfirm: true });
  });
  return flags;
}

type Sync = 'idle' | 'saving' | 'failed';

/** Brings recruiters what was saved, and knows how that goes. */
function useUploads() {
  const [sync, setSync] = useState<Sync>('idle');
  const isWaiting = useRef(false);
  const newest = useRef<object>(null);

  /** Follows a request until a newer one takes its place. */
  const track = async (request: () => Promise<PublishResult>, failed: Sync = 'failed') => {
    const own = {};
    newest.current = own;
    isWaiting.current = false;
    setSync('saving');
    const result = await request();
    if (newest.current === own) {
      newest.current = null;
      // It is tried again with the next change, and at the latest when the user leaves.
      isWaiting.current ||= !result.ok;
      setSync(result.ok ? 'idle' : failed);
    }
    return result;
  };
  const send = useLatestCallback(() => {
    if (isWaiting.current && isShared()) void track(publishProfile);
    isWaiting.current = false;
  });

  useFocusEffect(
    useCallback(() => {
      void retryPendingUnpublish();
      // Silently: nothing was changed that the user waits for.
      if (!isShared()) return;
      void publishProfile().then(({ ok }) => {
        if (!newest.current) setSync(ok ? 'idle' : 'failed');
      });
    }, []),
  );

  return {
    sync,
    track,
    note: () => {
      isWaiting.current = true;
    },
    send,
  };
}

function useUploadOnLeaving(send: () => void): void {
  useFocusEffect(useCallback(() => send, [send]));
  useEffect(
    () =>
      appActivity.subscribe((state) => {
        if (state === 'background') send();
      }),
    [send],
  );
}
