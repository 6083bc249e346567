/*
 * Checks how a member left in `sessionStorage` reaches the till: each test stores the hand-off as
 * JSON, mounts a small page around `useHandOff`, and watches the notices, the cart store or the
 * name shown. Storage must be filled before the page mounts, since the hook looks there in an
 * effect. The cart and the handed-over member live in stores that outlast a page, so both are
 * emptied after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderScreen } from '@/common/testing/render-screen';
import { toast } from '@/common/ui/feedback/toast';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { forgetHandedOverMember } from './public/handed-over-member';
import { membershipLine } from './service-lines';
import { useHandOff } from './use-hand-off';

const PLAN = { membershipId: 'p', membershipName: 'Mensual', price: 540, durationDays: 30, description: '' };

const Page = () => <p>{useHandOff(true, () => {}).preselectedMember?.memberName ?? 'Nadie'}</p>;

afterEach(() => {
  usePosCartStore.setState({ items: [] });
  forgetHandedOverMember();
});

test.each([
  [
    'asked for a plan when the cart has none',
    [],
    'Ana Ruiz seleccionado. Agrega una membresía para completar su registro.',
  ],
  ['only named when their plan is in the cart already', [membershipLine(PLAN, 0)], 'Cliente Ana Ruiz seleccionado.'],
])('who has just registered is %s', async (_, items, notice) => {
  usePosCartStore.setState({ items });
  const told = vi.spyOn(toast, 'info');
  const member = { memberId: 'm', userId: 'u', memberName: 'Ana Ruiz', needsMembership: true };
  sessionStorage.setItem('pos_preselected_member', JSON.stringify(member));
  await renderScreen(<Page />);
  // Compares the whole list, so a second notice would fail too.
  await expect.poll(() => told.mock.calls.map(([text]) => text)).toEqual([notice]);
});

test('a renewal waits for the taxes of the branch, however late they are read', async () => {
  const member = { memberId: 'm', userId: 'u', memberName: 'Ana Ruiz', needsMembership: false };
  sessionStorage.setItem('pos_preselected_member', JSON.stringify(member));
  sessionStorage.setItem('pos_preselected_membership', JSON.stringify(PLAN));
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
  // Waits until the failed read has settled; otherwise "Nadie" might only mean that the page was
  // still loading.
  await expect.poll(() => screen.cache.isFetching()).toBe(0);
  await expect.element(screen.getByText('Nadie')).toBeVisible();
  expect(usePosCartStore.getState().items).toEqual([]);

  // Repaired before the refetch, which would otherwise fail again.
  screen.replica.repair();
  await screen.cache.refetchQueries();
  await expect.element(screen.getByText('Ana Ruiz', { exact: true })).toBeVisible();
  // The total stays at the plan's price of 540 with a rate of 0.08: the tax isn't added on top.
  expect(usePosCartStore.getState().items).toMatchObject([{ name: 'Membresía: Mensual', total: 540, taxRate: 0.08 }]);
  // Both keys are gone, so mounting again can't add the membership twice.
  expect(sessionStorage).toHaveLength(0);
});
