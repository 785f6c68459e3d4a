import { expect, test, type CDPSession, type Page } from '@playwright/test';
import { startInSettings } from './first-start';
import { andSave } from './stored-files';

/** A computer that its owner unlocks. Its prompt stays open until `answer`. */
async function withUnlock(page: Page) {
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
  return {
    waits: (waits: boolean) =>
      browser.send('WebAuthn.setAutomaticPresenceSimulation', { authenticatorId, enabled: !waits }),
    knowsOwner: (isUserVerified: boolean) =>
      browser.send('WebAuthn.setUserVerified', { authenticatorId, isUserVerified }),
  };
}

test('only the owner turns the lock on, and gets past it', async ({ page }) => {
  const computer = await withUnlock(page);
  await startInSettings(page);
  const lock = page.getByRole('switch', { name: 'Require Screen Lock' });
  await computer.knowsOwner(false);
  await lock.click();
  await expect(lock).toBeEnabled();
  await expect(lock).not.toBeChecked();
  await computer.knowsOwner(true);
  await andSave(page, () => lock.click());
  await expect(lock).toBeChecked();
  await expect(page.getByRole('tab', { name: '1 min', selected: true })).toBeVisible();

  await computer.knowsOwner(false);
  await page.reload();
  const unlock = page.getByRole('button', { name: 'Unlock with Screen Lock' });
  await expect(unlock).toBeVisible();
  for (let presses = 0; presses < 5; presses++) {
    await page.keyboard.press('Tab');
    const focused = await page.evaluate(() => document.activeElement?.textContent);
    expect(focused === '' || focused?.includes('Unlock with Screen Lock')).toBe(true);
  }
  await computer.knowsOwner(true);
  await unlock.click();
  await expect(unlock).toBeHidden();
  await expect(lock).toBeVisible();
});
