import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';
import type { createStandInServer } from './stand-in-server';

type Server = ReturnType<typeof createStandInServer>;

async function loadApp() {
  return {
    ...(await import('@/platform/files')),
    ...(await import('@/services/backup/back-up')),
    ...(await import('@/services/backup/backup-lock')),
    ...(await import('@/services/backup/backup-setup')),
    ...(await import('@/services/backup/change-code')),
    ...(await import('@/services/backup/recovery-secret')),
    ...(await import('@/services/backup/restore')),
    ...(await import('@/services/backup/vault-sync')),
    ...(await import('@/services/photos/photo-cleanup')),
    ...(await import('@/services/photos/read-photo')),
    ...(await import('@/services/photos/store-photo')),
    ...(await import('@/store/store')),
  };
}
type App = Awaited<ReturnType<typeof loadApp>>;

let clockMs = Date.parse('2026-03-02T16:00:00.000Z');

/** Lets time pass on all phones. */
export function pass(minutes = 1): void {
  clockMs += minutes * 60_000;
  vi.setSystemTime(clockMs);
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

  static async start(server: Server, disk = new IDBFactory()): Promise<BackupPhone> {
    vi.useFakeTimers({ toFake: ['Date'], now: clockMs });
    vi.resetModules();
    vi.stubGlobal('indexedDB', disk);
    vi.stubGlobal('fetch', server.fetch);
    const app = await loadApp();
    await app.ensureHydrated();
    const { session, setSession } = app.useStore.getState();
    if (!session) {
      setSession({ userId: 'u', email: '', provider: 'local', signedInAt: '2026-03-02T16:00:00Z' });
    }
    return new BackupPhone(app, disk);
  }

  /** Ends the app as it is, and starts it anew. */
  async restart(server: Server): Promise<BackupPhone> {
    await this.app.saveNow();
    return BackupPhone.start(server, this.disk);
  }

  get state() {
    return this.app.useStore.getState();
  }

  /** Sets up backup as the user does, and gives the code that was written down. */
  async setUp({ photos = false, sync = false } = {}): Promise<string> {
    const { code, secret } = this.app.startBackupSetup();
    this.app.setBackupPhotos(photos);
    this.state.setCloudBackup({ autoSync: sync });
    const result = await this.app.finishBackupSetup(secret);
    if (!result.ok) throw new Error(result.error);
    return code;
  }

  /** Enters a receipt, and gives its id. A photo of these bytes is kept with it. */
  async addReceipt(merchant: string, photo?: readonly number[]): Promise<string> {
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
      date: '2026-03-01',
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
