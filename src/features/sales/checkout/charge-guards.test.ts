/*
 * Checks which refusal text, if any, a cart gets when it is charged or left pending. Both tables
 * start from one input that can be charged and change only the fields a row names, so a refusal
 * comes from those fields. A row that breaks two rules at once also fixes which one is reported
 * first.
 */
import { expect, test } from 'vitest';
import type { CartItem } from '@/features/sales/cart/public/cart-item';
import { UNREAD_SESSION } from '@/features/sales/drawer/public/cash-sessions';
import { type ChargeInput, chargeRefusal, pendingRefusal } from './charge-guards';

/**
 * The cast lets a test give just the fields that the guards read.
 */
const item = (itemType: CartItem['itemType'], fields: Partial<CartItem> = {}) => ({ itemType, ...fields }) as CartItem;

/**
 * The single payment of 50.1 doesn't add up to `paid`, and needn't: the guards look at how many
 * payments there are and compare `paid` with `total`.
 */
const ready: ChargeInput = {
  items: [item('PRODUCT')],
  client: { userId: 'u', memberId: 'm' },
  payments: [{ method: 'CARD', amount: 50.1 }],
  total: 198.8,
  paid: 198.8,
  session: { status: 'OPEN' },
  cashierId: 'c',
  branchId: 'b',
};

// Having no session wins over an empty cart, a sale of 0 needs no payment, and 198.79 against
// 198.8 is refused for one cent. A locker that carries its own clientId needs no selected client.
test.each<[Partial<ChargeInput>, string | undefined]>([
  [{}, undefined],
  [{ total: 0, paid: 0, payments: [] }, undefined],
  [
    { session: null, items: [] },
    'No hay una sesión de caja activa. Por favor abra una sesión antes de procesar ventas.',
  ],
  [{ session: undefined }, UNREAD_SESSION],
  [{ session: { status: 'CLOSED' } }, 'La sesión de caja está cerrada.'],
  [{ items: [] }, 'El carrito está vacío'],
  [{ items: [item('MEMBERSHIP')], client: { userId: 'u' } }, 'Debes seleccionar un socio para vender una membresía'],
  [{ items: [item('LOCKER_RENTAL')], client: null }, 'Debes seleccionar un cliente para la renta de casillero'],
  [{ items: [item('LOCKER_RENTAL', { lockerData: { lockerId: 'l', clientId: 'u' } })], client: null }, undefined],
  [{ payments: [], paid: 0 }, 'Debe seleccionar al menos un método de pago'],
  [{ paid: 198.79 }, 'El monto pagado es menor al total de la venta'],
  [{ cashierId: undefined }, 'Debes iniciar sesión para completar ventas'],
  [{ branchId: null }, 'Usuario sin sucursal asignada. Contacta al administrador.'],
])('a charge with %j: %s', (changes, text) => {
  // An explicit undefined in a row still overwrites the ready value. A null refusal becomes
  // undefined through `?.`, which is what the accepted rows expect.
  expect(chargeRefusal({ ...ready, ...changes })?.text).toBe(text);
});

// Without money paid, a missing session is no obstacle, but an unread one still is.
test.each<[Partial<ChargeInput>, string | undefined]>([
  [{}, undefined],
  [{ session: null, paid: 0 }, undefined],
  [{ session: undefined, paid: 0 }, UNREAD_SESSION],
  [{ session: null }, 'No hay una sesión de caja activa. Por favor abra una sesión antes de procesar ventas.'],
  [{ client: null }, 'Debe seleccionar un cliente para guardar la venta'],
  [{ paid: 198.8 }, "El monto pagado cubre el total. Use 'Completar Venta' en su lugar."],
  [{ items: [item('TOPUP')] }, 'La recarga celular se cobra completa: no se puede guardar como pendiente'],
  [{ items: [item('VISIT')] }, 'Las membresías y visitas otorgan acceso al gimnasio y deben pagarse de inmediato'],
])('a pending sale with %j: %s', (changes, text) => {
  // The partial payment of 50.1 comes before the changes, so a row can replace it; the ready 198.8
  // would cover the total and be refused.
  expect(pendingRefusal({ ...ready, paid: 50.1, ...changes })?.text).toBe(text);
});
