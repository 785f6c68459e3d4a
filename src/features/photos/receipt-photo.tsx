import { Image, type ImageProps } from 'expo-image';
import { useEffect, useState } from 'react';
import { imageSources } from '@/platform/image-sources';
import type { ImageSource } from '@/platform/image-sources.types';
import { viewablePhotoUri } from '@/services/photos/read-photo';
import { reportHandledAs } from '@/services/reporting/reporter';

const reportFailure = reportHandledAs('photos', {
  level: 'warning',
  detail: { operation: 'view' },
});

export type ReceiptPhotoProps = Omit<ImageProps, 'source' | 'cachePolicy' | 'transition'> & {
  uri: string;
};

/** Shows a sealed photo; nothing until it is open, or when it can't be opened. */
export function ReceiptPhoto({ uri, ...imageProps }: ReceiptPhotoProps) {
  const [opened, setOpened] = useState<{ asked: string; source: ImageSource }>();

  useEffect(() => {
    let wanted = true;
    let source: ImageSource | undefined;

    async function open(): Promise<void> {
      const viewable = await viewablePhotoUri(uri);
      if (viewable === null || !wanted) return;
      source = await imageSources.open(viewable);
      if (wanted) setOpened({ asked: uri, source });
      else source.release();
    }

    open().catch(reportFailure);
    return () => {
      wanted = false;
      source?.release();
    };
  }, [uri]);

  return (
    <Image
      {...imageProps}
      // The photo of an earlier address must not pass for this one.
      source={opened?.asked === uri ? opened.source.uri : null}
      // A copy on disk would lie there in plain form.
      cachePolicy="memory"
      transition={150}
    />
  );
}
