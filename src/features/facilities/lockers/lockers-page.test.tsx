/*
 * Drives the whole lockers page in a browser against a replica filled with `rows` and a fake
 * server. Each server answer is given per path, and tests read the requests back to prove what was
 * sent, in which order and under which key. The fake server doesn't touch the replica: a test that
 * needs the server's new row pushes it with `replica.sync`. The cart and the charge lock are
 * shared by the whole module, so the cart is emptied before each test and a test that begins a
 * charge also ends it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { READ_FAILED_TEXT } from '@/common/async/read';
import { addDaysToDay, todayInZone } from '@/common/days/calendar-days';
import { DEFAULT_TIME_ZONE } from '@/common/days/time-zones';
import { installFakeServer, lostAnswer, refusal, writesOf } from '@/common/testing/fake-server';
import { renderScreen } from '@/common/testing/render-screen';
import { button, expectNoText, expectText, field } from '@/common/testing/screen-actions';
import { replicaWithStatus } from '@/common/testing/test-replica';
import type { TestRows } from '@/common/testing/test-rows';
import { usePosCartStore } from '@/features/sales/cart/public/cart-store';
import { beginCharge, endCharge } from '@/features/sales/cart/public/charge-lock';
import { LockersPage } from './lockers-page';

/**
 * Rental dates are counted from the real day, so the rented door stays within the seven days that
 * count as ending soon.
 */
const today = todayInZone(DEFAULT_TIME_ZONE);
const day = (days: number) => addDaysToDay(today, days);

/**
 * There is no monthly or yearly price, which leaves two periods to choose from.
 */
const prices = { daily_rental_price: 15, weekly_rental_price: 60 };
/**
 * One door is free and one has a running week that ends in two days. The user and member rows are
 * linked because a cart line carries both ids.
 */
const rows: TestRows = {
  users: [{ id: 'ana', name: 'Ana', last_name: 'Ruiz' }],
  members: [{ id: 'm-ana', user_id: 'ana' }],
  lockers: [
    { id: 'free', branch_id: 'b1', number: '7', size: 'SMALL', ...prices },
    { id: 'ending', branch_id: 'b1', number: '8', size: 'SMALL', status: 'OCCUPIED', ...prices },
  ],
  lockerRentals: [
    {
      id: 'r',
      locker_id: 'ending',
      user_id: 'ana',
      start_date: day(-5),
      end_date: day(2),
      period: 'WEEKLY',
      status: 'ACTIVE',
    },
  ],
};

const door = (name: string) => page.getByRole('button', { name });

beforeEach(async () => {
  // The store outlives a rendered screen; a line left by one test would break the next one's check
  // for an empty cart.
  usePosCartStore.setState({ items: [] });
});

test('a locker is reserved before its line enters the cart, and not at all while the cart is being charged', async () => {
  // Kept in a variable because the refusal is swapped for a success further down.
  const answers: Parameters<typeof installFakeServer>[0] = {
    'POST /lockers/free/reserve': () => refusal(409, 'El casillero 7 ya no está disponible.'),
  };
  const requests = installFakeServer(answers);
  const { history } = await renderScreen(<LockersPage />, { rows });
  await door('7 Disponible').click();
  // No monthly price: that period can't be chosen.
  await expectText('El período Mensual no tiene precio configurado para este casillero');
  await field('Período de Renta').click();
  const weekly = page.getByRole('option', { name: /Semanal/ });
  // `all()` below reads the options at once without retrying, so the list must already be open.
  await expect.element(weekly).toBeVisible();
  expect(page.getByRole('option').all()).toHaveLength(2);
  await weekly.click();
  await page.getByPlaceholder(/Buscar usuario/).fill('Ana');
  await page.getByRole('option', { name: /Ana Ruiz/ }).click();

  // "15/01/27", as the date field takes it.
  await field('Fecha de Inicio').fill('0027-01-15');
  await button('Agregar al Carrito').click();
  await expectText('Escribe el año con cuatro cifras');
  // With a valid day the form is complete, so the charge is all that can stop the next click.
  await field('Fecha de Inicio').fill(today);

  beginCharge();
  await button('Agregar al Carrito').click();
  await expectText(/Espera a que termine el cobro/);
  endCharge();
  // An empty list proves that neither the bad year nor the running charge let a reservation go
  // out.
  expect(writesOf(requests)).toEqual([]);

  await button('Agregar al Carrito').click();
  await expectText('El casillero 7 ya no está disponible.');
  // The line is added after the server has agreed, so a refusal leaves nothing to take back.
  expect(usePosCartStore.getState().items).toEqual([]);

  answers['POST /lockers/free/reserve'] = () => ({ id: 'free' });
  await button('Agregar al Carrito').click();
  // Reserving is asynchronous; reaching the till is the sign that the line has been added.
  await expect.poll(() => history.at(-1)).toBe('/sales');
  // The till doesn't call the line that was just added an earlier cart.
  expect(sessionStorage.getItem('pos_silent_entry')).toBe('1');
  // The weekly price is 60 and the week ends seven days after its start. The line names the user
  // and the member, since the two ids differ.
  expect(usePosCartStore.getState().items).toMatchObject([
    {
      id: expect.stringMatching(/^locker-free-\d{13}$/),
      name: 'Renta Casillero #7 - Semanal',
      total: 60,
      lockerData: { clientId: 'ana', clientMemberId: 'm-ana', startDate: today, endDate: day(7), period: 'WEEKLY' },
    },
  ]);
});

