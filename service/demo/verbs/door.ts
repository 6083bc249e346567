import { templateOf } from '../../devices/simulated-reader';
import { VERDICTS } from '../../devices/terminal/simulated-terminal';
import { firstBranchId, IS_STAFF } from '../demo-network';
import type { RunningDemo, Verb } from '../verb';

const KINDS = new Map([
  ['member', `m.membership_status = 'ACTIVE'`],
  ['expired', `m.membership_status = 'EXPIRED' AND NOT ${IS_STAFF}`],
  ['staff', IS_STAFF],
]);

function findPerson({ service: { store } }: RunningDemo, who: string) {
  const kind = KINDS.get(who);
  const person = store.get<{ name: string; folio: string; number: string | null }>(
    `SELECT u.name || ' ' || u.last_name AS name, m.member_number AS folio, m.device_employee_no AS number
     FROM members m JOIN "USERS" u ON u.id = m.user_id WHERE m.deleted_at IS NULL AND
     ${kind ? `${kind} AND m.device_employee_no IS NOT NULL AND m.preferred_branch_id = ?` : 'm.member_number = upper(?)'}
     ORDER BY random() LIMIT 1`,
    kind ? firstBranchId(store) : who,
  );
  if (!person) throw new Error(kind ? `Nobody on the terminals is "${who}".` : `No member has the number "${who}".`);
  return person;
}

const OUTCOMES: Record<number, string> = {
  [VERDICTS.fingerprint]: 'admitted',
  [VERDICTS.outOfValidity]: 'refused, outside the validity that the terminal holds',
  [VERDICTS.noMatch]: 'refused, the terminal has no such finger',
};

export default {
  usage: '<member number | member | expired | unknown | staff>',
  description: 'Presents a finger at the first terminal that is on.',
  async run(demo, [who]) {
    if (!who) throw new Error(`Say who: ${this.usage}.`);
    const terminal = demo.network.terminals.find(({ isRunning }) => isRunning);
    if (!terminal) throw new Error('Every terminal is off. "npm run demo -- terminal on" switches them on.');
    const person = who === 'unknown' ? null : findPerson(demo, who);
    const [finger = templateOf('a stranger')] = Object.values(terminal.state.fingerprints[person?.number ?? ''] ?? {});
    const verdict = await terminal.presentFinger(finger);
    const subject = person ? `${person.name} (${person.folio})` : 'A stranger';
    const note = terminal.undelivered > 0 ? ' The desk has not taken the event; the terminal keeps it for later.' : '';
    return `${subject} at "${terminal.state.name}": ${OUTCOMES[verdict] ?? 'refused'}.${note}`;
  },
} satisfies Verb;
