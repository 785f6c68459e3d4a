import type { PageName } from './page-name.types';

/** An app has one name. */
export const pageName: PageName = { set() {}, print: () => () => undefined };