/**
 * Fills in a weekly rental from today and clicks, but doesn't wait for the outcome: callers expect
 * different ones and wait for their own.
 */
async function reserveFree(answers: Parameters<typeof installFakeServer>[0]) {
  const requests = installFakeServer(answers);
  const screen = await renderScreen(<LockersPage />, { rows });
  await door('7 Disponible').click();
  await field('Período de Renta').click();
  await page.getByRole('option', { name: /Semanal/ }).click();
  await page.getByPlaceholder(/Buscar usuario/).fill('Ana');
  await page.getByRole('option', { name: /Ana Ruiz/ }).click();
  await button('Agregar al Carrito').click();
  return { ...screen, requests };
}

test('a locker that was reserved while a charge began is free again, for another attempt', async () => {
  const { requests, history } = await reserveFree({
    'POST /lockers/free/reserve': () => {
      // The charge begins after the request has left and before its answer is handled. The check
      // made at the click has passed by then, so the page has to look at the lock again before it
      // adds the line.
      beginCharge();
      return { id: 'free' };
    },
    'POST /lockers/free/release': () => ({ id: 'free' }),
  });
  await expectText(/El casillero quedó libre otra vez/);
  endCharge();
  // The order counts: the reservation is undone on the server, or the door would stay reserved
  // with no cart line to pay for it.
  expect(writesOf(requests).map(({ name }) => name)).toEqual([
    'POST /lockers/free/reserve',
    'POST /lockers/free/release',
  ]);
  expect(usePosCartStore.getState().items).toEqual([]);
  // The dialog stays open with its entries, and the page doesn't move on to the till.
  await expect.element(button('Agregar al Carrito')).toBeEnabled();
  expect(history.at(-1)).not.toBe('/sales');
});

test('a reserved locker that is freed here leaves the cart too, and stays while it is being charged', async () => {
  const answers = {
    'POST /lockers/free/reserve': () => ({ id: 'free' }),
    'POST /lockers/free/release': () => ({ id: 'free' }),
  };
  const { requests, replica } = await reserveFree(answers);
  await expect.poll(() => usePosCartStore.getState().items).toHaveLength(1);
  // The answer to the reservation doesn't change the replica; the door shows as reserved once the
  // server's row arrives.
  await replica.sync({ lockers: [{ id: 'free', status: 'RESERVED' }] });
  await door('7 Reservado').click();
  await button('Liberar casillero').click();
  // Begun when the confirmation is already open, so it is the confirming click that must respect
  // the lock.
  beginCharge();
  await button('Liberar').click();
  await expectText(/Espera a que termine el cobro/);
  endCharge();
  // The single write is the earlier reservation; no release was sent during the charge.
  expect(writesOf(requests)).toHaveLength(1);
  await button('Liberar').click();
  await expectText('Casillero liberado exitosamente');
  await expect.poll(() => usePosCartStore.getState().items).toEqual([]);
});

