import { afterAll, expect, it, vi } from 'vitest';
import { contentText } from '@/domain/merging/same-content';
import { AssignmentStatusSchema } from '@/domain/records/assignment';
import type { Receipt } from '@/domain/records/receipt';
import { findById } from '@/domain/values/find-by-id';
import { BackupPhone, pass } from '../../../tests/phones-with-backup';
import { randomNumbers } from '../../../tests/random-numbers';
import { createStandInServer } from '../../../tests/stand-in-server';

// HISTORIES=1000 STEPS=60 plays more and longer ones.
const histories = Number(process.env.HISTORIES ?? 15);
const steps = Number(process.env.STEPS ?? 25);

afterAll(() => void vi.useRealTimers());

const NIGHT = {
  source: 'manual',
  start: '2026-03-20T23:00:00.000Z',
  end: '2026-03-21T11:00:00.000Z',
} as const;
const MARCH = {
  hospitalId: 'h1',
  startDate: '2026-03-01',
  endDate: '2026-03-31',
  status: 'active',
} as const;

/** What someone knows of a receipt: its last name, and whether it was deleted last, or edited. */
type Said = {
  readonly name: string;
  /**
   * Falls behind `at` when something other than the name is edited later, so that `hear` can take
   * the name from one side and the rest from the other.
   */
  readonly namedAt: number;
  readonly isDeleted: boolean;
  readonly at: number;
};
type Memory = Map<string, Said>;

/** A name stays when something else of the receipt is edited later. A deletion is about all of it. */
function hear(memory: Memory, other: Memory): void {
  for (const [id, said] of other) {
    const known = memory.get(id);
    // An equal `at` lets `said` win. Entries are replaced and not changed in place, so copied maps
    // can share them.
    const later = known && known.at > said.at ? known : said;
    const isMixed = known && !known.isDeleted && !said.isDeleted;
    // For example, known has name A with `namedAt` 3 and `at` 9, and said has name B with both at
    // 5. The result keeps `at` 9 but takes B with `namedAt` 5. Had either been deleted, the one
    // with the later `at` would have won whole.
    const named = isMixed && known.namedAt > said.namedAt ? known : said;
    memory.set(id, isMixed ? { ...later, name: named.name, namedAt: named.namedAt } : later);
  }
}

type Owned = { readonly phone: BackupPhone; memory: Memory };

/** Three phones of one user, who edits, backs up, syncs, changes the code and loses phones. */
class History {
  readonly log: string[] = [];
  /**
   * Acts, phones and records are all drawn from this one sequence, so a draw added or moved
   * changes the rest of the history for the same seed.
   */
  private readonly draw: (below: number) => number;
  private inVault: Memory = new Map();
  private code = '';
  /** Another phone may have had them, or not. */
  private readonly deletedPhotos = new Set<string>();
  /**
   * A counter that `say` moves on by one, so no two statements in a history tie. It has nothing to
   * do with the phones' clock.
   */
  private time = 0;

  constructor(
    private readonly phones: readonly Owned[],
    seed: number,
  ) {
    this.draw = randomNumbers(seed);
  }

  private pick<Item>(items: readonly Item[]): Item | undefined {
    return items[this.draw(items.length)];
  }

  /** Without a name, something else of the receipt was edited. */
  private say({ memory }: Owned, id: string, said: { name?: string; isDeleted?: boolean }): void {
    // An edit without a name needs an entry for this id already, or the lookups below throw. Any
    // edit also sets `isDeleted` back to false.
    const at = (this.time += 1);
    const { name = memory.get(id)!.name, isDeleted = false } = said;
    const namedAt = said.name === undefined ? memory.get(id)!.namedAt : at;
    memory.set(id, { name, namedAt, isDeleted, at });
  }

