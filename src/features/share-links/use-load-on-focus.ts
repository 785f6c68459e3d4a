/*
 * Loads data when the screen gains focus or the user refreshes, and holds it as loading, ready or
 * error. Both ways go through reload, which numbers its requests. Callers must pass a `load` that
 * stays the same between renders, since a new one starts another request.
 */
import { useFocusEffect } from 'expo-router';
import { useCallback, useRef, useState } from 'react';
import type { ShareLinkError } from '@/domain/share-links/share-link-errors';
import type { Result } from '@/domain/values/result';
import { accountSignInAvailable } from '@/services/session/build-provider';
import { shareLinkErrorMessage } from './share-link-texts';

type LoadState<Value> =
  | { readonly status: 'loading' }
  | { readonly status: 'ready'; readonly value: Value }
  | { readonly status: 'error'; readonly message: string };

/** What only the server knows, asked for anew whenever the screen shows. The latest reply counts. */
export function useLoadOnFocus<Value>(load: () => Promise<Result<Value, ShareLinkError>>) {
  // Loading is only the first state; a later reload leaves the old value or error in place until
  // its reply comes.
  const [state, setState] = useState<LoadState<Value>>({ status: 'loading' });
  const [refreshing, setRefreshing] = useState(false);
  const lastRequest = useRef(0);

  const reload = useCallback(async () => {
    lastRequest.current += 1;
    const request = lastRequest.current;
    const result = await load();
    // If request 2 starts while 1 is still out, the counter stands at 2, and the late reply of 1
    // is dropped.
    if (request !== lastRequest.current) return;
    setState(
      result.ok
        ? { status: 'ready', value: result.value }
        : { status: 'error', message: shareLinkErrorMessage(result.error, accountSignInAvailable) },
    );
  }, [load]);

  useFocusEffect(
    useCallback(() => {
      void reload();
    }, [reload]),
  );

  const refresh = async () => {
    setRefreshing(true);
    await reload();
    setRefreshing(false);
  };
  return { state, refreshing, refresh: () => void refresh() };
}
