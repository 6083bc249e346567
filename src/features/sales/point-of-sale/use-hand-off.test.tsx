import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { createFakeReplica } from '@/common/testing/fake-replica';
import { signInWith } from '@/common/testing/fake-session';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { useCartOperations } from '@/features/sales/cart/public/use-pos-cart';
import { errorResult } from '@main/bridge/envelope';
import { useHandOff } from './use-hand-off';

function Page() {
  const { setCartItems } = useCartOperations();
  return <p>{useHandOff(setCartItems, true, () => {}).preselectedMember?.memberName ?? 'Nadie'}</p>;
}

test('a renewal waits for the taxes of the branch, however late they are read', async () => {
  signInWith('all', { currentGymContext: { gymId: 'g', branchId: 'border' } as never });
  const member = { memberId: 'm', userId: 'u', memberName: 'Ana Ruiz', needsMembership: false };
  const plan = { membershipId: 'p', membershipName: 'Mensual', price: 540, durationDays: 30, description: '' };
  sessionStorage.setItem('pos_preselected_member', JSON.stringify(member));
  sessionStorage.setItem('pos_preselected_membership', JSON.stringify(plan));
  const { wrapper, push } = createFakeReplica(() => errorResult('DB_ERROR', 'Ocupada'));
  const screen = await render(<Page />, { wrapper });
  await expect.element(screen.getByText('Nadie')).toBeVisible();
  expect(usePosCartStore.getState().items).toEqual([]);

  push([{ id: 't', branch_id: 'border', rate: 0.08, factor_type: 'TASA', confirmed_at: '2026-01-01T00:00:00Z' }]);
  await expect.element(screen.getByText('Ana Ruiz')).toBeVisible();
  expect(usePosCartStore.getState().items).toMatchObject([{ name: 'Membresía: Mensual', total: 540, taxRate: 0.08 }]);
  expect(sessionStorage).toHaveLength(0);
});
