/*
 * Renders the member's loyalty card over a replica filled with test rows and checks the texts a
 * person would see. One helper sets up the programme, a plan, two levels and a member, and each
 * case changes only the member or syncs new rows later.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { renderScreen } from '@/common/testing/render-screen';
import type { TestRow } from '@/common/testing/test-rows';
import { MemberLoyaltyCard } from './public/member-loyalty-card';

/**
 * Days count from today in the gym's zone, so the cases don't age.
 */
const day = (days: number) => addDaysToDay(todayInZone('America/Mexico_City'), days);

/**
 * By default the member has 5 months, between Plata at 3 and Oro at 6, and a plan that ends today.
 */
const open = (changes: TestRow<'members'>) =>
  renderScreen(<MemberLoyaltyCard memberId="m" />, {
    rows: {
      gymConfigurations: [{ id: 'c', loyalty_program_enabled: true }],
      memberships: [{ id: 'p', price: 549 }],
      loyaltyDiscountConfig: [
        { name: 'Plata', min_consecutive_months: 3, discount_percentage: 10 },
        { name: 'Oro', min_consecutive_months: 6, discount_type: 'FIXED_AMOUNT', discount_amount: 100 },
      ],
      members: [
        {
          id: 'm',
          current_membership_id: 'p',
          membership_status: 'ACTIVE',
          membership_expiration_date: day(0),
          loyalty_months: 5,
          loyalty_renew_by: day(15),
          loyalty_computed_at: '2026-06-01 10:00:00Z',
          ...changes,
        },
      ],
    },
  });

// Ten percent of 549 is 54.9, shown as $54. Without a plan there is no estimate, only the level's
// value. A renewal deadline of today still keeps the streak; yesterday's resets it to 0.
test.each<[TestRow<'members'>, string[]]>([
  [{}, ['Racha activa', 'Plata · −$54 (10 %)', 'Oro ($100) a los 6 meses', 'falta 1 mes', 'Conserva su racha']],
  [{ loyalty_months: 1 }, ['1 mes consecutivo', 'Sin nivel todavía', 'faltan 2 meses']],
  [{ loyalty_months: 6, current_membership_id: null }, ['Oro · $100', 'Nivel más alto']],
  [{ membership_expiration_date: day(-15), loyalty_renew_by: day(0) }, ['Racha en riesgo', '5 meses consecutivos']],
  [{ membership_expiration_date: day(-16), loyalty_renew_by: day(-1) }, ['0 meses consecutivos', 'Sin nivel todavía']],
])('the card of a member with %j', async (changes, texts) => {
  await open(changes);
  for (const text of texts) await expect.element(page.getByText(text)).toBeVisible();
});

test('a percentage cannot be split from its sign at the end of a line', async () => {
  const { container } = await open({});
  await expect.poll(() => container.textContent).toContain('(10\u00a0%)');
});

test.each([
  ['the programme is off', { gymConfigurations: [{ id: 'c', loyalty_program_enabled: false }] }],
  ['the months are unknown', { members: [{ id: 'm', loyalty_months: null }] }],
])('there is no card when %s', async (_, changes) => {
  // The card must be visible before the sync, or the empty text would also pass on a screen that
  // hadn't loaded yet.
  const { replica, container } = await open({});
  await expect.element(page.getByText('Meses de lealtad')).toBeVisible();
  await replica.sync(changes);
  await expect.poll(() => container.textContent).toBe('');
});
