/*
 * Shows one capture from the camera or library until its photo is read, fails or is not taken. The
 * capture keeps its state in a store of its own, and the screen draws whatever that state says.
 * Buttons only call pick or retry on it, or leave for the form. Once a draft is read, the focus
 * effect moves on to the confirm screen, or to the drafts if the photo still waits to be read.
 */
import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { View } from 'react-native';
import { useStore as useZustand } from 'zustand';
import { pathTo } from '@/domain/paths';
import type { PhotoSource } from '@/domain/receipts/photos/photo-pick';
import type { StoredDraft } from '@/domain/records/draft';
import { Text } from '@/platform/text';
import { photoAt } from '@/services/photos/store-photo';
import { Button } from '@/ui/components/button';
import { ChipRow } from '@/ui/components/chip-row';
import { Screen } from '@/ui/components/screen';
import { Skeleton, SkeletonGroup } from '@/ui/components/skeleton';
import { SkeletonField } from '@/ui/components/skeleton-layouts';
import { holdEntries } from '@/ui/forms/unsaved-entries';
import { usePathParams } from '@/ui/navigation/use-path-params';
import { colors } from '@/ui/theme/colors';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { hit, radius, space } from '@/ui/theme/tokens';
import { ReceiptPhoto } from '../../photos/receipt-photo';
import { createCapture } from './capture';

/** Takes a photo of a receipt, has it read, and leads on to what was read. */
export function CaptureScreen() {
  const params = usePathParams<{ source?: string }>();
  // Anything but "library", a missing parameter included, means the camera.
  const source: PhotoSource = params.source === 'library' ? 'library' : 'camera';
  const router = useRouter();
  // React calls createCapture for the first render only, so the same capture lasts as long as the
  // screen. Writing createCapture() here would make a new one on every render and throw it away.
  const [capture] = useState(createCapture);
  const state = useZustand(capture.state);

  // The app must not start anew while the camera covers it.
  useEffect(holdEntries, []);
  // Starts the picking without a tap, when the screen mounts and again should the source change.
  useEffect(() => capture.pick(source), [capture, source]);

  // The reading may end while another screen covers this one: then it goes on when that has closed.
  useFocusEffect(
    useCallback(() => {
      // The effect runs on focus and on each new state while focused, so states other than "read"
      // must be passed over.
      if (state.is !== 'read') return;
      // A draft with pendingOcr has no details to confirm yet, so the user goes to the list where
      // it waits. Otherwise this screen is replaced, and going back from the confirm screen
      // doesn't reopen the camera.
      const { id, pendingOcr } = state.draft;
      // The list of drafts may be where the user came from.
      if (pendingOcr) router.dismissTo(pathTo('drafts'));
      else router.replace({ pathname: pathTo('receipt', 'confirm'), params: { draftId: id } });
    }, [router, state]),
  );

  // After a failed reading the photo goes along to the form as route parameters. Without a draft
  // there is no photo to pass, and the form opens in full mode alone.
  const enterManually = (draft?: StoredDraft) => {
    const photo = photoAt(draft?.imageUri, draft?.originalImageUri);
    router.replace({ pathname: pathTo('receipt', 'new'), params: { mode: 'full', ...photo } });
  };

  // Each state has its case and there is no default, so a state added to CaptureState needs a case
  // here, or the component returns undefined.
  switch (state.is) {
    case 'picking':
      return <Screen />;
    case 'reading':
    case 'read':
      // "read" looks the same as "reading", so nothing flickers in the moment before the focus
      // effect leaves, or while another screen covers this one.
      return (
        <Screen>
          <Photo uri={state.draft.imageUri} />
          <Reading />
        </Screen>
      );
    case 'failed':
      return (
        <Screen>
          <Photo uri={state.draft.imageUri} />
          <View style={styles.texts}>
            <Text accessibilityRole="header" style={type.h2}>
              Couldn't read it automatically
            </Text>
            <Text style={type.body}>
              {state.message}. Your photo is saved — enter the details yourself or try again.
            </Text>
          </View>
          <Button label="Enter manually" onPress={() => enterManually(state.draft)} />
          <Button
            label="Try again"
            variant="secondary"
            onPress={() => capture.retry(state.draft)}
          />
        </Screen>
      );
    case 'cancelled':
      // The notice is missing when the user simply backed out. The library button goes when the
      // phone is full, as its photo couldn't be stored either.
      return (
        <Screen centered>
          {state.notice ? <Text style={styles.notice}>{state.notice}</Text> : null}
          <Button label="Take photo" icon="camera-outline" onPress={() => capture.pick('camera')} />
          {state.isPhoneFull ? null : (
            <Button
              label="Choose from library"
              icon="images-outline"
              variant="secondary"
              onPress={() => capture.pick('library')}
            />
          )}
          <Button label="Enter manually" variant="ghost" onPress={() => enterManually()} />
        </Screen>
      );
  }
}

function Photo({ uri = '' }: { uri?: string }) {
  return (
    <ReceiptPhoto
      uri={uri}
      accessibilityLabel="Receipt photo"
      contentFit="contain"
      style={styles.photo}
    />
  );
}

/** Stands where the form will be. */
function Reading() {
  return (
    <SkeletonGroup label="Reading receipt" style={styles.reading}>
      <Text style={type.section}>Reading receipt…</Text>
      <SkeletonField />
      <SkeletonField />
      <SkeletonField />
      <ChipRow>
        {[0, 1, 2, 3].map((chip) => (
          <Skeleton key={chip} width={72} height={hit.min} radius={radius.pill} />
        ))}
      </ChipRow>
    </SkeletonGroup>
  );
}

/**
 * The photo is fitted whole into a height of 280, and the background colour fills what it leaves
 * free at the sides.
 */
const styles = themedStyles(() => ({
  photo: { height: 280, borderRadius: radius.lg, backgroundColor: colors.border },
  texts: { gap: space.xs },
  notice: { ...type.body, textAlign: 'center' },
  reading: { gap: space.lg },
}));
