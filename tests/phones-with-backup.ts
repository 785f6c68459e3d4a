import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';
import { never, newProcess } from './new-process';
import type { createStandInServer } from './stand-in-server';

type Server = ReturnType<typeof createStandInServer>;

async function loadApp() {
  return {
    ...(await import('@/platform/files')),
    ...(await import('@/services/backup/back-up')),
    ...(await import('@/services/backup/backup-lock')),
    ...(await import('@/services/backup/backup-setup')),
    ...(await import('@/services/backup/change-code')),
    ...(await import('@/services/backup/photo-downloads')),
    ...(await import('@/services/backup/photo-uploads')),
    ...(await import('@/services/backup/recovery-secret')),
    ...(await import('@/services/backup/restore')),
    ...(await import('@/services/backup/vault-sync')),
    ...(await import('@/services/photos/photo-cleanup')),
    ...(await import('@/services/photos/read-photo')),
    ...(await import('@/services/photos/store-photo')),
    ...(await import('@/store/still-wanted')),
    ...(await import('@/store/store')),
  };
}
type App = Awaited<ReturnType<typeof loadApp>>;

/**
 * Told of each change of the key store and of the server, once it is made. The app ends there when
 * told so; who rejects loses the reply.
 */
type AfterChange = () => Promise<'ends' | undefined>;

let clockMs = Date.parse('2026-03-02T16:00:00.000Z');

/** Lets time pass on all phones. */
export function pass(minutes = 1): void {
  clockMs += minutes * 60_000;
  vi.setSystemTime(clockMs);
}

async function interruptible(server: Server, after: AfterChange): Promise<void> {
  let isOver = false;
  const tell = async () => {
    if ((await after()) !== 'ends') return;
    isOver = true;
    await never();
  };
  await newProcess(async ({ device, name, run }) => {
    if (isOver) return never();
    const result = await run();
    const isFile = 'copy' in device;
    if (!isFile && name !== 'get') await tell();
    return result;
  });
  vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
    const reply = await server.fetch(url, init);
    if (init.method !== 'GET') await tell();
    return reply;
  });
}

/**
 * A phone with storage and a process of its own, so that several can run beside each other. All
 * share one server and one clock.
 */
export class BackupPhone {
  private constructor(
    readonly app: App,
    private readonly disk: IDBFactory,
  ) {}

  static async start(
    server: Server,
    { disk = new IDBFactory(), after }: { disk?: IDBFactory; after?: AfterChange } = {},
  ): Promise<BackupPhone> {
    vi.useFakeTimers({ toFake: ['Date'], now: clockMs });
    vi.stubGlobal('indexedDB', disk);
    vi.stubGlobal('fetch', server.fetch);
    await (after ? interruptible(server, after) : newProcess());
    const app = await loadApp();
    await app.ensureHydrated();
    const { session, setSession } = app.useStore.getState();
    if (!session) {
      setSession({ userId: 'u', email: '', provider: 'local', signedInAt: '2026-03-02T16:00:00Z' });
    }
    return new BackupPhone(app, disk);
  }

  /** Starts the app anew, with what it has saved. */
  async restart(server: Server): Promise<BackupPhone> {
    return BackupPhone.start(server, { disk: this.disk });
  }

  /** Makes it a new phone, which is faster than to start one. */
  async wipe(): Promise<void> {
    const { deleteAllPhotos, destroyRecoverySecret, initialState, useStore } = this.app;
    await this.app.destroyRotationRecord();
    const { session } = this.state;
    useStore.setState({ ...initialState, session }, true);
    await deleteAllPhotos();
    await destroyRecoverySecret();
  }

  get state() {
    return this.app.useStore.getState();
  }

  /** Sets up backup as the user does, and gives the code that was written down. */
  async setUp({ photos = false, sync = true } = {}): Promise<string> {
    const { code, secret } = this.app.startBackupSetup();
    this.app.setBackupPhotos(photos);
    const result = await this.app.finishBackupSetup(secret);
    if (!result.ok) throw new Error(result.error);
    if (!sync) await this.app.setAutoSync(false);
    return code;
  }

  /** Enters a receipt, and gives its id. A photo of these bytes is kept with it. */
  async addReceipt(
    merchant: string,
    photo?: readonly number[],
    date = '2026-03-01',
  ): Promise<string> {
    pass();
    let pair = {};
    if (photo) {
      const { files, storePickedPhoto } = this.app;
      const picked = `${files.cacheDirectory}picked.jpg`;
      await files.writeBytes(picked, Uint8Array.from(photo));
      pair = await storePickedPhoto(picked);
    }
    return this.state.saveReceipt({
      merchant,
      amountCents: 18_000,
      date,
      category: 'lodging',
      source: 'camera',
      ...pair,
    });
  }

  get merchants(): string[] {
    return this.state.receipts.map(({ merchant }) => merchant).sort();
  }

  /** What the photos of the receipts show, by merchant; null where one is missing. */
  async photos(): Promise<Record<string, number[] | null>> {
    const shown: Record<string, number[] | null> = {};
    for (const { imageUri, merchant } of this.state.receipts) {
      if (!imageUri) continue;
      const bytes = await this.app.readPhotoBytes(imageUri);
      shown[merchant] = bytes && [...bytes];
    }
    return shown;
  }

  /** Restores the newest backup of a code, as the user does on a new phone. */
  async restore(code: string) {
    const listed = await this.app.listBackups(code);
    if (!listed.ok) throw new Error(listed.error);
    const prepared = await this.app.prepareRestore(listed.backups[0]?.id ?? '', code);
    if (!prepared.ok) throw new Error(prepared.error);
    return prepared.preview.apply();
  }
}
