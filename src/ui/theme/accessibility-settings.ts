import { useEffect, useState } from 'react';
import { accessibility } from '@/platform/accessibility';
import type { AccessibilitySetting } from '@/platform/accessibility.types';

/** Follows a setting of the phone. False until the phone has answered for the first time. */
function useSetting(setting: AccessibilitySetting): boolean {
  const [on, setOn] = useState(false);

  useEffect(() => {
    // A change that arrives before the first answer is newer than that answer.
    let awaitingAnswer = true;
    const adopt = (value: boolean) => {
      awaitingAnswer = false;
      setOn(value);
    };
    const unsubscribe = setting.subscribe(adopt);
    setting.current().then(
      (value) => {
        if (awaitingAnswer) adopt(value);
      },
      () => undefined,
    );
    return () => {
      awaitingAnswer = false;
      unsubscribe();
    };
  }, [setting]);

  return on;
}

/** True while the phone's high-text-contrast setting is on. */
export function useIncreasedContrast(): boolean {
  return useSetting(accessibility.highContrast);
}

export function useReducedMotion(): boolean {
  return useSetting(accessibility.reduceMotion);
}

export function useScreenReaderEnabled(): boolean {
  return useSetting(accessibility.screenReader);
}
