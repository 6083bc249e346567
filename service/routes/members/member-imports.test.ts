/*
 * Runs roster imports against a test gym and compares what the preview announces with what the
 * import then does. Rows are built by row, sent by send or importOne, and asked about by classify,
 * which passes on only the preview's fields. The tests share one gym and one plan, so each row
 * gets a person of its own, and the small helpers below change stored rows between two imports to
 * stand for what may happen in the meantime. Dates are counted from the gym's current day, so the
 * expected periods hold whenever the tests run.
 */
import { randomUUID } from 'node:crypto';
import { beforeEach, expect, test } from 'vitest';
import { addDaysToDay } from '@/common/days/calendar-days';
import { members, membershipHistory, memberships } from '@main/powersync/tables/members.tables';
import { users } from '@main/powersync/tables/users.tables';
import { Clock } from '../../core/clock';
import { gymDay } from '../../core/gym-days';
import { startTestGym } from '../../testing/test-gym';

const { store, as, withGrants } = await startTestGym();
const owner = as('owner');
const { branchId } = owner;
const gym_id = store.find(users, owner.userId)!.gym_id!;
/**
 * No request is running yet, so gymDay gets a hand-made call with just the store, clock and
 * session.
 */
const today = gymDay({ store, clock: new Clock(), session: { gymId: gym_id, userId: '' } });
const day = (days: number) => addDaysToDay(today, days);
const plan = store.insert(memberships, { gym_id, name: 'Mensual', price: 519, duration_days: 30 });

/**
 * Since row counts up before it builds, the first row of a test is number 2. Numbers start again
 * in the next test with other people, so a row number alone does not make a row already imported.
 */
let lastRow = 1;
beforeEach(() => void (lastRow = 1));

/** A person whom no other test names. */
function row(fields: object = {}) {
  lastRow++;
  // A UUID without its hyphens gives a last name of 32 letters and digits. Were it a fixed name,
  // rows without an e-mail would be taken for possible duplicates of people from earlier tests.
  const name = randomUUID().replace(/\W/g, '').toUpperCase();
  return {
    rowNumber: lastRow,
    firstName: 'ANA',
    lastName: name,
    email: `${name.toLowerCase()}@correo.example`,
    joinDate: day(-400),
    membershipId: plan,
    membershipExpirationDate: day(10),
    paymentMethod: 'CARD',
    notes: `Importado desde Excel - Fila ${lastRow}`,
    ...fields,
  };
}

/**
 * Options come last, so a test can replace the branch or cuotasAlCorriente.
 */
const send = (rows: object[], options: object = {}) =>
  owner.call('POST /members/import-batch', { rows, branchId, cuotasAlCorriente: false, ...options });
const importOne = async (one: object, options?: object) => (await send([one], options)).body.rows[0];

/**
 * The preview's schema is strict: a whole import row, with its membershipId or notes, would be
 * answered with 400.
 */
const probeOf = ({ rowNumber, email, firstName, lastName, phone, joinDate }: any) => ({
  rowNumber,
  email,
  firstName,
  lastName,
  phone,
  joinDate,
});
const classify = async (...rows: object[]) =>
  (await owner.call('POST /members/import-batch/preview', { filas: rows.map(probeOf) })).body;

