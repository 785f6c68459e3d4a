import { useLocalSearchParams } from 'expo-router';
import { useMemo } from 'react';

type Params = { readonly [name: string]: string | undefined };

/** What the path of a screen says. Of a parameter that stands there twice, the first counts. */
export function usePathParams<Named extends Params = Params>(): Named {
  const params = useLocalSearchParams();
  return useMemo(() => {
    const entries = Object.entries(params).map(([name, value]) => [name, [value].flat()[0]]);
    return Object.fromEntries(entries) as Named;
  }, [params]);
}
