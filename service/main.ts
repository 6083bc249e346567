/**
 * The local backend with the demo gym, as a program. Options: `--port`, `--data <folder>`, `--members N`, `--products N`,
 * `--orders N`, `--fresh`, `--storage-origin <https origin>`, `--for-tests`. scripts/demo-gym.mjs starts it and talks to it over IPC.
 */
import { existsSync, mkdirSync, rmSync } from 'node:fs';
import path from 'node:path';
import { parseArgs } from 'node:util';
import { catchUp } from './demo/catch-up';
import { DEVICES_FILE, openDemoNetwork } from './demo/demo-network';
import { DEMO_PASSWORD, demoAccounts } from './demo/essentials';
import { copyPreparedGym } from './demo/prepared-gym';
import { runVerb } from './demo/run-verb';
import type { DeskSimulation } from './demo/verb';
import { DATABASE_FILE, startService } from './start';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '4600' },
    data: { type: 'string', default: '.cache/gym' },
    members: { type: 'string', default: '2000' },
    // With 0, only the products of the price list.
    products: { type: 'string', default: '0' },
    // Purchase orders beside the usual ones, all in the first branch.
    orders: { type: 'string', default: '0' },
    fresh: { type: 'boolean', default: false },
    'storage-origin': { type: 'string' },
    'for-tests': { type: 'boolean', default: false },
  },
});

// The process that started this one ends it by closing their channel, which its own end does too.
let end = (): void => process.exit();
process.once('disconnect', () => end());
if (process.connected === false) end();

const folder = path.resolve(values.data);
const database = path.join(folder, DATABASE_FILE);
if (values.fresh)
  for (const name of [DATABASE_FILE, `${DATABASE_FILE}-wal`, `${DATABASE_FILE}-shm`, DEVICES_FILE])
    rmSync(path.join(folder, name), { force: true });
if (!existsSync(database)) {
  mkdirSync(folder, { recursive: true });
  copyPreparedGym(database, path.resolve('.cache/demo-gym'), {
    members: Number(values.members),
    products: Number(values.products),
    orders: Number(values.orders),
  });
}

const service = await startService({
  folder,
  port: Number(values.port),
  storageOrigin: values['storage-origin'],
  forTests: values['for-tests'],
});
catchUp(service.store, Date.now());
const { network, registered, save } = await openDemoNetwork(service.store, folder, Date.now());

function tellParent(message: object): void {
  if (process.connected) process.send?.(message);
}
const tellDesk = (change: DeskSimulation) => tellParent({ desk: change });
process.on('message', async ({ id, words }: { id: string; words: string[] }) =>
  tellParent({ id, result: await runVerb({ service, network, tellDesk }, words) }),
);
// The server alone keeps the process running.
process.channel?.unref();
end = () => {
  // Ctrl+C reaches this process too, before the other one ends it.
  end = () => {};
  save();
  void Promise.all([service.close(), network.close()]);
};
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.once(signal, () => end());

console.log(`Gym service: ${service.address}`);
tellParent({
  ready: {
    network: network.folder,
    terminals: registered,
    address: service.address,
    accounts: demoAccounts,
    password: DEMO_PASSWORD,
  },
});