// The worked case: the plan costs 519 and lasts 30 days, so a discount of 119 leaves 400 paid, and
// a membership that ends on day 10 must have started on day -20.
test('a member arrives with their person, membership, discount, notes and settled fees, and exists once however often the row is sent', async () => {
  const year = Number(today.slice(0, 4));
  // Joining on 1 January puts this year's anniversary in the past, or on today at the latest. In
  // 2026 the member joined on 2024-01-01, and with settled fees the maintenance counts as paid on
  // 2026-01-01.
  const joinDate = `${year - 2}-01-01`;
  const ana = row({
    joinDate,
    phone: '4481234567',
    address: 'Calle 1',
    discountAmount: 119,
    discountReason: 'Migración',
    comentarios: 'Entrena de noche',
  });
  // Without an e-mail this row must be recognised by its other values when it is sent again.
  const withoutEmail = row({ email: undefined, phone: '524481234568', joinDate: day(-5) });
  const { status, body } = await send([ana, withoutEmail], { cuotasAlCorriente: true });
  expect([status, body.rows]).toEqual([
    201,
    [ana, withoutEmail].map(({ rowNumber }) => ({
      rowNumber,
      outcome: 'imported',
      memberId: expect.any(String),
      memberNumber: expect.stringMatching(/^QRO-/),
    })),
  ]);

  const member = store.find(members, body.rows[0].memberId)!;
  expect(member).toMatchObject({
    join_date: joinDate,
    preferred_branch_id: branchId,
    current_membership_id: plan,
    membership_status: 'ACTIVE',
    membership_start_date: day(-20),
    membership_expiration_date: day(10),
    last_payment_method: 'CARD',
    // Neither comments nor discounts are medical notes.
    health_notes: null,
  });
  expect(store.find(users, member.user_id!)).toMatchObject({
    name: 'ANA',
    email: ana.email,
    phone: '4481234567',
    address: 'Calle 1',
  });
  // The price paid and the list price are both kept, so the discount can still be worked out
  // later.
  expect(
    store.all(
      `SELECT price_paid, plan_list_price FROM membership_history_amounts a
       JOIN "MEMBERSHIP_HISTORY" h ON h.id = a.membership_history_id WHERE h.user_id = ?`,
      member.user_id,
    ),
  ).toEqual([{ price_paid: 400, plan_list_price: 519 }]);
  // The annual fee is next due on the anniversary of the first day.
  expect([member.inscription_paid_at, member.last_maintenance_paid_at].map((at) => at?.slice(0, 10))).toEqual([
    joinDate,
    `${year}-01-01`,
  ]);

  // People are counted as well as members, since a second import could leave a stray user without
  // adding a member.
  const counts = () => store.get('SELECT (SELECT count(*) FROM members) AS m, (SELECT count(*) FROM "USERS") AS u');
  const before = counts();
  // The rows go back in the opposite order and one e-mail in capitals: neither the place in the
  // batch nor the case of the letters may produce a second member.
  const again = await send([withoutEmail, { ...ana, email: ana.email.toUpperCase() }]);
  expect(again.body.rows).toMatchObject([
    { outcome: 'skipped', skipReason: 'already-imported', memberId: body.rows[1].memberId },
    { outcome: 'skipped', skipReason: 'already-imported', memberId: member.id },
  ]);
  expect(counts()).toEqual(before);
});

const soon = new Date().toISOString();
/**
 * Expects the user to have a period, as everyone just imported does; without one the read of id
 * throws.
 */
const periodOf = (userId: string) =>
  store.get<{ id: string }>('SELECT id FROM "MEMBERSHIP_HISTORY" WHERE user_id = ?', userId)!.id;
/** As an import that ended between the member and the membership. */
function forgetMembership(memberId: string, userId: string) {
  // The import's own record points at the period, so the link is cleared along with the period.
  // The member and the user stay, which leaves only the membership to be completed.
  store.run('UPDATE _member_imports SET period_id = NULL WHERE member_id = ?', memberId);
  store.run('DELETE FROM "MEMBERSHIP_HISTORY" WHERE user_id = ?', userId);
}
/**
 * Members and users are removed by a date in deleted_at; their rows stay and can still be found by
 * the next import.
 */
const leave = (id: string) => store.update(members, id, { deleted_at: soon });
const closeAccount = (id: string) => store.update(users, id, { deleted_at: soon });