  async begin(): Promise<void> {
    const [first, ...others] = this.phones;
    for (const owned of this.phones) {
      await owned.phone.wipe();
      owned.memory = new Map();
    }
    this.code = await first!.phone.setUp({ photos: true });
    for (const owned of others) await this.restore(owned);
  }

  private async restore(owned: Owned): Promise<void> {
    await owned.phone.wipe();
    await owned.phone.restore(this.code);
    owned.phone.app.setBackupPhotos(true);
    // A copy, or later edits on this phone would show up in the vault's model. What the phone had
    // not brought to the vault is forgotten here too, so its loss is no failure.
    owned.memory = new Map(this.inVault);
  }

  async step(): Promise<void> {
    const owned = this.pick(this.phones)!;
    const { memory, phone } = owned;
    const receipt = this.pick(phone.state.receipts);
    // Each naming of a receipt moves `time` on, so no two receipts get the same name. `end` relies
    // on that when it looks photos up by merchant.
    const name = `Receipt ${this.time}`;
    const acts: Record<string, () => Promise<void> | void> = {
      adds: async () =>
        this.say(owned, await phone.addReceipt(name, this.draw(2) ? [this.time, 7] : undefined), {
          name,
        }),
      edits: () => {
        if (!receipt) return;
        phone.state.saveReceipt({ ...receipt, merchant: name });
        this.say(owned, receipt.id, { name });
      },
      'works and claims': () => this.work(owned, name, receipt),
      deletes: () => {
        if (!receipt || this.draw(2)) return;
        phone.state.deleteReceipt(receipt.id);
        this.say(owned, receipt.id, { isDeleted: true });
      },
      'backs up': async () => {
        await this.withCode(owned, () => phone.app.backUpNow());
        // Only the vault learns here: the phone's own memory stays as it was, unlike after a sync.
        hear(this.inVault, memory);
      },
      syncs: () => this.sync(owned),
      'changes the code': async () => {
        if (this.draw(2)) return;
        // It takes in what the vault holds, which goes on under the old code.
        await this.withCode(owned, () => phone.app.rotateRecoveryCode());
        hear(memory, this.inVault);
      },
      'saves the new code': async () => {
        const code = await phone.app.pendingNewCode();
        if (!code) return;
        // The spread gives `error` a value of undefined when the result carries none.
        const { error } = { error: undefined, ...(await phone.app.finishRotation()) };
        // Another phone was faster, and its code is the one that all go on with.
        if (error === 'code_changed') return;
        expect(error).toBe(undefined);
        this.code = code;
        hear(memory, this.inVault);
        this.inVault = new Map(memory);
      },
      'leaves it at the old code': async () => {
        if (this.draw(3) === 0) expect(await phone.app.cancelRotation()).toEqual({ ok: true });
      },
      'deletes its photos': async () => {
        if (this.draw(4)) return;
        for (const { imageUri } of phone.state.receipts) {
          if (imageUri) this.deletedPhotos.add(imageUri);
        }
        await phone.app.deleteAllPhotos();
        await phone.app.forgetBackedUpPhotos();
      },
      'is lost': async () => {
        if (this.draw(3) === 0) await this.restore(owned);
      },
    };
    const act = this.pick(Object.keys(acts))!;
    // Logged before it runs, so the act that fails is the last one in the message.
    this.log.push(`${this.phones.indexOf(owned)} ${act}`);
    pass();
    await acts[act]!();
  }

