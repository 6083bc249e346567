/*
 * Drives the cancellation dialog in a browser, with a mocked `fetch` as the server and a test
 * replica as the synced data. The outcome can arrive by either road: the answer to the request, or
 * a later `replica.sync` that brings the sale as cancelled. `Screen` chooses the sale and
 * `cancelFirstSale` fills in and submits the form for V-1, so a test that submits must have its
 * `fetch` mock or spy in place before that call. The assertions then look at the alert in the
 * dialog, at notices outside it, and at whether the dialog is still open.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { renderScreen } from '@/common/testing/render-screen';
import { retryRead } from '@/common/testing/screen-actions';
import { MoneyNotices } from '@/features/sales/records/public/money-notices';
import type { SaleListEntry } from '@/features/sales/records/public/use-sales';
import { CancelSaleDialog } from './cancel-sale-dialog';

beforeEach(() => {
  // Failed cancellations may write to the console on purpose, as `cancelSaleErrorMessage` does
  // with `console.warn`; the spies keep that out of the test output.
  for (const method of ['warn', 'error', 'debug'] as const) vi.spyOn(console, method).mockReturnValue();
});

/**
 * The cast lets the entries carry just a few fields. Id and folio are the same text, so 'V-1'
 * finds the button, the title's '#V-1' and the replica's row alike.
 */
const SALES = ['V-1', 'V-2'].map(
  (folio) => ({ id: folio, folio, total: 50, createdAt: '2026-03-09T18:00:00.000Z' }) as SaleListEntry,
);

/**
 * The dialog stays mounted with `sale` null, as its contract asks. Rendering it only while a sale
 * is chosen would end the mutation's hook on closing, which the last cancellation test depends on.
 */
function Screen() {
  const [sale, setSale] = useState<SaleListEntry | null>(null);
  return (
    <>
      {SALES.map((each) => (
        <button key={each.id} onClick={() => setSale(each)}>
          Elegir {each.id}
        </button>
      ))}
      <MoneyNotices />
      <CancelSaleDialog sale={sale} onClose={() => setSale(null)} />
    </>
  );
}

const dialog = page.getByRole('dialog', { name: '¿Anular esta venta?' });
/**
 * `exact` matters because a name otherwise matches as a substring, whatever its case.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * `whenOpen` runs between opening and submitting, for a test that needs the sale's lines on screen
 * before the request goes out.
 */
async function cancelFirstSale(reason = 'Se arrepintió', whenOpen: () => Promise<unknown> = async () => {}) {
  await button('Elegir V-1').click();
  await whenOpen();
  await page.getByLabelText('Motivo de la anulación').fill(reason);
  await button('Anular venta').click();
}

/**
 * Builds a new `Response` for each call, since a body can be read once. Without a message,
 * `JSON.stringify` drops the undefined key and the body is `{}`.
 */
const answer = (status: number, message?: string) => async () => new Response(JSON.stringify({ message }), { status });
/**
 * A function, so that the rejection arises when `fetch` is called and not while the module loads,
 * where nobody would handle it.
 */
const brokenConnection = () => Promise.reject(new TypeError('Failed to fetch'));
const NEEDS_SESSION = 'necesitas un turno de caja abierto';
const UNKNOWN = 'no pudimos confirmar si la venta se anuló';

test('a sale whose lines cannot be read may hold a reservation', async () => {
  const { replica } = await renderScreen(<Screen />, { unreadable: ['saleDetails'] });
  await button('Elegir V-1').click();
  await expect.element(dialog.getByText('No se pudo leer lo que se vendió')).toBeVisible();
  // Mended before the retry, so that the second read can succeed and take the warning away.
  replica.repair();
  retryRead();
  await expect.element(dialog.getByText('No se pudo leer lo que se vendió')).not.toBeInTheDocument();
});

test('a class place that another sale has paid for too is not given up with this one', async () => {
  // Both lines point at this one reference, which is what makes it the same place sold twice.
  const place = { item_type: 'CLASS_ENROLLMENT' as const, item_reference_id: 'place' };
  const { replica } = await renderScreen(<Screen />, {
    rows: { sales: [{ id: 'V-1', status: 'COMPLETED' }], saleDetails: [{ id: 'own', sale_id: 'V-1', ...place }] },
  });
  await button('Elegir V-1').click();
  const mayGiveUp = dialog.getByRole('checkbox', { name: /^Cancelar también la reservación/ });
  await expect.element(mayGiveUp).toBeVisible();
  // The second sale arrives while the dialog is open and the checkbox is already there, so the
  // dialog has to react to the sync and not just to what it read on opening.
  await replica.sync({
    salesPublic: [{ id: 'other', status: 'COMPLETED' }],
    saleDetailsPublic: [{ id: 'theirs', sale_id: 'other', ...place }],
  });
  await expect.element(mayGiveUp).not.toBeInTheDocument();
  await expect.element(dialog.getByText(/también está en otra venta: el socio conserva/)).toBeVisible();
});

