import { expect, test } from 'vitest';
import { renderScreen } from '@/common/testing/render-screen';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { useHandOff } from './use-hand-off';

const Page = () => <p>{useHandOff(true, () => {}).preselectedMember?.memberName ?? 'Nadie'}</p>;

test('a renewal waits for the taxes of the branch, however late they are read', async () => {
  const member = { memberId: 'm', userId: 'u', memberName: 'Ana Ruiz', needsMembership: false };
  const plan = { membershipId: 'p', membershipName: 'Mensual', price: 540, durationDays: 30, description: '' };
  sessionStorage.setItem('pos_preselected_member', JSON.stringify(member));
  sessionStorage.setItem('pos_preselected_membership', JSON.stringify(plan));
  const screen = await renderScreen(<Page />, {
    rows: {
      taxRates: [
        {
          branch_id: 'b1',
          rate: 0.08,
          factor_type: 'TASA',
          valid_from: '2020-01-01',
          confirmed_at: '2026-01-01T00:00:00Z',
        },
      ],
    },
    unreadable: ['taxRates'],
  });
  await expect.poll(() => screen.cache.isFetching()).toBe(0);
  await expect.element(screen.getByText('Nadie')).toBeVisible();
  expect(usePosCartStore.getState().items).toEqual([]);

  screen.replica.repair();
  await screen.cache.refetchQueries();
  await expect.element(screen.getByText('Ana Ruiz', { exact: true })).toBeVisible();
  expect(usePosCartStore.getState().items).toMatchObject([{ name: 'Membresía: Mensual', total: 540, taxRate: 0.08 }]);
  expect(sessionStorage).toHaveLength(0);
});
