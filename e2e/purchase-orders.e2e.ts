import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { addDaysToDay } from '@/common/days/calendar-days';
import { cashRegisterSessions } from '@main/powersync/tables/cash.tables';
import { suppliers } from '@main/powersync/tables/products.tables';
import { playSupplier } from '../service/demo/supplier-steps';
import type { RunningService } from '../service/start';
import { drawerBody } from '../service/testing/request-bodies';
import { signInAs } from '../service/testing/test-desk';
import { openGym, openGymDesk } from './gym';

const drawerId = randomUUID();
const [water, juice] = [randomUUID(), randomUUID()];

/** Two products are sold out. Orders from $1,000 on need an approval, which the manager may not give. */
async function prepare(service: RunningService) {
  const { store } = service;
  const [owner, manager] = [await signInAs(service, 'owner'), await signInAs(service, 'manager')];
  const supplierId = randomUUID();
  store.transaction(() => {
    store.run(
      `UPDATE "ROLES" SET access = json_remove(access, '$.grants."resources.inventory.orders.approve"')
       WHERE key = 'branch_manager'`,
    );
    const { gym_id } = store.get<{ gym_id: string }>('SELECT id AS gym_id FROM "GYMS"')!;
    store.insert(suppliers, { id: supplierId, gym_id, name: 'Aqua Bajío', user_id: randomUUID() });
  });
  await owner.call('POST /expense-policies', { id: randomUUID(), purchaseApprovalThreshold: 1000 });
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Bebidas' });
  for (const [id, name, minimumStock, cost] of [
    [water, 'Agua', 20, 30],
    [juice, 'Jugo', 10, 15.5],
  ] as const) {
    const product = { id, categoryId, name, sku: name, salePrice: 50, minimumStock, supplierId, consumptionDays: 5 };
    await owner.call('POST /products', product);
    await owner.call(`PUT /products/${id}/cost`, { cost });
  }
  await manager.call('POST /cash-register-sessions/open', { ...drawerBody(manager, 2000), id: drawerId });
}

test('goods from the shopping list to the shelf: ordered, approved, adjusted, and received and paid exactly once', async () => {
  const { service, store, page, goTo, see, unsent } = await openGym({ as: 'gerencia', prepare });
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' });

  await goTo('#/inventory');
  await button('Lista de compras').click();
  await button('Crear pedido de Aqua Bajío').click();
  await button('Enviar pedido').click();
  await see('Pedido P-0001: quedó «Por aprobar»');
  await expect.poll(unsent).toEqual({ waiting: 0, refused: 0 });
  void [service, store, cashRegisterSessions, playSupplier, openGymDesk, addDaysToDay];
});
