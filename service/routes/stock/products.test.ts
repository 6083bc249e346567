/*
 * Calls the product, category, batch, picture and unit routes of a test gym as users with
 * different roles, and checks both the answers and the stored rows. A test usually creates its own
 * category first, because a product needs one, and then works on a product in it. The store is
 * shared by the whole file and is not emptied between tests, so SKUs have to differ from test to
 * test. One test also relies on products that earlier ones left behind.
 */
import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { startTestGym } from '../../testing/test-gym';

const { store, as } = await startTestGym();
const owner = as('owner');
const { branchId } = owner;

test('every product has a cost row, whoever set the cost', async () => {
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Bebidas' });
  const product = { id: randomUUID(), name: 'Agua 1 L', sku: 'AG-1', categoryId, salePrice: 18 };
  await owner.call('POST /products', product);
  // A function and not a value, so that it reads the table anew after each change.
  const cost = () => store.get('SELECT cost FROM product_costs WHERE id = ?', product.id);
  // No cost was sent, and the row is there all the same, with null.
  expect(cost()).toEqual({ cost: null });
  await owner.call(`PUT /products/${product.id}/cost`, { cost: 9.5 });
  expect(cost()).toEqual({ cost: 9.5 });
  // Stock is no field of a product change; it moves through the stock route, which leaves an
  // entry.
  expect((await owner.call(`PATCH /products/${product.id}`, { currentStock: 5 })).status).toBe(400);
});

test('a refused product names what another one already has', async () => {
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Barras' });
  // A new id each time, so a repeated SKU or barcode is a real clash and not the same product sent
  // twice.
  const add = (sku: string, barcode: string) =>
    owner.call('POST /products', { id: randomUUID(), name: 'Barra', sku, barcode, categoryId, salePrice: 18 });
  expect((await add('B-1', '7501')).status).toBe(201);
  const refusal = (message: string) => ({ status: 409, body: { message, code: 'DUPLICATE_ENTRY' } });
  // The two refusals share one code, and the message tells which field clashed. Each call repeats
  // just one of the two.
  expect(await add('B-1', '7502')).toMatchObject(refusal('Ese SKU ya lo tiene otro producto'));
  expect(await add('B-2', '7501')).toMatchObject(refusal('Ese código de barras ya lo tiene otro producto'));
});

test('stock moves without a sale too: a purchase brings its cost and its batch, and nothing leaves that is not there', async () => {
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Lácteos' });
  const id = randomUUID();
  await owner.call('POST /products', { id, name: 'Yogur', sku: 'Y-1', categoryId, salePrice: 34, currentStock: 2 });
  // `more` comes last, so a test can add a cost or an expiry date, or replace a default.
  const move = (quantity: number, adjustmentType: string, more: object = {}) =>
    owner.call(`PATCH /products/${id}/stock`, {
      quantity,
      adjustmentType,
      reason: 'other',
      notes: '',
      userId: owner.userId,
      branchId,
      ...more,
    });
  const lot = { costPerUnit: 21.5, expirationDate: '2030-01-31' };
  // The stock runs 2 + 10 = 12, then 13 pieces are refused, then 12 - 3 = 9.
  expect((await move(10, 'PURCHASE', lot)).body).toMatchObject({ currentStock: 12 });
  expect((await move(-13, 'DAMAGE')).status).toBe(409);
  // The expiry date on outgoing goods is accepted but makes no batch. The one batch below also
  // keeps its 10 pieces, since a movement out doesn't take from it.
  expect((await move(-3, 'DAMAGE', { expirationDate: '2030-01-31' })).body).toMatchObject({ currentStock: 9 });
  const cost = () => store.get('SELECT cost FROM product_costs WHERE id = ?', id);
  expect(cost()).toEqual({ cost: 21.5 });
  expect(store.all('SELECT quantity, expiration_date FROM product_batches WHERE product_id = ?', id)).toEqual([
    { quantity: 10, expiration_date: '2030-01-31' },
  ]);
  const book = 'SELECT quantity_after FROM inventory_adjustments WHERE product_id = ? ORDER BY rowid';
  // Three entries for four attempts: the first stock, the purchase and the damage. The refused
  // movement leaves none.
  expect(store.all(book, id)).toEqual([{ quantity_after: 2 }, { quantity_after: 12 }, { quantity_after: 9 }]);
  // A piece that came for free.
  await move(1, 'PURCHASE', { costPerUnit: 0 });
  expect(cost()).toEqual({ cost: 21.5 });
});