// Each case imports a row, changes what is stored and sends the row again. The name of the case is
// the reason expected from both the preview and the import.
test.each<[string, (memberId: string, userId: string) => void]>([
  ['already-imported', () => {}],
  ['membership-removed', (_, user) => store.update(membershipHistory, periodOf(user), { status: 'CANCELLED' })],
  ['member-removed', leave],
  [
    'already-member',
    (id, user_id) => {
      // The person left and was registered again under another member id. The reason turns from
      // member-removed into already-member, while the answer still names the member that the
      // import made.
      leave(id);
      store.insert(members, { gym_id, user_id, member_number: randomUUID(), join_date: day(0) });
    },
  ],
  ['alive-without-account', (_, user) => closeAccount(user)],
  [
    'account-removed',
    (id, user) => {
      // Closing the account alone gives alive-without-account; only together with the member's
      // removal does it become account-removed.
      leave(id);
      closeAccount(user);
    },
  ],
  [
    'has-membership',
    (id, user_id) => {
      // The imported period is replaced by one that the import did not write. The missing link
      // alone would let the import complete the member, but a living period must not get a second
      // one beside it.
      forgetMembership(id, user_id);
      const days = { start_date: day(0), expiration_date: day(30) };
      store.insert(membershipHistory, { gym_id, user_id, ...days, payment_method: 'CASH', status: 'ACTIVE' });
    },
  ],
])('an imported row is skipped, as announced: %s', async (reason, happen) => {
  const one = row();
  const { memberId } = await importOne(one);
  store.transaction(() => happen(memberId, store.find(members, memberId)!.user_id!));
  // The preview is asked first, because it has to announce the reason before the import gives it.
  expect(await classify(one)).toMatchObject([{ estado: 'importada', motivoDeOmision: reason }]);
  expect(await importOne(one)).toMatchObject({ outcome: 'skipped', skipReason: reason, memberId });
});

// Three imports of one row: the first creates the member, the second only adds the lost membership
// under the same memberId, and the third finds nothing left to do.
test('a member whose membership is missing gets it from the next import', async () => {
  const one = row();
  const { memberId, memberNumber } = await importOne(one);
  store.transaction(() => forgetMembership(memberId, store.find(members, memberId)!.user_id!));
  expect(await classify(one)).toMatchObject([{ estado: 'importada', seCompletara: true, socio: { memberNumber } }]);
  expect(await importOne(one)).toMatchObject({ outcome: 'completed', memberId });
  expect(store.find(members, memberId)).toMatchObject({ membership_expiration_date: day(10) });
  expect(await importOne(one)).toMatchObject({ outcome: 'skipped', skipReason: 'already-imported' });
});

test('whoever the gym knows is named before the import and not created by it', async () => {
  const known = { id: randomUUID(), branchId, newUserId: randomUUID(), joinDate: day(-9), phone: '4421112233' };
  const email = 'lía@correo.example'.replace('í', 'i');
  await owner.call('POST /members', { ...known, firstName: 'Lía', lastName: 'Soto', email });
  const gone = row();
  const { memberId } = await importOne(gone);
  store.transaction(() => leave(memberId));
  // A user without a member, closed at once, so that the address belongs to a removed account.
  const closed = store.insert(users, { gym_id, name: 'X', email: 'x@correo.example', password_hash: '' });
  store.update(users, closed, { deleted_at: soon });

  const socio = { nombre: 'Lía Soto', deBaja: false };
  // In order: a member's e-mail in capitals, a user who is no member, a closed account, a member's
  // name without an e-mail, the same name and phone with a new e-mail, the name of someone who
  // left, and a faulty row. An e-mail of one's own makes the fifth row new, though the preview
  // still says whose name and phone it shares; 524421112233 matches 4421112233 despite the leading
  // 52.
  const rows = [
    row({ email: email.toUpperCase(), firstName: 'LIA', lastName: 'SOTO' }),
    row({ email: store.find(users, owner.userId)!.email }),
    row({ email: 'x@correo.example' }),
    row({ email: undefined, firstName: 'LIA', lastName: 'SOTO' }),
    row({ firstName: 'LIA', lastName: 'SOTO', phone: '524421112233' }),
    row({ email: undefined, lastName: gone.lastName }),
    { ...row({ email: 'no', joinDate: '15/01/2025' }), firstName: '' },
  ];
  const found = await classify(...rows);
  expect(found).toMatchObject([
    { estado: 'socio', socio },
    { estado: 'usuario' },
    { estado: 'cuenta-eliminada' },
    { estado: 'posible-duplicado', socio },
    { estado: 'nueva', nombreDe: socio, telefonoDe: socio },
    { estado: 'nueva', nombreDe: { deBaja: true } },
    { estado: 'nueva' },
  ]);
  // Answers keep the order of the rows, which the list of expected states above relies on.
  expect(found.map(({ rowNumber }: { rowNumber: number }) => rowNumber)).toEqual(rows.map((one) => one.rowNumber));

  // The seventh row stays out: its empty firstName breaks the batch's schema, and the 400 would
  // hide the other six answers.
  const { body } = await send(rows.slice(0, 6));
  expect(body.rows.map((answer: any) => answer.skipReason ?? answer.outcome)).toEqual([
    'already-member',
    'failed',
    'failed',
    'failed',
    'imported',
    'imported',
  ]);
});

