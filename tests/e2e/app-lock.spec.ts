/*
 * Checks the app lock in a browser with a virtual authenticator that can be told whether its user
 * is verified. One test turns the lock on, gets past it after a reload and turns it off; the other
 * locks the app while a photo is open. Both add the authenticator before they open the app, and
 * play owner or stranger through the function that `withUnlock` returns.
 */
import { expect, type CDPSession, type Page } from '@playwright/test';
import { test } from '../browser-test';
import { physician } from '../physician';
import { comeBackAfter } from './come-back';
import { startInSettings } from './first-start';
import { photographWith } from './paper';
import { andSave } from './stored-files';
import { storeState } from './stored-state';

/** A computer that knows its owner, and says at once whether it is them. */
async function withUnlock(page: Page) {
  // Playwright offers such a session in Chromium browsers only, so these tests need one.
  const browser: CDPSession = await page.context().newCDPSession(page);
  await browser.send('WebAuthn.enable', { enableUI: false });
  const { authenticatorId } = await browser.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      transport: 'internal',
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: true,
    },
  });
  return (isUserVerified: boolean) =>
    browser.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified });
}

test('only the owner turns the lock on, and gets past it', async ({ page }) => {
  const ownerIsThere = await withUnlock(page);
  await startInSettings(page);
  const lock = page.getByRole('switch', { name: 'Require Screen Lock' });
  await ownerIsThere(false);
  await lock.click();
  // Waits until the switch can be used again. It was off before the click too, so checking that
  // alone could pass while the refusal is still under way.
  await expect(lock).toBeEnabled();
  await expect(lock).not.toBeChecked();
  await ownerIsThere(true);
  await andSave(page, () => lock.click());
  await expect(lock).toBeChecked();
  await expect(page.getByRole('tab', { name: '1 min', selected: true })).toBeVisible();

  await ownerIsThere(false);
  await page.reload();
  const unlock = page.getByRole('button', { name: 'Unlock with Screen Lock' });
  await expect(unlock).toBeVisible();
  await expect(page).toHaveTitle('Velno');
  // Whatever the Tab key reaches must have no text or contain that of the unlock button. A control
  // behind the lock with a text of its own would fail here.
  for (let presses = 0; presses < 5; presses++) {
    await page.keyboard.press('Tab');
    const focused = await page.evaluate(() => document.activeElement?.textContent);
    expect(focused === '' || focused?.includes('Unlock with Screen Lock')).toBe(true);
  }
  await ownerIsThere(true);
  await unlock.click();
  // Nothing of the lock is left in the way.
  await andSave(page, () => lock.click());
  await expect(lock).not.toBeChecked();
  await page.reload();
  await expect(lock).toBeVisible();
});

test('a photo that was open when the app locked is there again for its owner', async ({
  context,
  page,
}) => {
  const ownerIsThere = await withUnlock(page);
  await page.clock.install();
  await storeState(context, { ...physician('2026-03-10', 1), appLockEnabled: true });
  await page.goto('/credential/new');
  await photographWith(page, 'From photos', [['BLS PROVIDER', '']]);
  const photo = page.locator('img[src^="blob:"]');
  await expect(photo).toBeVisible();

  await ownerIsThere(false);
  await comeBackAfter(page, 1);
  const unlock = page.getByRole('button', { name: 'Unlock with Screen Lock' });
  await expect(unlock).toBeVisible();
  // A count of 0 asks for more than a hidden photo: while the app is locked, the image must be
  // gone from the document.
  await expect(photo).toHaveCount(0);
  await ownerIsThere(true);
  await unlock.click();
  await expect(photo).toBeVisible();
});
