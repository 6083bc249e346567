/** Members' links to the member app: most regulars have it, a few are invited, a few have left it. */
import { acceptInvitation, createAppLinksTable, inviteToApp, revokeAppLink } from '../books/app-links';
import type { DemoBuilder } from './builder';

/** The name that a member chooses in the app: the start of their e-mail address. */
export const appNameOf = (email: string) => email.slice(0, email.indexOf('@'));

export function addAppLinks(demo: DemoBuilder): void {
  const { random, store } = demo;
  createAppLinksTable(store);
  const reachable = store.all<{ id: string; email: string; joined: string; status: string }>(
    `SELECT m.id, u.email, m.join_date AS joined, m.membership_status AS status FROM members m
     JOIN "USERS" u ON u.id = m.user_id WHERE u.email IS NOT NULL ORDER BY m.rowid`,
  );
  for (const { id, email, joined, status } of reachable) {
    const state = random.weighted([
      ['linked', status === 'ACTIVE' ? 70 : 25],
      ['invited', 8],
      ['revoked', status === 'ACTIVE' ? 4 : 12],
      ['none', status === 'ACTIVE' ? 18 : 55],
    ] as const);
    if (state === 'none') continue;
    const wanted = demo.daysAgo(state === 'invited' ? random.int(1, 5) : random.int(20, 300));
    demo.book('', demo.atOrNow(wanted > joined ? wanted : joined, '21:30'), (keeper) => {
      inviteToApp(keeper, id);
      if (state !== 'invited') acceptInvitation(keeper, id, appNameOf(email));
    });
    if (state === 'revoked') demo.book('', demo.atOrNow(demo.today, '06:00'), (keeper) => revokeAppLink(keeper, id));
  }
}
