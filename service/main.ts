/** The gym's service in small, as a program: `--port`, `--data <folder>`, `--members N`, `--fresh`, `--for-tests`. */
import { rmSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { DATABASE_FILE, startService } from './start';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '4600' },
    data: { type: 'string', default: '.cache/gym' },
    members: { type: 'string', default: '2000' },
    fresh: { type: 'boolean', default: false },
    'for-tests': { type: 'boolean', default: false },
  },
});

const folder = path.resolve(values.data);
if (values.fresh)
  for (const end of ['', '-wal', '-shm']) rmSync(path.join(folder, DATABASE_FILE + end), { force: true });

const service = await startService({
  folder,
  port: Number(values.port),
  members: Number(values.members),
  forTests: values['for-tests'],
});
console.log(`Gym service: ${service.address}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void service.close());