test('a rental that is filled in over midnight begins on the new day, unless another day was chosen', async () => {
  onTestFinished(() => void vi.useRealTimers());
  // Faking Date alone leaves real timers running, which the browser's waiting and polling need.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-10T18:00:00Z') });
  await renderScreen(<LockersPage />, { rows });
  await door('7 Disponible').click();
  const start = field('Fecha de Inicio');
  const search = page.getByPlaceholder(/Buscar usuario/);
  await expect.element(start).toHaveValue('2026-03-10');
  vi.setSystemTime(new Date('2026-03-11T14:00:00Z'));
  await search.fill('Ana');
  await page.getByRole('option', { name: /Ana Ruiz/ }).click();
  // The start was a default nobody had touched, so it moves along with the day.
  await expect.element(start).toHaveValue('2026-03-11');
  await start.fill('2026-03-20');
  // The day changes again, but 20 March was typed in and must stay: the week then ends on 27
  // March.
  vi.setSystemTime(new Date('2026-03-12T14:00:00Z'));
  await field('Período de Renta').click();
  await page.getByRole('option', { name: /Semanal/ }).click();
  await expectText('27 de marzo de 2026');
});

test('without the point of sale nothing is rented or renewed', async () => {
  installFakeServer({});
  // Renting and renewing are both granted, so what blocks them below is the missing point of sale.
  const grants = { sales: 'on', 'sales.lockers.rent': 'on', 'sales.lockers.renew': 'on' } as const;
  await renderScreen(<LockersPage />, { rows, grants });
  await door('7 Disponible').click();
  await expectText(/hace falta el permiso de Punto de Venta/);
  await expect.element(button('Agregar al Carrito')).toBeDisabled();
  await button('Cancelar').click();
  await door('8 Por vencer Ana').click();
  // The reason is tied to the button as its description, so a screen reader announces it too.
  await expect.element(button('Renovar renta')).toHaveAccessibleDescription(/hace falta el permiso de Punto de Venta/);
});

// When an answer is lost, the server may already have charged. Sending the same key again lets it
// recognise the repeat, so the key must outlive the dialog. A moved end shows that the renewal
// went through, and the next one is a new charge with a new key.
test('a renewal whose answer was lost is sent again under the same key, also from a new dialog, until its end moves', async () => {
  const answers: Parameters<typeof installFakeServer>[0] = { 'POST /locker-rentals/r/renew': lostAnswer };
  const requests = installFakeServer(answers);
  const { replica } = await renderScreen(<LockersPage />, { rows });
  const renew = async () => {
    await door('8 Por vencer Ana').click();
    await button('Renovar renta').click();
  };
  await renew();
  await expectText(/puede que la renta sí se haya renovado y cobrado/);
  await button('Close').click();
  answers['POST /locker-rentals/r/renew'] = () => ({ id: 'r' });
  await renew();
  await expectText('Renta renovada exitosamente');
  const [first, second] = writesOf(requests);
  expect(first).toMatchObject({ body: { period: 'WEEKLY', amount: 60 }, key: expect.any(String) });
  // Equal in body and key, although the second came from a newly opened dialog.
  expect(second).toEqual(first);

  // An end seven days away still counts as ending soon, so the door keeps the name that `renew`
  // looks for.
  await replica.sync({ lockerRentals: [{ id: 'r', end_date: day(7) }] });
  await renew();
  await expect.poll(() => writesOf(requests)).toHaveLength(3);
  expect(writesOf(requests)[2]!.key).not.toBe(first!.key);

  // Another desk has freed it and rented it again while this dialog is open.
  await door('8 Por vencer Ana').click();
  // Proves the button was usable first, so the check after the sync shows a real change.
  await expect.element(button('Liberar casillero')).toBeEnabled();
  await replica.sync({
    lockerRentals: [
      { id: 'r', status: 'CANCELLED' },
      { ...rows.lockerRentals![0]!, id: 'r2' },
    ],
  });
  await expectText('El casillero cambió. Ciérralo y ábrelo de nuevo.');
  await expect.element(button('Liberar casillero')).toBeDisabled();
  // Deletion arrives as a mark on the row, and the open dialog then says the locker is gone, not
  // merely changed.
  await replica.sync({ lockers: [{ id: 'ending', deleted_at: '2026-03-09T15:00:00.000Z' }] });
  await expectText('Este casillero ya no existe.');
});

