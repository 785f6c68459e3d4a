import { toBackupState } from '../src/domain/backup/backup-state';
import { photoKeysIn, toBase64 } from '../src/services/backup/in-steps';
import { backupTextInSteps } from '../src/store/stored-text';
import { tenYearStore } from './ten-year-store';

// What a backup does with all records, but for what runs beside the script. The screen can't answer
// before a step ends, so the longest one counts.

let stepFrom = 0;
let longest = 0;

function endStep(): void {
  longest = Math.max(longest, Date.now() - stepFrom);
}

// Takes the place of the pauses.
Object.assign(globalThis, {
  setTimeout(resume: () => void) {
    endStep();
    void Promise.resolve().then(() => {
      stepFrom = Date.now();
      resume();
    });
  },
});

const ROUNDS = 5;

/** The least that the work took, as a whole and at a time. It gets a value made beside the clock. */
async function timesOf<Value>(make: () => Value, work: (value: Value) => Promise<unknown>) {
  const least = { all: Number.POSITIVE_INFINITY, atATime: Number.POSITIVE_INFINITY };
  for (let round = 0; round < ROUNDS; round += 1) {
    const value = make();
    longest = 0;
    const from = Date.now();
    stepFrom = from;
    await work(value);
    endStep();
    least.all = Math.min(least.all, Date.now() - from);
    least.atATime = Math.min(least.atATime, longest);
  }
  return least;
}

const store = tenYearStore();
const text = JSON.stringify(store);
const receipts = JSON.stringify(store.receipts.slice(0, 1000));
const state = toBackupState(store);
const same = () => state;
/** Records that nothing has seen yet. */
const fresh = () => toBackupState(JSON.parse(text));

async function run(): Promise<void> {
  const parse = await timesOf(same, async () => JSON.parse(receipts));
  const print = async <Value>(
    name: string,
    make: () => Value,
    work: (value: Value) => Promise<unknown>,
  ) => {
    const { all, atATime } = await timesOf(make, work);
    const [whole, most] = [all, atATime].map((time) => (time / parse.all).toFixed(1));
    console.log(`  ${whole} × ${name}, ${most} × at a time`);
  };
  console.log('Backing up ten years of records, against JSON.parse of 1,000 receipts');
  await print('the text when nothing was saved before', fresh, (value) => backupTextInSteps(value));
  await print('the text after a save', same, (value) => backupTextInSteps(value));
  await print('the first search for photos', fresh, photoKeysIn);
  await print('each later one', same, photoKeysIn);
  await print('the text of what is sent', () => new Uint8Array(5 * 1024 * 1024), toBase64);
}

void run();
