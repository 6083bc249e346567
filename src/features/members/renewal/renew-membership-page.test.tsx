import { beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import { Router } from 'wouter';
import { memoryLocation } from 'wouter/memory-location';
import { registerReplicaAdapter } from '@/common/replica/adapter';
import { createFakeReplica, rowsOf } from '@/common/testing/fake-replica';
import { signInWith } from '@/common/testing/fake-session';
import type { SqlRow } from '@main/bridge/types/db.types';
import { RenewMembershipPage } from './renew-membership-page';

const plan = (id: string, name: string, price: number) => ({ id, name, price, duration_days: 30, is_active: 1 });
const plans = [plan('a', 'Anual', 4900), plan('m', 'Mensual', 549.5)];
const ana = { id: 'ana', user_id: 'u-ana', user_name: 'Ana Ruiz', membership_expiration_date: '2025-03-05T06:00:00Z' };

beforeEach(() => sessionStorage.clear());

async function open(member: SqlRow | undefined) {
  const replica = createFakeReplica((sql) => {
    if (sql.includes('FROM "MEMBERSHIPS" p')) return rowsOf(...plans);
    return sql.includes('FROM members m') && member ? rowsOf(member) : rowsOf();
  });
  registerReplicaAdapter(replica.adapter);
  const location = memoryLocation({ path: '/members/renew/ana', record: true });
  const screen = await render(
    <Router hook={location.hook}>
      <RenewMembershipPage id="ana" />
    </Router>,
    { wrapper: replica.wrapper },
  );
  const handedOver = (key: string) => JSON.parse(sessionStorage.getItem(`pos_preselected_${key}`) ?? 'null') as unknown;
  return { screen, handedOver, address: () => location.history.at(-1) };
}

test('the current plan is chosen already; another one goes to the point of sale in its place', async () => {
  signInWith('all');
  const { screen, handedOver, address } = await open({
    ...ana,
    membership_status: 'FROZEN',
    current_membership_id: 'm',
    current_membership_name: 'Mensual',
  });
  await expect.element(screen.getByRole('radio', { name: 'Mensual' })).toBeChecked();
  await expect.element(screen.getByText('5 de marzo de 2025')).toBeVisible();
  await expect.element(screen.getByText('Venció el')).toBeVisible();
  await userEvent.keyboard('{ArrowUp}{Enter}');
  expect(address()).toBe('/sales');
  expect(handedOver('member')).toEqual({
    memberId: 'ana',
    userId: 'u-ana',
    memberName: 'Ana Ruiz',
    needsMembership: true,
  });
  expect(handedOver('membership')).toEqual({
    membershipId: 'a',
    membershipName: 'Anual',
    price: 4900,
    durationDays: 30,
    description: '',
  });
});

test('a plan that is no longer sold is not chosen, and nothing goes on without a choice', async () => {
  signInWith('all');
  const { screen } = await open({ ...ana, current_membership_id: 'old', current_membership_name: 'Promo' });
  await expect.element(screen.getByText('Promo')).toBeVisible();
  await expect.element(screen.getByRole('radio', { name: 'Anual' })).not.toBeChecked();
  await expect.element(screen.getByText('Actual', { exact: true })).not.toBeInTheDocument();
  const goOn = screen.getByRole('button', { name: 'Ir al Punto de Venta' });
  await expect.element(goOn).toBeDisabled();
  await screen.getByText('Anual').click();
  await expect.element(goOn).toBeEnabled();
});

test('without a member, or without the right to renew, there is only a way back', async () => {
  signInWith({ 'members.detail': 'on' });
  const { screen } = await open(ana);
  await expect.element(screen.getByText('No tienes permisos para renovar membresías')).toBeVisible();
  const { screen: nobody } = await open(undefined);
  await expect.element(nobody.getByText('No se encontró el miembro')).toBeVisible();
});