  /** Records of other kinds, for which it is enough that the phones agree. */
  private work(owned: Owned, name: string, receipt: Receipt | undefined): void {
    const { state } = owned.phone;
    const shift = this.pick(state.shifts);
    const acts = [
      () => state.saveShift({ ...(shift ?? NIGHT), title: name }),
      () => state.saveShift({ ...NIGHT, title: name }),
      () => shift && state.deleteShift(shift.id),
      () => state.saveAssignment({ ...(this.pick(state.assignments) ?? MARCH), title: name }),
      () => {
        const assignment = this.pick(state.assignments);
        const status = this.pick(AssignmentStatusSchema.options);
        if (assignment && status) state.setAssignmentStatus(assignment.id, status);
        // That edits the receipts whose money moves.
        for (const { id, userEditedAt } of owned.phone.state.receipts) {
          // `state` was read before the status changed and `owned.phone.state` after it, so a
          // differing `userEditedAt` marks a receipt that this act edited.
          const before = findById(state.receipts, id);
          if (before?.userEditedAt !== userEditedAt) this.say(owned, id, {});
        }
      },
      () => {
        if (!receipt || !shift) return;
        state.setAllocations(receipt.id, [{ shiftId: shift.id, amountCents: 5 }]);
        // That edits the receipt, too.
        this.say(owned, receipt.id, {});
      },
    ];
    this.pick(acts)!();
  }

  /** Does it again with the new code, when the phone hears that another has changed it. */
  private async withCode<Result extends { readonly ok: boolean; readonly error?: string }>(
    { phone }: Owned,
    act: () => Promise<Result>,
  ): Promise<Result> {
    let result = await act();
    if (result.error === 'code_changed') {
      expect(await phone.app.adoptRecoveryCode(this.code)).toEqual({ ok: true });
      result = await act();
    }
    // There is one retry only: a second `code_changed`, like any other error, fails the history.
    expect(result).toMatchObject({ ok: true });
    return result;
  }

  async sync(owned: Owned): Promise<void> {
    const { app, state } = owned.phone;
    state.setCloudBackup({ autoSync: true });
    await this.withCode(owned, async () => {
      const result = await app.syncWithVault({ force: true });
      if (result.status === 'synced') return { ok: true };
      // The reason for a skipped sync goes into `error`, where `withCode` looks for
      // `code_changed`.
      return { ok: false, error: result.status === 'skipped' ? result.reason : result.message };
    });
    state.setCloudBackup({ autoSync: false });
    hear(owned.memory, this.inVault);
    this.inVault = new Map(owned.memory);
  }

  async end(): Promise<void> {
    // One round is not enough: the first phone syncs before the others have brought their changes,
    // and gets those in the second.
    for (let round = 0; round < 2; round += 1) {
      for (const owned of this.phones) await this.sync(owned);
    }
    const known = [...this.inVault.values()].filter(({ isDeleted }) => !isDeleted);
    const names = known.map(({ name }) => name).sort();
    for (const { phone } of this.phones) {
      expect(phone.merchants).toEqual(names);
      const photos = await phone.photos();
      const lost = phone.state.receipts.filter(
        ({ imageUri, merchant }) => photos[merchant] === null && !this.deletedPhotos.has(imageUri!),
      );
      expect(lost).toEqual([]);
      expect(sharedBy(phone)).toEqual(sharedBy(this.phones[0]!.phone));
    }
  }
}

/** What phones hold alike once they are in step, in whatever order. */
function sharedBy({ state }: BackupPhone) {
  const { allocations, assignments, receipts, shifts } = state;
  return [allocations, assignments, receipts, shifts].map((list) => list.map(contentText).sort());
}

it('loses nothing that was backed up, whatever phones do to each other', async () => {
  const server = createStandInServer();
  const phones: Owned[] = [];
  for (let i = 0; i < 3; i += 1) {
    phones.push({ phone: await BackupPhone.start(server), memory: new Map() });
  }
  for (let seed = 1; seed <= histories; seed += 1) {
    const history = new History(phones, seed);
    try {
      await history.begin();
      for (let step = 0; step < steps; step += 1) await history.step();
      await history.end();
    } catch (error) {
      // The seed and the acts tell which history failed. To play it again, keep `STEPS` the same
      // and set `HISTORIES` to at least that seed, as seeds count up from 1.
      throw new Error(`History ${seed}: ${history.log.join(', ')}`, { cause: error });
    }
  }
}, 600_000);
