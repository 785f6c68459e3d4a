import { beforeEach, expect, it } from 'vitest';
import { BackupPhone, pass } from '../../../tests/phones-with-backup';
import { createStandInServer } from '../../../tests/stand-in-server';

let server = createStandInServer();
const phone = () => BackupPhone.start(server);

beforeEach(() => {
  server = createStandInServer();
});

it('brings back records and photos on an empty phone with nothing but the code', async () => {
  const lost = await phone();
  await lost.addReceipt('Harbour Inn', [1, 2, 3]);
  await lost.addReceipt('Taxi');
  const code = await lost.setUp({ photos: true });

  const next = await phone();
  expect(await next.restore(code)).toEqual({ restored: 1, failed: 0 });
  expect(next.merchants).toEqual(['Harbour Inn', 'Taxi']);
  expect(await next.photos()).toEqual({ 'Harbour Inn': [1, 2, 3] });
  // It goes on under the same code.
  expect(next.state.cloudBackup.enabled).toBe(true);
  pass();
  expect(await next.app.backUpNow()).toMatchObject({ ok: true });
});
