// An agreement with 1,000 accredited members, from the click until its page or its members are painted.
import { figure, median } from './support/figure.mjs';
import { execute, query, stopUploads, TIMED } from './support/in-page.mjs';
import { openLargeDesk } from './support/large-gym.mjs';

const MEMBERS = 1000;
const ROUNDS = 7;

/** Takes the agreement's id, then how many links to add. */
const ACCREDIT_SQL = `INSERT INTO corporate_agreement_members
    (id, agreement_id, member_id, status, verification_expires_at, created_at, updated_at, is_synced)
  SELECT uuid(), ?, id, 'ACTIVE', date('now', '+90 days'), created_at, created_at, 0 FROM members
  WHERE membership_status = 'ACTIVE' AND id NOT IN (SELECT member_id FROM corporate_agreement_members) LIMIT ?`;

export async function measure() {
  const desk = await openLargeDesk('direccion');
  const { page, gym } = desk;
  try {
    await stopUploads(gym);
    const [{ id, links }] = await query(
      page,
      'SELECT agreement_id AS id, count(*) AS links FROM corporate_agreement_members GROUP BY 1 ORDER BY 2 DESC',
    );
    await execute(page, ACCREDIT_SQL, id, MEMBERS - links);

    /** @type {(target: string, isDone: string) => Promise<number>} */
    const timedClick = (target, isDone) => page.evaluate(`(${TIMED})(() => ${target}.click(), () => ${isDone})`);
    const shows = (/** @type {string} */ text) => `document.querySelector('main').textContent.includes('${text}')`;
    const link = `main a[href$="${id}"]`;
    const opening = [];
    const listing = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Empties the cache, so that the page has to read everything.
      await page.evaluate("location.hash = '#/corporate-agreements'");
      await page.reload();
      await page.locator(link).waitFor();
      // Lets the desk finish prefetching its pages.
      await page.waitForTimeout(5000);
      opening.push(await timedClick(`document.querySelector('${link}')`, shows('Impacto estimado')));
      const tab = `document.querySelector('[role=tab][aria-label="Socios acreditados"]')`;
      listing.push(await timedClick(tab, shows(`de ${MEMBERS.toLocaleString('es-MX')} vínculos`)));
    }
    return [
      figure({ name: 'agreement with 1,000 members, its page', value: median(opening), unit: 'ms', atMost: 150 }),
      figure({ name: 'agreement with 1,000 members, their list', value: median(listing), unit: 'ms', atMost: 150 }),
    ];
  } finally {
    await desk.close();
  }
}
