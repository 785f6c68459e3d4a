import { Image, type ImageProps } from 'expo-image';
import { useEffect, useState } from 'react';
import { imageSources } from '@/platform/image-sources';
import type { ImageSource } from '@/platform/image-sources.types';
import { Text } from '@/platform/text';
import { reportHandledAs } from '@/services/error-reports/reporter';
import { viewablePhotoUri } from '@/services/photos/read-photo';
import { useIsLocked } from '@/store/lock-state';
import { type } from '@/ui/theme/text-styles';
import { themedStyles } from '@/ui/theme/themed-styles';
import { space } from '@/ui/theme/tokens';

const reportFailure = reportHandledAs('photos', {
  level: 'warning',
  detail: { operation: 'view' },
});

export type ReceiptPhotoProps = Omit<ImageProps, 'source' | 'cachePolicy' | 'transition'> & {
  uri: string;
  /** Shown small, it has less room for saying why there is no photo. */
  thumbnail?: boolean;
};

type Opened = { readonly asked: string; readonly source?: ImageSource; readonly problem?: string };

/** Shows a sealed photo; nothing until it is open, and why when it can't be. */
export function ReceiptPhoto({ uri, thumbnail, ...imageProps }: ReceiptPhotoProps) {
  const [last, setLast] = useState<Opened>();
  const isLocked = useIsLocked();
  // The photo of an earlier address must not pass for this one.
  const opened = last?.asked === uri && !isLocked ? last : undefined;

  useEffect(() => {
    // The lock deletes the plain copies. They are made anew once the user may see them again.
    if (isLocked) return undefined;
    let wanted = true;
    let source: ImageSource | undefined;

    async function open(): Promise<void> {
      const viewable = await viewablePhotoUri(uri);
      if (!wanted) return;
      if (viewable === null) {
        // The receipt came from another phone, whose photos may follow later or never.
        setLast({ asked: uri, problem: 'This photo isn’t on this phone.' });
        return;
      }
      source = await imageSources.open(viewable);
      if (wanted) setLast({ asked: uri, source });
      else source.release();
    }

    open().catch((error: unknown) => {
      reportFailure(error);
      if (wanted) setLast({ asked: uri, problem: 'This photo can’t be opened.' });
    });
    return () => {
      wanted = false;
      source?.release();
      // It must not show for a moment when the photo is opened anew.
      setLast(undefined);
    };
  }, [uri, isLocked]);

  if (opened?.problem) {
    return <Text style={[styles.problem, thumbnail && styles.smallProblem]}>{opened.problem}</Text>;
  }
  return (
    <Image
      // One that is still fading in when the app locks would otherwise stay.
      key={isLocked ? 'locked' : 'open'}
      {...imageProps}
      source={opened?.source?.uri ?? null}
      // A copy on disk would lie there in plain form.
      cachePolicy="memory"
      transition={150}
    />
  );
}

const styles = themedStyles(() => ({
  problem: { ...type.small, padding: space.lg, textAlign: 'center' },
  smallProblem: { padding: space.sm },
}));
