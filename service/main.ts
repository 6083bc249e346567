/** The gym's service in small, as a program: `--port`, `--data <folder>`, `--members N`, `--products N`, `--fresh`, `--storage-origin <https name>`, `--for-tests`. */
import { existsSync, mkdirSync, rmSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { copyPreparedGym } from './demo/prepared-gym';
import { DATABASE_FILE, startService } from './start';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '4600' },
    data: { type: 'string', default: '.cache/gym' },
    members: { type: 'string', default: '2000' },
    // No more than the price list has.
    products: { type: 'string', default: '0' },
    fresh: { type: 'boolean', default: false },
    'storage-origin': { type: 'string' },
    'for-tests': { type: 'boolean', default: false },
  },
});

const folder = path.resolve(values.data);
const database = path.join(folder, DATABASE_FILE);
if (values.fresh) for (const end of ['', '-wal', '-shm']) rmSync(database + end, { force: true });
if (!existsSync(database)) {
  mkdirSync(folder, { recursive: true });
  copyPreparedGym(database, path.resolve('.cache/demo-gym'), Number(values.members), Number(values.products));
}

const service = await startService({
  folder,
  port: Number(values.port),
  storageOrigin: values['storage-origin'],
  forTests: values['for-tests'],
});
console.log(`Gym service: ${service.address}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void service.close());
