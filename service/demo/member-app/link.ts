/*
 * Accepts a member's invitation in place of the app, on a running demo. It finds the member by
 * number, stops if the link exists, and otherwise lets acceptInvitation decide whether there is an
 * invitation to accept.
 */
import { acceptInvitation, isLinked } from '../../books/app-links';
import { Clock } from '../../core/clock';
import { appNameOf } from '../app-links';
import type { Verb } from '../verb';

export default {
  usage: '<member number>',
  description: 'Accepts the invitation that a member was sent.',
  run({ service: { store } }, [number]) {
    if (!number) throw new Error(`Say who: ${this.usage}.`);
    // The typed number is put in upper case, so "qro…" finds a member too. Deleted members are not
    // found.
    const member = store.get<{ id: string; name: string; email: string | null }>(
      `SELECT m.id, u.name, u.email FROM members m JOIN "USERS" u ON u.id = m.user_id
       WHERE m.member_number = upper(?) AND m.deleted_at IS NULL`,
      number,
    );
    if (!member) throw new Error(`No member has the number "${number}". Give it whole, as "Socios" shows it.`);
    const { id, name, email } = member;
    if (isLinked(store, id)) return `${name} has linked the app already.`;
    // The app's name for the member comes from the email; without one, the gym's name for the
    // member is used.
    if (!acceptInvitation({ store, clock: new Clock() }, id, email ? appNameOf(email) : name))
      throw new Error(`${name} has no valid invitation. "Invitar a Nubo" on the member's page sends one.`);
    return `${name} has linked the app. The desk keeps a link's state for 30 seconds; then open the member's page again.`;
  },
} satisfies Verb;
