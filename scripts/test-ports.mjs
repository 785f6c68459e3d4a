import { connect } from 'node:net';

/** Another first port lets two checkouts run their tests side by side. */
const FIRST = Number(process.env.VELNO_TEST_PORT ?? 4173);

/** Where the browser tests find what they open. */
export const TEST_PORTS = { app: FIRST, gallery: FIRST + 1, published: FIRST + 2 };

/** Ends the command with one plain sentence where something else answers at one of them. */
export async function assertFreePorts() {
  for (const port of Object.values(TEST_PORTS)) {
    if (!(await isTaken(port))) continue;
    console.error(
      `Port ${port} is taken: end what runs there, or test at other ports with ` +
        `VELNO_TEST_PORT=${FIRST + 100} npm test.`,
    );
    process.exit(1);
  }
}

function isTaken(port) {
  return new Promise((resolve) => {
    const socket = connect(port, 'localhost');
    socket.on('error', () => resolve(false));
    socket.on('connect', () => {
      socket.destroy();
      resolve(true);
    });
  });
}
