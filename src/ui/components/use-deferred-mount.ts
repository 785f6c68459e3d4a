import { useEffect, useState } from 'react';
import { afterPaint } from '../after-paint';

/** False while a screen is drawn for the first time, so that its expensive part can wait. */
export function useDeferredMount(): boolean {
  const [mounted, setMounted] = useState(false);

  useEffect(() => afterPaint(() => setMounted(true)), []);

  return mounted;
}
