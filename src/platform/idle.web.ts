/*
 * Resolves in a later task, so input and drawing can come in between.
 */
import type { Idle } from './idle.types';

export const idle: Idle = {
  next: () =>
    new Promise((resolve) => {
      setTimeout(resolve, 0);
    }),
};
