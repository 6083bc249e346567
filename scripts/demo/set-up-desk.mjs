// Imports the program's TypeScript: load it with `importSource`.
import { randomUUID } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import path from 'node:path';
import { recordDeadLetter } from '@main/powersync/dead-letters';
import { openDatabase } from '@main/powersync/open-database';
import { memberships } from '@main/powersync/tables/members.tables';
import { systemClock } from '@main/services/access/clock';
import { createNowPlayingConfigStore } from '@main/services/now-playing/now-playing-config-store';
import { DEMO_PRINTER } from '@main/services/printing/print-outlet';
import { createPasswordCipher } from '@main/services/terminals/password-cipher';
import { createTerminalRegistry } from '@main/services/terminals/terminal-registry';
import { createWorkstationConfigStore } from '@main/shell/workstation/workstation-config-store';
import { DEMO_PLAYER } from '../../service/devices/simulated-player';

/** The wizard's station step starts from the stored settings. @param {string} userDataPath */
export async function selectDemoPrinter(userDataPath) {
  mkdirSync(userDataPath, { recursive: true, mode: 0o700 });
  await createWorkstationConfigStore({ userDataPath }).updateConfig({ printerName: DEMO_PRINTER });
}

/** For a desk that has none yet. @param {string} userDataPath @param {import('../demo-gym.mjs').DemoGym} gym */
export async function registerDemoTerminals(userDataPath, { env, terminals }) {
  const app = { userDataPath, resourcesPath: '', isPackaged: false };
  const registry = createTerminalRegistry({ app, clock: systemClock });
  const cipher = createPasswordCipher(
    { env: { ...env, ...process.env } },
    { getSecrets: () => Promise.reject(new Error("The demo's key comes from ENCRYPTION_SECRET.")) },
  );
  for (const { password, ...terminal } of terminals)
    await registry.insert({
      ...terminal,
      connectionMode: 'lan',
      password: await cipher.encryptTerminalPassword(password),
    });
}

/** Members see what this computer's player plays. @param {string} userDataPath */
export async function chooseDemoPlayer(userDataPath) {
  await createNowPlayingConfigStore({ userDataPath }).update({ enabled: true, sourceAppId: DEMO_PLAYER });
}

/**
 * Somebody has tried to delete a plan that members hold: the sync errors page shows the refusal, and trying again brings
 * the same one. For a desk without a replica.
 * @param {string} userDataPath @param {import('../demo-gym.mjs').DemoGym} gym
 */
export async function addRefusedChange(userDataPath, { env, planInUse }) {
  if (!planInUse) return;
  const { db, ready, endThreads } = openDatabase(path.join(userDataPath, 'korvane.powersync.db'));
  await ready;
  const op = /** @type {const} */ ({ table: memberships.name, op: 'DELETE', id: planInUse, clientId: 1 });
  const answer = JSON.stringify({ message: 'Hay socios con este plan: desactívalo en vez de borrarlo' });
  await db.writeTransaction((tx) =>
    recordDeadLetter(tx, {
      id: randomUUID(),
      ops: [op],
      statusCode: 409,
      message: `[PowerSync dispatcher] DELETE ${env.VITE_API_URL}/memberships/${planInUse} → 409: ${answer}`,
      status: 'pending',
    }),
  );
  await db.close();
  await endThreads();
}
