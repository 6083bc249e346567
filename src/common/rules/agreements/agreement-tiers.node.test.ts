/*
 * Runs both counting statements on a real SQLite database in memory and expects the same number
 * from each, since one serves all agreements and the other a single one. The choice of a tier and
 * the reading of stored plans and prices are then checked on plain values, without a database.
 */
import Database from 'better-sqlite3';
import { describe, expect, test } from 'vitest';
import {
  ACCREDITED_MEMBERS_COUNT_SQL,
  chooseCorporateTier,
  CORPORATE_MEMBER_COUNT_SQL,
  currentCorporateTier,
  parseAllowedMembershipIds,
  parseTierFixedPrices,
} from './agreement-tiers';

/**
 * Passed to the statements as a parameter, so the results don't depend on the clock.
 */
const TODAY = '2026-03-10';

type Columns = Record<string, string | number | null>;

/** One member with one link for each entry of `links`; answers what each of both statements counts. */
function counts({
  agreement = {},
  member = {},
  links = [{}],
}: {
  agreement?: Columns;
  member?: Columns;
  links?: Columns[];
}) {
  // A new database for each call, so no case sees another's rows.
  const db = new Database(':memory:');
  // The first row creates the table from its keys, and values go in by position. Further links
  // must therefore have the same keys in the same order; overriding a default keeps its place.
  const insert = (table: string, row: Columns) => {
    db.exec(`CREATE TABLE IF NOT EXISTS ${table} (${Object.keys(row).join()})`);
    db.prepare(`INSERT INTO ${table} VALUES (${Object.keys(row).fill('?').join()})`).run(Object.values(row));
  };
  insert('corporate_agreements', { id: 'a', counting_grace_days: 7, deleted_at: null, ...agreement });
  insert('members', { id: 'm', status: 'ACTIVE', membership_status: 'ACTIVE', deleted_at: null, ...member });
  for (const link of links)
    insert('corporate_agreement_members', {
      agreement_id: 'a',
      member_id: 'm',
      status: 'ACTIVE',
      verification_expires_at: null,
      created_at: '2025-01-01 18:00:00Z',
      deleted_at: null,
      ...link,
    });
  // Today is bound twice, once for the verification's expiry and once for the grace window. The
  // grouped statement gives no row when nobody counts, hence the 0.
  const total = (sql: string, ...more: string[]) =>
    db.prepare<string[], { total: number }>(sql).get(TODAY, TODAY, ...more)?.total ?? 0;
  return [total(CORPORATE_MEMBER_COUNT_SQL), total(ACCREDITED_MEMBERS_COUNT_SQL, 'a')];
}

/**
 * The membership has expired, so only the grace window can make this member count. The time of day
 * is there because the statement must compare the date alone.
 */
const lapsed = (createdOn: string, graceDays: number | null, link: Columns = {}) => ({
  agreement: { counting_grace_days: graceDays },
  member: { membership_status: 'EXPIRED' },
  links: [{ created_at: `${createdOn} 18:00:00.27Z`, ...link }],
});

// With 7 days of grace on 2026-03-10 the window opens on 2026-03-03: a link from that day counts,
// one from 2026-03-02 doesn't. Missing grace days act as 7 and negative ones as 0, which leaves
// only the day itself.
test.each([
  ['an old link with a membership in force', {}, 1],
  ['two links of one member', { links: [{}, {}] }, 1],
  ['a verification that expires today', { links: [{ verification_expires_at: TODAY }] }, 1],
  ['a verification that expired yesterday', { links: [{ verification_expires_at: '2026-03-09' }] }, 0],
  ['a deleted link', { links: [{ deleted_at: TODAY }] }, 0],
  ['a deleted agreement', { agreement: { deleted_at: TODAY } }, 0],
  ['a deleted member', { member: { deleted_at: TODAY } }, 0],
  ['a suspended member', { member: { status: 'SUSPENDED' } }, 0],
  ['no membership, on the last day of grace', lapsed('2026-03-03', 7), 1],
  ['no membership, a day later', lapsed('2026-03-02', 7), 0],
  ['a suspended link within the grace window', lapsed(TODAY, 7, { status: 'SUSPENDED' }), 0],
  ['missing grace days, 7 days on', lapsed('2026-03-03', null), 1],
  ['missing grace days, 8 days on', lapsed('2026-03-02', null), 0],
  ['negative grace days, on the day itself', lapsed(TODAY, -3), 1],
  ['negative grace days, a day later', lapsed('2026-03-09', -3), 0],
])('the list and the till count alike: %s', (_, rows, expected) => {
  expect(counts(rows)).toEqual([expected, expected]);
});

describe('the tier', () => {
  const tiers = [
    { id: 'five', minMembers: 5, isActive: true },
    { id: 'off', minMembers: 10, isActive: false },
    { id: 'twenty', minMembers: 20, isActive: true },
  ];

  // 47 members reach both active thresholds and get the higher. A manual choice holds even when 3
  // members fall short of its 20. An unknown or inactive choice falls back to the count, where 12
  // gives "five", as the threshold of 10 is switched off.
  test.each([
    [4, null, null, false],
    [12, null, 'five', false],
    [47, null, 'twenty', false],
    [3, 'twenty', 'twenty', true],
    [47, 'five', 'five', true],
    [12, 'gone', 'five', false],
    [12, 'off', 'five', false],
  ])('with %s members and the manual choice %s it is %s', (count, manualTierId, id, isManual) => {
    const current = currentCorporateTier({ manualTierId }, tiers, count);
    expect([current.tier?.id ?? null, current.isManual]).toEqual([id, isManual]);
  });

  test('an open sale keeps its tier over the manual one, while that tier is active', () => {
    // With a count of 0 no threshold is reached, so the tier can only come from the sale or from
    // the manual choice.
    const choose = (pinnedTierId: string) => chooseCorporateTier(tiers, 0, { pinnedTierId, manualTierId: 'twenty' });
    expect(choose('five')).toEqual({ tier: tiers[0], source: 'pinned' });
    expect(choose('off')).toEqual({ tier: tiers[2], source: 'manual' });
  });
});

test('unreadable plans and prices are left out', () => {
  expect(parseAllowedMembershipIds({ allowedMembershipIds: '["a", 3, null]' })).toEqual(['a']);
  // A price of 0 is a finite number and stays; null and text are dropped.
  expect(parseTierFixedPrices({ fixedPrices: '{"a": 450, "b": null, "c": "x", "d": 0}' })).toEqual({ a: 450, d: 0 });
  for (const fixedPrices of [null, '{', '[1]']) expect(parseTierFixedPrices({ fixedPrices })).toEqual({});
});
