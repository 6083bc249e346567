/** The desk on a real replica, with each form in which the backend sends instants, times of day and JSON. */
import { randomUUID } from 'node:crypto';
import { describe, expect, test } from 'vitest';
import { MINUTE_MS } from '@/common/days/time-zones';
import { buildInsert, buildUpdate } from '@/common/powersync/write-builders';
import { discountValidityDays } from '@/common/rules/sales/discount-rules';
import { memberListStatements } from '@/features/members/list/member-list-sql';
import { oneSaleQuery, saleListQuery, saleWithDetailsOf } from '@/features/sales/records/sale-reads';
import { saleTicketOf } from '@/features/sales/records/ticket-sale-data';
import { discounts } from '@main/powersync/tables/discounts.tables';
import { gymChallenges } from '@main/powersync/tables/engagement.tables';
import { members } from '@main/powersync/tables/members.tables';
import { gymAccessLogs } from '@main/powersync/tables/reception.tables';
import { recordOf, writeOptionsOf } from '@main/powersync/tables/rows';
import { sales } from '@main/powersync/tables/sales.tables';
import type { Store } from '../../service/core/store';
import type { InstantForm } from '../../service/sync/value-forms';
import { openTestDesk, signInAs, soon, startTestService } from '../../service/testing/test-desk';

/**
 * Six hours behind UTC on the dates used here, so an instant early in the UTC day belongs to the
 * previous day at the gym.
 */
const ZONE = 'America/Mexico_City';
/** 20:16 of March 8th at the gym. */
const INSTANT = '2026-03-09T02:16:50.270Z';

/**
 * The fields are named like the columns, so that a test can spread them straight into a row.
 */
interface Place {
  gym_id: string;
  branch_id: string;
  user_id: string;
}

/** A desk that has synced what `fill` puts into the backend. */
async function syncedDesk(instantForm: InstantForm, fill: (store: Store, place: Place) => void) {
  const service = await startTestService();
  const { store } = service;
  // The form is chosen before the desk connects, so the very first sync already delivers values in
  // it.
  service.set({ instantForm });
  const { token, userId } = await signInAs(service, 'owner');
  const place = store.get<Place>('SELECT gym_id, id AS branch_id, ? AS user_id FROM "BRANCHES"', userId)!;
  // The rows are in the backend before the desk exists, so they arrive by sync and not as local
  // writes.
  store.transaction(() => fill(store, place));
  const desk = openTestDesk(service);
  await desk.connect(token);
  // Sync runs in the background; the arrival of the one gym is the sign that the tests may read.
  await soon(async () => expect(await desk.rows('SELECT id FROM GYMS')).toHaveLength(1));
  return { service, desk };
}

/**
 * The prizes have no blanks and name `label` before `rank`, unlike the form that comes back. The
 * comma and colon inside the label show that text within strings is left alone.
 */
const challenge = {
  title: 'Marzo',
  metric: 'asistencias',
  goal: 12,
  starts_at: INSTANT,
  ends_at: '2026-03-31T00:00:00.000Z',
  prizes: '[{"label":"Termo, toalla: azul","rank":1}]',
};