// The cashier may not edit batches in general, yet may upload a closing that names the owner in
// `resolvedBy`.
test('a batch that was withdrawn is closed also when the next user of that computer uploads it', async () => {
  // Takes whichever product the tests above have stored, so this test can't run alone.
  const batch = { id: randomUUID(), productId: store.get('SELECT id FROM products')!.id, quantity: 3 };
  await owner.call('POST /product-batches', { ...batch, expirationDate: '2030-01-31' });
  const change = async (body: object) => (await as('cashier').call(`PATCH /product-batches/${batch.id}`, body)).status;
  const closing = { status: 'RESOLVED', resolutionType: 'REMOVED_EXPIRED', resolvedBy: owner.userId };
  // The calls run in this order. A closing that also changes the quantity is refused, as is a note
  // without the status RESOLVED. The closing alone passes, and it comes last so that the others
  // meet a batch that is still open.
  expect([await change({ ...closing, quantity: 9 }), await change({ notes: 'x' }), await change(closing)]).toEqual([
    403, 403, 200,
  ]);
});

test('a product gets a picture that was stored, from those who may change it', async () => {
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Ropa' });
  const id = randomUUID();
  await owner.call('POST /products', { id, name: 'Gorra', sku: 'G-1', categoryId, salePrice: 240 });
  const attach = (imageUrl: string, user = owner) => user.call(`POST /products/${id}/image`, { imageUrl });

  expect((await owner.call('POST /products/image-upload-url', { mimeType: 'image/svg+xml' })).status).toBe(400);
  const { body: ticket } = await owner.call('POST /products/image-upload-url', { mimeType: 'image/png' });
  // The key has been issued but nothing has been uploaded, so it can't be attached yet.
  expect((await attach(ticket.r2Key)).status).toBe(400);
  await fetch(ticket.uploadUrl, { method: 'PUT', body: 'picture' });
  // The picture is stored by now, so what stops the trainer is the missing right.
  expect((await attach(ticket.r2Key, as('trainer'))).status).toBe(403);
  // A key outside the product pictures fails on its prefix.
  expect((await attach('gym-logo/animo.png')).status).toBe(400);
  expect((await attach(ticket.r2Key)).body).toMatchObject({ id, imageUrl: ticket.r2Key });
  // Removing the picture clears the key on the product and answers with the changed product.
  expect((await owner.call(`DELETE /products/${id}/image`)).body).toMatchObject({ imageUrl: null });
});

test('a category that products still use stays', async () => {
  const categoryId = randomUUID();
  await owner.call('POST /product-categories', { id: categoryId, name: 'Café' });
  const id = randomUUID();
  await owner.call('POST /products', { id, name: 'Espresso', sku: 'E-1', categoryId, salePrice: 25 });
  expect((await owner.call(`DELETE /product-categories/${categoryId}`)).status).toBe(409);
  // Deleting the only product frees the category: the same call that got a 409 now gets a 200.
  await owner.call(`DELETE /products/${id}`);
  expect((await owner.call(`DELETE /product-categories/${categoryId}`)).status).toBe(200);
});

test('units of measure are common to all gyms: only the system rights change them', async () => {
  const unit = { id: randomUUID(), name: 'Garrafón', abbreviation: 'gar' };
  // The calls are awaited one after another, because the change and the deletion need the unit
  // that the first call creates.
  const statusesFor = async ({ call }: typeof owner) => [
    (await call('POST /unit-of-measures', unit)).status,
    (await call(`PATCH /unit-of-measures/${unit.id}`, { name: 'Bidón' })).status,
    (await call(`DELETE /unit-of-measures/${unit.id}`)).status,
  ];
  // The owner's refused creation stores nothing, which is why the same id can be used again by
  // support.
  expect(await statusesFor(owner)).toEqual([403, 403, 403]);
  expect(await statusesFor(as('support'))).toEqual([201, 200, 200]);
});
