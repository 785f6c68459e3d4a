import { expect, test as base, type BrowserContext } from '@playwright/test';

type Watch = {
  /** What a test brings about that no code of the app can catch. */
  expectedError: RegExp | undefined;
  uncaughtErrors: void;
};

/** Fails for every error that nobody has caught, in whichever page of the test it comes. */
export const test = base.extend<Watch>({
  expectedError: [undefined, { option: true }],
  uncaughtErrors: [
    async ({ browser, expectedError }, use) => {
      const errors: string[] = [];
      const watch = (context: BrowserContext) =>
        void context.on('weberror', (found) => {
          const { stack, name, message } = found.error();
          const error = stack || `${name}: ${message}`;
          if (!expectedError?.test(error)) errors.push(error);
        });
      browser.on('context', watch);
      await use();
      browser.off('context', watch);
      expect(errors, 'errors that nobody caught').toEqual([]);
    },
    { auto: true },
  ],
});
