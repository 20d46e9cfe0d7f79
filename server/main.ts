/*
 * Starts the service with settings from the environment, prints where it can be opened and closes
 * it when the process is told to stop. If the start fails, it prints the reason and exits with
 * status 1.
 */
import { networkInterfaces } from 'node:os';
import { DataTrouble } from './base/database';
import { startService } from './start';

const { PORT = '4000', HOST = '127.0.0.1', DATA_DIR = './data', WORLD = 'living', DELAY_MS = '0' } = process.env;
const worlds = ['living', 'still', 'large'] as const;

const service = await startService({
  port: Number(PORT),
  host: HOST,
  dataFolder: DATA_DIR,
  site: process.argv.includes('--dev') ? 'dev' : 'built',
  world: worlds.find((world) => world === WORLD) ?? 'living',
  delayMs: Number(DELAY_MS),
  log: (line) => console.log(line),
}).catch((error) => {
  // `PORT` is text, so it becomes a number first: 4000 leads to 4001, not to 40001.
  if (error.code === 'EADDRINUSE') console.error(`Port ${PORT} is in use. Choose another: PORT=${Number(PORT) + 1} npm start`);
  else console.error(error instanceof DataTrouble || error.syscall ? error.message : error);
  process.exit(1);
});

const addresses =
  HOST === '0.0.0.0'
    ? Object.values(networkInterfaces()).flatMap((list) =>
        (list ?? []).filter(({ family }) => family === 'IPv4').map(({ address }) => `http://${address}:${PORT}`),
      )
    : [service.address];
console.log(`Vemo is open at ${addresses.join(' and ')}`);

// Whatever nobody has foreseen may harm whom it happened to, but not everybody.
process.on('uncaughtException', (error) => console.error(`Not foreseen: ${error.stack}`));

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  // Exits only after closing is done.
  process.once(signal, () => service.close().then(() => process.exit(0)));
}
