/**
 * Animations run in JavaScript here, as a browser has no native driver.
 */
export const NATIVE_DRIVER: boolean = false;
