import { spawn } from 'node:child_process';
import { constants } from 'node:os';

// A command may start others: Playwright has its servers, Vitest its workers. So each one leads a
// process group, which ends as a whole when this process is told to end. In that group it doesn't hear
// of a Ctrl+C by itself.

let running;
let endedBy;

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    endedBy = signal;
    // Of all signals, this is the one at which Playwright stops its servers.
    if (running) tellAll('SIGINT');
    else process.exit(exitCode());
  });
}

/**
 * Runs a command to its end, and gives its exit code. A quiet one's words come back as `output`; one
 * that takes longer than `limitMs` is ended, and `isTooLong`.
 */
export function runCommand(command, args, { env = process.env, limitMs, quiet = false }) {
  return new Promise((resolve, reject) => {
    const stdio = quiet ? ['ignore', 'pipe', 'pipe'] : ['ignore', 'inherit', 'inherit'];
    running = spawn(command, args, { detached: true, env, stdio });
    let output = '';
    for (const stream of [running.stdout, running.stderr]) {
      stream?.setEncoding('utf8').on('data', (text) => (output += text));
    }
    let isTooLong = false;
    const end = () => {
      isTooLong = true;
      tellAll('SIGKILL');
    };
    const limit = limitMs && setTimeout(end, limitMs);
    running.on('error', reject);
    running.on('close', (status) => {
      running = undefined;
      clearTimeout(limit);
      if (endedBy) process.exit(exitCode());
      resolve({ isTooLong, output, status });
    });
  });
}

function tellAll(signal) {
  try {
    process.kill(-running.pid, signal);
  } catch {
    // All of them have just ended.
  }
}

/** As a shell tells that a signal has ended a command. */
function exitCode() {
  return 128 + constants.signals[endedBy];
}
