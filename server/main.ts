import { startService } from './service';

const { PORT = '4000', HOST = '127.0.0.1', DATA_DIR = './data', WORLD = 'living' } = process.env;

const worlds = ['living', 'still', 'large'] as const;

const service = await startService({
  port: Number(PORT),
  host: HOST,
  dataFolder: DATA_DIR,
  site: process.argv.includes('--dev') ? 'dev' : 'built',
  world: worlds.find((world) => world === WORLD) ?? 'living',
  log: (line) => console.log(line),
});
console.log(`Vemo is open at ${service.address}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => service.close().then(() => process.exit(0)));
}
