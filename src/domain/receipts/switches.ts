// What this build offers. All of it is built; a switch only shows or hides it.

/** Receipts may be forwarded by e-mail. */
export const emailForwardingEnabled: boolean = false;