// Each row gives the form's name, then INSTANT, midnight of March 31st and 09:30 as the desk
// receives them. "blank" drops trailing zeros, so .270 becomes .27 and .000 vanishes.
describe.each([
  ['blank', '2026-03-09 02:16:50.27Z', '2026-03-31 00:00:00Z', '09:30:00'],
  ['six-decimals', '2026-03-09T02:16:50.270000Z', '2026-03-31T00:00:00.000000Z', '09:30:00.000000'],
  ['no-zone', '2026-03-09 02:16:50.27', '2026-03-31 00:00:00', '09:30:00'],
] as const)('instants in the form "%s"', (form, sentInstant, sentMidnight, sentTime) => {
  test('a discount ends on its last day; days stay bare, times get seconds, JSON gets blanks', async () => {
    const { desk } = await syncedDesk(form, (store, { gym_id }) =>
      store.insert(discounts, {
        gym_id,
        code: 'MARZO',
        name: 'Marzo',
        discount_type: 'PERCENTAGE',
        created_at: INSTANT,
        valid_from: '2026-03-01',
        valid_until: '2026-03-31T00:00:00.000Z',
        valid_from_time: '09:30',
        allowed_days_of_week: '[1,2]',
        description: INSTANT,
      }),
    );
    const discount = recordOf(discounts, (await desk.rows(`SELECT * FROM discounts WHERE code = 'MARZO'`))[0]!);
    // `description` holds the same text as `created_at` but returns unchanged: the form depends on
    // the column's type, not on what the text looks like.
    expect(discount).toMatchObject({
      createdAt: sentInstant,
      validFrom: '2026-03-01',
      validUntil: sentMidnight,
      validFromTime: sentTime,
      allowedDaysOfWeek: '[1, 2]',
      description: INSTANT,
    });
    // Midnight UTC of the 31st is 18:00 of the 30th at the gym. The expected last day is still the
    // 31st, so this value must not be shifted into the zone.
    expect(discountValidityDays(discount.validFrom, discount.validUntil, ZONE).hasta).toBe('2026-03-31');
  });

  test.each([
    [1, 1],
    [100, 0],
  ])('"Entró hace poco" (90 minutes) with an entry of %i minutes ago finds %i', async (minutes, total) => {
    // The member and the entry share `user_id` and `gym_id` through `person`; the branch is split
    // off because only the entry is given one.
    const { desk } = await syncedDesk(form, (store, { branch_id, ...person }) => {
      const entry_time = new Date(Date.now() - minutes * MINUTE_MS).toISOString();
      store.insert(members, { ...person, member_number: 'CEN-1', join_date: '2026-03-01' });
      store.insert(gymAccessLogs, { ...person, branch_id, entry_time, access_type: 'MEMBERSHIP' });
    });
    const { sql, params } = memberListStatements({ inGymWithinMinutes: 90 }, ZONE).count;
    // The count yields one row even when nobody matches, hence a total of 0 rather than an empty
    // list.
    expect(await desk.rows(sql, ...params)).toEqual([{ total }]);
  });

  test("a synced sale prints the gym's time and is listed in order among those written here", async () => {
    const [earlier, synced, later] = [randomUUID(), randomUUID(), randomUUID()];
    const amounts = { subtotal: 50, vat: 8, total: 58, status: 'COMPLETED' };
    // The synced sale lies one millisecond from each local one. Compared as plain text, its form
    // with a blank would sort before both forms with a "T" and end up last.
    const { service, desk } = await syncedDesk(form, (store, place) =>
      store.insert(sales, { ...place, ...amounts, id: synced, payment_method: 'CASH', created_at: INSTANT }),
    );
    // With uploads halted, the two local sales keep the form in which they were written.
    service.set({ restUp: false });
    await desk.write(
      buildInsert('sales', { ...amounts, id: earlier, createdAt: '2026-03-09T02:16:50.269Z' }),
      buildInsert('sales', { ...amounts, id: later, createdAt: '2026-03-09T02:16:50.271Z' }),
    );
    const list = saleListQuery({ clause: '1', params: [] });
    expect((await desk.rows(list.sql, ...list.params)).map(({ id }) => id)).toEqual([later, synced, earlier]);

    const one = oneSaleQuery(synced);
    const sale = saleWithDetailsOf((await desk.rows(one.sql, ...one.params))[0]!);
    const ticket = saleTicketOf(sale, { zone: ZONE, employeeName: 'Ana', desglosaImpuestos: false });
    expect(ticket).toMatchObject({ date: '2026-03-08', time: '20:16' });
  });

  test('values that came back in another form are no change, and are accepted when uploaded again', async () => {
    const [id, copyId] = [randomUUID(), randomUUID()];
    const { service, desk } = await syncedDesk(form, (store, { gym_id }) =>
      store.insert(gymChallenges, { ...challenge, id, gym_id }),
    );
    const options = writeOptionsOf(gymChallenges);
    // Read before the edit below, so the copy made from it later still ends on March 31st.
    const record = recordOf(gymChallenges, (await desk.rows('SELECT * FROM gym_challenges'))[0]!);
    expect(record.prizes).toBe('[{"rank": 1, "label": "Termo, toalla: azul"}]');

    service.set({ restUp: false });
    // Only the end really differs, March 31st against April 30th. Start and prizes mean the same
    // as the stored values but are spelled differently.
    const edited = { startsAt: INSTANT, endsAt: '2026-04-30T00:00:00.000Z', prizes: challenge.prizes };
    await desk.write(buildUpdate(gymChallenges, id, edited));
    // `ps_crud` is PowerSync's upload queue, and the keys under `data` are the columns a change
    // would send. Uploads are off, so the entry is still there to read.
    const changed = await desk.rows(`SELECT key FROM ps_crud, json_each(data, '$.data') ORDER BY key`);
    expect(changed.map(({ key }) => key)).toEqual(['ends_at', 'is_synced', 'updated_at']);

    // The copy sends the received spellings back up, which tests the way opposite to the sync.
    await desk.write(buildInsert(gymChallenges.name, { ...record, id: copyId }, options));
    service.set({ restUp: true });
    await soon(async () => expect(await desk.rows('SELECT id FROM ps_crud')).toEqual([]));
    // An empty queue doesn't show that the changes were accepted, so the list of failed uploads is
    // checked as well.
    expect(await desk.rows('SELECT error_message FROM upload_dead_letters')).toEqual([]);
    expect(service.store.find(gymChallenges, copyId)).toMatchObject({ starts_at: INSTANT, ends_at: challenge.ends_at });
  });
});