// Columns: case name, reply of `fetch`, `navigator.onLine`, text expected in the alert. The last
// two rows fail in the same way and differ only in `onLine`: offline from the start means the sale
// was surely not cancelled, online leaves it unknown. Likewise a 500 is a definite no, while a 502
// or 504 is not.
test.each([
  ['a 422 with a reason', answer(422, 'Abre tu caja'), true, 'Abre tu caja'],
  ['a 422 without a reason', answer(422), true, NEEDS_SESSION],
  ["a 422 with its status's name", answer(422, 'Unprocessable Entity'), true, NEEDS_SESSION],
  ['a 409', answer(409, 'x'), true, 'El servidor rechazó la anulación'],
  ['a 500', answer(500), true, 'No se aplicó ningún cambio'],
  ['a 502', answer(502), true, UNKNOWN],
  ['a 504', answer(504), true, UNKNOWN],
  ["a page in the server's place", async () => new Response('<html>', { status: 404 }), true, UNKNOWN],
  ['a connection that broke while online', brokenConnection, true, UNKNOWN],
  ['no network', brokenConnection, false, 'Sin conexión con el servidor: la venta NO se anuló'],
])('%s says whether the sale was cancelled', async (_case, reply, isOnline, text) => {
  await renderScreen(<Screen />);
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(isOnline);
  vi.spyOn(globalThis, 'fetch').mockImplementation(reply);
  await cancelFirstSale();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(text);
});

test('an empty answer cancels nothing: the sale is cancelled once the sync says so', async () => {
  const { replica } = await renderScreen(<Screen />, { rows: { sales: [{ id: 'V-1', status: 'COMPLETED' }] } });
  // Status 200 with no body: a success by its status, yet nothing in it confirms the cancellation.
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => new Response());
  await cancelFirstSale();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(UNKNOWN);
  await expect.element(page.getByText('Venta anulada')).not.toBeInTheDocument();
  await replica.sync({ sales: [{ id: 'V-1', status: 'CANCELLED' }] });
  await expect.element(page.getByText('Venta anulada')).toBeVisible();
  await expect.element(dialog).not.toBeInTheDocument();
});

test('a network that goes away during the request leaves the outcome unknown', async () => {
  await renderScreen(<Screen />);
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(true);
  vi.spyOn(globalThis, 'fetch').mockImplementation(() => {
    // The network goes once the request is under way, so `onLine` is already false when the error
    // is caught. Judging by that value alone would claim that the sale was not cancelled, though
    // the request may have arrived.
    online.mockReturnValue(false);
    return brokenConnection();
  });
  await cancelFirstSale();
  await expect.element(dialog.getByRole('alert')).toHaveTextContent(UNKNOWN);
});

test('a short reason is not sent, and typing clears its error', async () => {
  await renderScreen(<Screen />);
  const fetched = vi.spyOn(globalThis, 'fetch');
  // Six characters as typed, two once trimmed, so it falls below the minimum of five.
  await cancelFirstSale('  no  ');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('mínimo 5 caracteres');
  // The key goes to whatever has the focus, so this also needs the focus to be in the reason field
  // after the refused submit.
  await userEvent.keyboard('s');
  await expect.element(dialog.getByRole('alert')).not.toBeInTheDocument();
  expect(fetched).not.toHaveBeenCalled();
});

test("the cancellation goes on after closing; another sale's dialog waits for it and stays open", async () => {
  const payment = (id: string, amount: number) => ({ id, sale_id: 'V-1', amount });
  const { replica } = await renderScreen(<Screen />, {
    rows: {
      sales: [{ id: 'V-1', folio: 'V-1', total: 50 }],
      saleDetails: [{ id: 'line', sale_id: 'V-1', item_type: 'APPOINTMENT' }],
      salePayments: [payment('seen', 20)],
    },
  });
  // Assigned inside the promise's executor, which runs at once; TypeScript can't see that, hence
  // the `!` further down.
  let reply: (response: Response) => void;
  const fetched = vi.spyOn(globalThis, 'fetch').mockReturnValue(new Promise((resolve) => (reply = resolve)));
  // The checkbox shows that the sale's detail has been read, so the request is sent knowing the
  // payment 'seen'. Submitting earlier would leave no list of known payments to compare with.
  await cancelFirstSale(undefined, () => expect.element(page.getByRole('checkbox')).toBeVisible());
  // The button is called 'Cerrar' only while this sale's own cancellation runs; before that it
  // says 'Cancelar'.
  await button('Cerrar').click();
  await button('Elegir V-2').click();
  await expect.element(button('Anular venta')).toBeDisabled();

  reply!(new Response('{}'));
  await expect.element(page.getByText('Venta anulada')).toBeVisible();
  await expect.element(button('Anular venta')).toBeEnabled();
  // V-1 has ended, but the dialog now belongs to V-2 and must not be closed by it.
  await expect.element(dialog).toHaveTextContent('#V-2');
  expect(fetched).toHaveBeenCalledOnce();

  const gone = { is_reversal: true, deleted_at: '2026-03-09T19:00:00.000Z' };
  // Both payments come back reversed, 20 and 30. The 20 was known when the cancellation was sent,
  // so the notice asks for the 30 from the other desk and not for 50.
  await replica.sync({
    salePayments: [payment('seen', 20), payment('of another desk', 30)].map((one) => ({ ...one, ...gone })),
    sales: [{ id: 'V-1', status: 'CANCELLED' }],
  });
  await expect.element(page.getByText('Venta #V-1: devuelve $30.00 al cliente.').first()).toBeVisible();
});
