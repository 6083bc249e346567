// The one gym on which every area is measured. It is generated once and cached; each caller gets a copy.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { openDemoDesk } from '../../demo-desk.mjs';
import { startDemoGym } from '../../demo-gym.mjs';

const SIZE = { members: 10_000, products: 2000, orders: 2000 };

/**
 * A desk of the large gym, signed in and synced.
 * @param {string} account the part of its e-mail before the @ @param {Record<string, string>} [env]
 */
export const openLargeDesk = (account, env) => openDemoDesk({ as: account, env, ...SIZE });

/** The large gym's service without a desk. @returns {Promise<import('../../demo-gym.mjs').DemoGym>} */
export async function startLargeGym() {
  const folder = mkdtempSync(path.join(tmpdir(), 'nubo-bench-'));
  const gym = await startDemoGym({ folder, ...SIZE });
  return {
    ...gym,
    async stop() {
      await gym.stop();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
