/*
 * Finds a person in the store, presents one of their fingers at the first running terminal and
 * puts the terminal's verdict into a sentence. A person is asked for by kind or by member number.
 * A kind is searched only among the numbers with a finger on that terminal, while a member number
 * is not checked against it and so may end in a refusal for want of a finger.
 */
import { templateOf } from '../../devices/simulated-reader';
import { VERDICTS } from '../../devices/terminal/simulated-terminal';
import { IS_STAFF } from '../demo-network';
import type { RunningDemo, Verb } from '../verb';

/** Such a member opens the alert instead of the plain toast. */
const OWES_SOMETHING = `(m.user_id IN (SELECT user_id FROM sales WHERE remaining_amount > 0 AND user_id IS NOT NULL)
  OR EXISTS (SELECT 1 FROM member_loans l WHERE l.user_id = m.user_id AND l.status = 'ACTIVE'))`;

/**
 * Each value becomes part of the WHERE clause in findPerson, so it must use that query's alias `m`
 * for the members.
 */
const KINDS = new Map([
  ['member', `m.status = 'ACTIVE' AND m.membership_status = 'ACTIVE' AND NOT ${IS_STAFF} AND NOT ${OWES_SOMETHING}`],
  // Somebody who has left the staff is EXPIRED too, without ever having had a membership.
  [
    'expired',
    `m.status = 'ACTIVE' AND m.membership_status = 'EXPIRED' AND m.membership_expiration_date IS NOT NULL AND NOT ${IS_STAFF}`,
  ],
  ['staff', IS_STAFF],
]);

/** @param enrolled the numbers whose finger the terminal holds */
function findPerson({ service: { store } }: RunningDemo, who: string, enrolled: string[]) {
  // A word that is no kind is taken as a member number. The query has one `?` either way: the JSON
  // list of enrolled numbers for a kind, or the word itself. Only conditions from KINDS enter the
  // SQL text. A kind picks at random, so repeated calls may name different people.
  const kind = KINDS.get(who);
  const person = store.get<{ name: string; folio: string; number: string | null }>(
    `SELECT u.name || ' ' || u.last_name AS name, m.member_number AS folio, m.device_employee_no AS number
     FROM members m JOIN "USERS" u ON u.id = m.user_id WHERE m.deleted_at IS NULL AND
     ${kind ? `${kind} AND m.device_employee_no IN (SELECT value FROM json_each(?))` : 'm.member_number = upper(?)'}
     ORDER BY random() LIMIT 1`,
    kind ? JSON.stringify(enrolled) : who,
  );
  if (!person)
    throw new Error(
      kind
        ? `Nobody on the terminals is "${who}".`
        : `No member has the number "${who}". Give it whole, as "Socios" shows it.`,
    );
  return person;
}

/**
 * A verdict without an entry here is told as a plain "refused".
 */
const OUTCOMES: Record<number, string> = {
  [VERDICTS.fingerprint]: 'admitted',
  [VERDICTS.outOfValidity]: 'refused, outside the validity that the terminal holds',
  [VERDICTS.noMatch]:
    'refused, the terminal has no such finger. The window shows nothing for a finger that names nobody',
};

export default {
  usage: '<member number | member | expired | unknown | staff>',
  description: 'Presents a finger at the first terminal that is on.',
  async run(demo, [who]) {
    if (!who) throw new Error(`Say who: ${this.usage}.`);
    const terminal = demo.network.terminals.find(({ isRunning }) => isRunning);
    if (!terminal) throw new Error('Every terminal is off. "npm run demo -- terminal on" switches them on.');
    const { fingerprints, persons, name } = terminal.state;
    const person = who === 'unknown' ? null : findPerson(demo, who, Object.keys(fingerprints));
    const number = person?.number ?? '';
    // The first finger held under the number is used. Without one, as for a person whom this
    // terminal does not hold, a stranger's template takes its place, so there is still a finger to
    // present.
    const [finger = templateOf('a stranger')] = Object.values(fingerprints[number] ?? {});
    const verdict = await terminal.presentFinger(finger);
    const subject = person ? `${person.name} (${person.folio})` : 'A stranger';
    const note = terminal.undelivered > 0 ? ' The desk has not taken the event; the terminal keeps it for later.' : '';
    const remedy = persons[number]
      ? ' "Registrar Huella" in "Socios" enrols one.'
      : ' It holds only members of its own branch, and not those who left long ago.';
    // Advice is given only for a named person with no match: to enrol a finger if the terminal
    // holds the person, or else why it may not hold them.
    const why = person && verdict === VERDICTS.noMatch ? remedy : '';
    return `${subject} at "${name}": ${OUTCOMES[verdict] ?? 'refused'}.${why}${note}`;
  },
} satisfies Verb;
