import { execFileSync } from 'node:child_process';
import { existsSync, mkdtempSync, readdirSync, renameSync, rmSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { installedProgram, isProgram } from './programs.mjs';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
/** A Mac has its programs outside the PATH. */
const MAC_CHROME = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome';

function installed() {
  return installedProgram(...NAMES) ?? (isProgram(MAC_CHROME) ? MAC_CHROME : undefined);
}

/** Where our own Chromium lies once it is unpacked. */
const UNPACKED = resolve('node_modules/@sparticuz/chromium/unpacked');

/**
 * Its package brings the libraries that a bare Linux lacks, and unpacks them only in the cloud that
 * it is made for. Each run unpacks into a folder of its own, which gets its name when it is whole:
 * what Ctrl+C or another run leaves half done is never started.
 */
function unpack() {
  const folder = mkdtempSync(`${UNPACKED}-`);
  try {
    const script = "(await import('@sparticuz/chromium')).default.executablePath()";
    execFileSync(process.execPath, ['--input-type=module', '--eval', script], {
      env: { ...process.env, TMPDIR: folder, AWS_EXECUTION_ENV: 'AWS_Lambda_nodejs22.x' },
    });
    renameSync(folder, UNPACKED);
  } catch (error) {
    if (!existsSync(UNPACKED)) throw error;
  }
  for (const name of readdirSync(dirname(UNPACKED))) {
    const path = join(dirname(UNPACKED), name);
    if (path.startsWith(`${UNPACKED}-`)) rmSync(path, { recursive: true, force: true });
  }
}

/** The one that VELNO_CHROMIUM names, the installed one, or our own. */
function findBrowser() {
  const executablePath = process.env.VELNO_CHROMIUM || installed();
  if (executablePath) return { executablePath };
  if (process.platform !== 'linux' || process.arch !== 'x64') {
    throw new Error('No Chromium found: install Chrome, or name a Chromium in VELNO_CHROMIUM.');
  }
  if (!existsSync(UNPACKED)) unpack();
  return {
    executablePath: join(UNPACKED, 'chromium'),
    env: { LD_LIBRARY_PATH: join(UNPACKED, 'al2023/lib') },
  };
}

/**
 * How Playwright starts the Chromium to test with, which is to ask nobody for anything. Who adds to
 * its `env` keeps what is there.
 */
export function browserOptions() {
  const { executablePath, env } = findBrowser();
  return {
    executablePath,
    args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    env: {
      ...process.env,
      ...env,
      FONTCONFIG_FILE: resolve('scripts/fonts.conf'),
      // Without a language, it gives no file a name that has more than ASCII in it.
      LC_ALL: 'C.UTF-8',
    },
  };
}
