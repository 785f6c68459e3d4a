/*
 * Lets callers end a drag without asking for the platform; nothing happens here.
 */
import type { Mouse } from './mouse.types';

export const mouse: Mouse = { ignoreClickAfterDrag: () => undefined };
