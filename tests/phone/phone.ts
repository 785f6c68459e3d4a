import { fork, type ChildProcess } from 'node:child_process';
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect } from '@playwright/test';
import FEATURES from '../../src/services/config/features.json' with { type: 'json' };

/** What is switched off for users is on where the app is tested. */
const ALL_FEATURES = Object.keys(FEATURES).join(',');

const KEY = 'velno.store.key.v1';

/** The day on every phone, so that no test depends on when it runs. */
export const TODAY = '2026-03-10';

type Stored = { onboarded: boolean; shifts: readonly { id: string; title: string }[] };

/** A phone with the app on it. What it stores outlasts the app's end, as on a real one. */
export class Phone {
  /** What nothing caught, and what the app reported to its makers. */
  readonly faults: string[] = [];
  readonly #storage = mkdtempSync(join(tmpdir(), 'velno-phone-'));
  readonly #stateFile = join(this.#storage, 'documents/velno-state.enc');
  readonly #itemsFile = join(this.#storage, 'items.json');
  #app: ChildProcess | undefined;
  #calls = 0;

  constructor() {
    for (const folder of ['documents', 'cache']) mkdirSync(join(this.#storage, folder));
  }

  /** Has the app find this state when it next starts: sealed, as it would have saved it. */
  store(state: object, version = 4): void {
    const key = randomBytes(32);
    const nonce = randomBytes(12);
    const cipher = createCipheriv('aes-256-gcm', key, nonce);
    const sealed = [nonce, cipher.update(JSON.stringify({ state, version })), cipher.final()];
    const file = Buffer.concat([...sealed, cipher.getAuthTag()]);
    writeFileSync(this.#stateFile, file.toString('hex'));
    const items = { secrets: { [KEY]: key.toString('hex') } };
    writeFileSync(this.#itemsFile, JSON.stringify(items));
  }

  /** Has the next start be one by a tap on a notification. */
  tapNotification(identifier: string, data: object): void {
    const items = JSON.parse(readFileSync(this.#itemsFile, 'utf8'));
    const tapped = { notification: { request: { identifier, content: { data } } } };
    writeFileSync(this.#itemsFile, JSON.stringify({ ...items, notifications: { tapped } }));
  }

  hasTap(): boolean {
    return JSON.parse(readFileSync(this.#itemsFile, 'utf8')).notifications?.tapped !== undefined;
  }

  /** Puts a file into the app's documents. */
  storeFile(path: string, content: string): void {
    const file = join(this.#storage, 'documents', path);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, content);
  }

  #filesIn(folder: string): string[] {
    const root = join(this.#storage, folder);
    const paths = readdirSync(root, { recursive: true, encoding: 'utf8' });
    return paths.filter((path) => statSync(join(root, path)).isFile());
  }

  /** The files in the app's cache, by their paths. */
  cachedFiles(): Map<string, Buffer> {
    const read = (path: string) => readFileSync(join(this.#storage, 'cache', path));
    return new Map(this.#filesIn('cache').map((path) => [path, read(path)]));
  }

  /** The names of all that the app keeps on the phone. */
  kept() {
    const { secrets = {}, values = {} } = JSON.parse(readFileSync(this.#itemsFile, 'utf8'));
    return {
      files: ['documents', 'cache'].flatMap((folder) => this.#filesIn(folder)),
      items: [...Object.keys(secrets), ...Object.keys(values)],
    };
  }

  /** The state as the app has saved it. */
  stored(): Stored {
    if (!existsSync(this.#stateFile)) return { onboarded: false, shifts: [] };
    const { secrets } = JSON.parse(readFileSync(this.#itemsFile, 'utf8'));
    const file = Buffer.from(readFileSync(this.#stateFile, 'utf8'), 'hex');
    const key = Buffer.from(secrets[KEY], 'hex');
    const cipher = createDecipheriv('aes-256-gcm', key, file.subarray(0, 12));
    cipher.setAuthTag(file.subarray(-16));
    const plain = Buffer.concat([cipher.update(file.subarray(12, -16)), cipher.final()]);
    return JSON.parse(plain.toString()).state;
  }

  /** Starts the app, anew if it runs. */
  async start(): Promise<void> {
    await this.#end();
    const app = fork(join(__dirname, 'device.mjs'), [this.#storage, `${TODAY}T15:00:00Z`], {
      env: { ...process.env, TZ: 'America/Chicago', VELNO_FEATURES: ALL_FEATURES },
      execArgv: [],
    });
    this.#app = app;
    app.on('message', ({ fault }: { fault?: string }) => {
      if (fault) this.faults.push(fault);
    });
    await this.#answer('started', true);
  }

  /** Opens a link, and waits until the screen stands still. */
  async open(path: string): Promise<void> {
    await this.#tell('open', path);
    await this.#tell('settle');
  }

  async press(label: string): Promise<void> {
    await expect.poll(() => this.#tell('press', label), `"${label}" to press`).toBe(true);
  }

  /** Whether there is something of that name to press; then it is pressed. */
  tryToPress = (label: string) => this.#tell('press', label);

  /** Puts the owner's finger on the phone, or another one, when it asks for it. */
  async answerPrompt(isOwner: boolean): Promise<void> {
    await expect.poll(() => this.#tell('answerPrompt', isOwner), 'the prompt').toBe(true);
  }

  async type(label: string, text: string): Promise<void> {
    await expect.poll(() => this.#tell('type', label, text), `the field "${label}"`).toBe(true);
  }

  async shows(text: string): Promise<void> {
    await expect.poll(() => this.text(), { message: this.faults.join('\n') }).toContain(text);
  }

  async text(): Promise<string> {
    return String(await this.#tell('shownText'));
  }

  goBack = () => this.#tell('goBack');
  leave = () => this.#tell('leave');
  comeBack = () => this.#tell('comeBack');
  reportCount = () => this.#tell('reportCount');

  async throwAway(): Promise<void> {
    await this.#end();
    rmSync(this.#storage, { recursive: true, force: true });
  }

  async #tell(name: string, ...values: readonly unknown[]): Promise<unknown> {
    const id = ++this.#calls;
    const answer = this.#answer('id', id);
    this.#app?.send({ id, name, values });
    return answer;
  }

  #answer(key: string, value: unknown): Promise<unknown> {
    const app = this.#app;
    return new Promise((resolve, reject) => {
      const listen = (message: Record<string, unknown>) => {
        if (message[key] !== value) return;
        app?.off('message', listen).off('exit', fail);
        resolve(message.result);
      };
      const fail = () => reject(new Error(`The app has ended.\n${this.faults.join('\n')}`));
      app?.on('message', listen).once('exit', fail);
    });
  }

  async #end(): Promise<void> {
    const app = this.#app;
    this.#app = undefined;
    if (!app || app.exitCode !== null) return;
    const ended = new Promise((resolve) => app.once('exit', resolve));
    app.kill('SIGKILL');
    await ended;
  }
}
