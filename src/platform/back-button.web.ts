import type { BackButton } from './back-button.types';

/** That of a browser turns its pages. */
export const backButton: BackButton = { take: () => () => undefined };