test('a renewal that was refused because another desk made it first leaves no old end on the screen unmarked', async () => {
  installFakeServer({ 'POST /locker-rentals/r/renew': () => refusal(409, 'Ya está pagado. No se cobró nada.') });
  const { replica } = await renderScreen(<LockersPage />, { rows });
  await door('8 Por vencer Ana').click();
  await button('Renovar renta').click();
  await expectText('Ya está pagado. No se cobró nada.');
  // The other desk's renewal reaches this replica after the refusal. The dialog was opened with
  // the old end, so it must declare itself outdated and stop offering the renewal.
  await replica.sync({ lockerRentals: [{ id: 'r', end_date: day(7) }] });
  await expectText('El casillero cambió. Ciérralo y ábrelo de nuevo.');
  await expect.element(button('Renovar renta')).toBeDisabled();
});

test('freeing a rented locker in the editor asks first, and a refusal leaves the locker as it was', async () => {
  const answers: Parameters<typeof installFakeServer>[0] = {
    'POST /lockers/ending/release': () => refusal(403, 'Se requiere otro permiso'),
  };
  const requests = installFakeServer(answers);
  const { replica } = await renderScreen(<LockersPage />, { rows });
  await door('8 Por vencer Ana').click();
  await button('Editar').click();
  // The spaces are trimmed before the comparison; otherwise ' 7 ' would pass as different from the
  // other door's 7.
  await field('Número de Casillero *').fill(' 7 ');
  await button('Guardar Cambios').click();
  await expectText('Ya hay un casillero con ese número en la sucursal.');
  await field('Número de Casillero *').fill('9');
  await field('Estado').click();
  await page.getByRole('option', { name: 'Disponible' }).click();
  await button('Guardar Cambios').click();
  await expectText('Actualmente rentado por: Ana Ruiz');
  // Choosing the available status for a rented door means a release, and nothing goes to the
  // server until that is confirmed.
  expect(writesOf(requests)).toEqual([]);
  await button('Liberar').click();
  await expectText('Se requiere otro permiso');
  const stored = async () => (await replica.rows('lockers')).find(({ id }) => id === 'ending');
  // The new number wasn't saved either: the release comes first, and the local change follows once
  // it has succeeded.
  expect(await stored()).toMatchObject({ number: '8', status: 'OCCUPIED' });

  answers['POST /lockers/ending/release'] = () => ({ id: 'ending' });
  await button('Guardar Cambios').click();
  await button('Liberar').click();
  await expectText('Casillero actualizado exitosamente');
  // The server's row brings the new state.
  expect(await stored()).toMatchObject({ number: '9', status: 'OCCUPIED' });
});

test('who deletes a locker while offline reads that another desk may just have charged its rental', async () => {
  // Offline, this replica can't know of a rental that was paid at another desk a moment ago.
  const warning = 'ese socio perdería el casillero que pagó';
  // Waits for the text that both cases share, so that looking for a missing warning can't pass
  // just because the dialog isn't open yet.
  const openDeletion = async (connected: boolean) => {
    const screen = await renderScreen(<LockersPage />, { replica: await replicaWithStatus({ connected }, rows) });
    await door('8 Por vencer Ana').click();
    await button('Editar').click();
    await button('Eliminar').click();
    await expectText('Este casillero está ocupado actualmente');
    return screen;
  };
  const online = await openDeletion(true);
  await expectNoText(warning);
  // Removed first, or the second screen's door would be found twice.
  await online.unmount();
  await openDeletion(false);
  await expectText(warning);
});

test('lockers that cannot be read are a failure, not an empty branch', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  await renderScreen(<LockersPage />, { rows, unreadable: ['lockers'] });
  await expectText(READ_FAILED_TEXT);
  await expectNoText('No hay casilleros');
  // The figures are left out as well; zeros would read like a branch without lockers.
  await expectNoText('Total Casilleros');
});

test('a branch without lockers says where they are created', async () => {
  await renderScreen(<LockersPage />, {});
  await expect
    .element(page.getByRole('link', { name: 'Configuración de Casilleros' }))
    .toHaveAttribute('href', expect.stringMatching(/\/locker-config$/));
  // Blaming the filter would mislead here, since no other tab has lockers to show.
  await expectNoText(/filtro seleccionado/);
});
