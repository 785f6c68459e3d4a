import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { setAsideLabels, type SetAsideFile } from '@/domain/storage/set-aside';
import { listSetAsideStores } from '@/store/sealed-file/set-aside';

export type LabelledCopy = SetAsideFile & { readonly label: string };

/**
 * The copies of the data that the phone keeps, newest first, each with a label of its own. They are
 * read anew whenever the screen shows; null until then.
 */
export function useSetAsideStores(): readonly LabelledCopy[] | null {
  const [copies, setCopies] = useState<readonly LabelledCopy[] | null>(null);
  useFocusEffect(
    useCallback(() => {
      let isOver = false;
      void listSetAsideStores().then((files) => {
        const labels = setAsideLabels(files);
        const labelled = files.map((file) => ({ ...file, label: labels.get(file.name) ?? '' }));
        if (!isOver) setCopies(labelled);
      });
      return () => {
        isOver = true;
      };
    }, []),
  );
  return copies;
}
