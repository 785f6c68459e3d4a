import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
/** A Mac has its programs outside the PATH. */
const MAC_CHROME = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';

function isProgram(file) {
  try {
    accessSync(file, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function installed() {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const onPath = folders.flatMap((folder) => NAMES.map((name) => join(folder, name)));
  return [...onPath, MAC_CHROME].find(isProgram);
}

/** The one that VELNO_CHROMIUM names, the installed one, or our own. */
async function findBrowser() {
  const found = process.env.VELNO_CHROMIUM || installed();
  if (found) return found;
  if (process.platform !== 'linux' || process.arch !== 'x64') {
    throw new Error('No Chromium found: install Chrome, or name a Chromium in VELNO_CHROMIUM.');
  }
  const { default: packaged } = await import('@sparticuz/chromium');
  return packaged.executablePath();
}

/** How Playwright starts the Chromium to test with, which is to ask nobody for anything. */
export async function browserOptions() {
  return {
    executablePath: await findBrowser(),
    args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
  };
}
