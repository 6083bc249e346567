// What several areas do in the desk's page.
import { randomUUID } from 'node:crypto';

/** @typedef {import('playwright-core').Page} Page */

/** Source of a function for the page: the milliseconds from `act()` until the change that `isDone()` sees is painted. */
export const TIMED = `async (act, isDone) => {
  const started = performance.now();
  const done = new Promise((resolve, reject) => {
    const observer = new MutationObserver(() => {
      if (!isDone()) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(document.body, { subtree: true, childList: true, characterData: true });
    setTimeout(() => reject(new Error('The expected change did not come: ' + document.body.innerText.slice(-500))), 30_000);
  });
  act();
  await done;
  // A message arrives right after the frame; a timer would also wait for the beep.
  const { port1, port2 } = new MessageChannel();
  const painted = new Promise((resolve) => (port1.onmessage = resolve));
  requestAnimationFrame(() => port2.postMessage(null));
  await painted;
  return performance.now() - started;
}`;

/** Empties the query cache, so that the next page is read in full. @param {Page} page */
export async function startAgain(page) {
  // A page without reads of its own.
  await page.evaluate("location.hash = '#/admin/finance'");
  await page.reload();
  await page.locator('main a[href*="cash-cut"]').waitFor();
  // Lets the desk finish prefetching its pages.
  await page.waitForTimeout(2500);
}

/** @param {Page} page @param {'query' | 'execute'} method @param {string} sql @param {unknown[]} params */
async function callReplica(page, method, sql, params) {
  const answer = /** @type {import('@main/bridge/envelope').ResultEnvelope<any>} */ (
    await page.evaluate(`api.db.${method}(...${JSON.stringify([sql, params])})`)
  );
  if (!answer.success) throw new Error(answer.error.message);
  return answer.data;
}

/** Reads the desk's replica. @param {Page} page @param {string} sql @param {unknown[]} params @returns {Promise<any[]>} */
export const query = (page, sql, ...params) => callReplica(page, 'query', sql, params);

/** Changes the desk's replica. @param {Page} page @param {string} sql @param {unknown[]} params */
export const execute = (page, sql, ...params) => callReplica(page, 'execute', sql, params);

/** Cuts the desk off from its server: uploads are not part of a measurement. @param {{ address: string }} gym */
export const stopUploads = (gym) =>
  fetch(`${gym.address}/control`, { method: 'POST', body: '{"set":{"restUp":false,"syncUp":false}}' });

/** Opens a cash session without going through its dialog. @param {Page} page @param {string} account */
export async function openDrawer(page, account) {
  const [user] = await query(page, 'SELECT id, branch_id FROM "USERS" WHERE email LIKE ?', `${account}@%`);
  const now = new Date().toISOString();
  const session = {
    id: randomUUID(),
    user_id: user.id,
    branch_id: user.branch_id,
    register_id: 'MAIN-REGISTER',
    status: 'OPEN',
    opening_balance: 500,
    opened_at: now,
    created_at: now,
    updated_at: now,
    is_synced: 0,
  };
  const columns = Object.keys(session);
  const sql = `INSERT INTO cash_register_sessions (${columns.join()}) VALUES (${columns.map(() => '?').join()})`;
  await execute(page, sql, ...Object.values(session));
  return session;
}

/** Source of a function for the page: times `timed`, and gives the longest time between two frames meanwhile. */
export const WITH_FRAMES = `async (timed) => {
  let [longest, last, isDone] = [0, performance.now(), false];
  const onFrame = (now) => {
    [longest, last] = [Math.max(longest, now - last), now];
    if (!isDone) requestAnimationFrame(onFrame);
  };
  requestAnimationFrame(onFrame);
  const total = await timed();
  // A chart, for instance, is drawn a frame after its card.
  await new Promise((resolve) => setTimeout(resolve, 200));
  isDone = true;
  return { total, longest };
}`;