// The child has another name under the mother's e-mail, so the row is neither a new person nor the
// mother sent twice.
test("a child with the parent's e-mail fails with the way on, and then has a record of their own", async () => {
  const phone = '4421110000';
  const mother = row({ phone });
  const child = row({ firstName: 'LUIS', email: mother.email, phone });
  const { memberId, memberNumber } = await importOne(mother);
  const family = async () => (await send([mother, child])).body.rows;

  expect(await classify(child)).toMatchObject([{ estado: 'correo-de-otro', socio: { memberNumber } }]);
  expect(await family()).toMatchObject([
    { outcome: 'skipped', skipReason: 'already-imported', memberId },
    { outcome: 'failed', error: expect.stringContaining('quítale el correo a la fila') },
  ]);

  // Without the shared e-mail the same row becomes a member of its own, even though the phone is
  // still the mother's.
  const own = await importOne({ ...child, email: undefined });
  expect(own).toMatchObject({ outcome: 'imported' });
  expect(own.memberId).not.toBe(memberId);
  // The file still has the shared e-mail.
  expect(await family()).toMatchObject([
    { skipReason: 'already-imported', memberId },
    { skipReason: 'already-imported', memberId: own.memberId },
  ]);
});

// Four rows fail and the fifth still goes in, so one row's error must not undo or stop the others.
test('a row that no longer fits fails alone; a body of another shape, or a user without the right, is refused', async () => {
  // An inactive plan is answered like one that does not exist.
  const retired = store.insert(memberships, { gym_id, name: 'Antiguo', price: 1, duration_days: 1, is_active: false });
  // Each value misses its limit narrowly: 520 is one more than the plan's price, 51 letters are
  // one too many, and 2026-02-30 has the right form but is no day.
  const { body } = await send([
    row({ membershipId: retired }),
    row({ discountAmount: 520 }),
    row({ firstName: 'A'.repeat(51) }),
    row({ membershipExpirationDate: '2026-02-30' }),
    row(),
  ]);
  expect(body.rows.map(({ outcome, error }: any) => error ?? outcome)).toEqual([
    'El tipo de membresía no existe en el sistema',
    'El monto de descuento no puede ser mayor al precio de la membresía',
    'El nombre es demasiado largo (máximo 50 caracteres)',
    'El formato de fecha debe ser YYYY-MM-DD',
    'imported',
  ]);
  // One unknown key is enough to refuse the whole request, unlike the faulty values above.
  expect((await send([row({ folio: 'QRO-1' })])).status).toBe(400);
  expect((await send([row()], { branchId: randomUUID() })).status).toBe(404);
  // The right to work with members does not include the import, not even its preview.
  const helper = withGrants('members');
  expect((await helper.call('POST /members/import-batch/preview', { filas: [probeOf(row())] })).status).toBe(403);
});

test('somebody who trains already is let in from today, whatever the plan lasts; a future member from their first day', async () => {
  const startOf = async (fields: object) =>
    store.find(members, (await importOne(row(fields))).memberId)!.membership_coverage_start_date;
  // Counting 30 days back from day 300 would start the cover on day 270 and shut out somebody who
  // joined 400 days ago; it starts today instead.
  expect(await startOf({ membershipExpirationDate: day(300) })).toBe(day(0));
  // The first day lies ahead, so cover begins then, on day 5, and not today.
  expect(await startOf({ joinDate: day(5), membershipExpirationDate: day(300) })).toBe(day(5));
  // Counting back from day -20 gives day -50, which is before the person joined; the first day,
  // -40, is the limit.
  expect(await startOf({ joinDate: day(-40), membershipExpirationDate: day(-20) })).toBe(day(-40));
});
