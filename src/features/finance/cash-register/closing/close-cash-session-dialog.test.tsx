/*
 * Drives the dialog in a real browser with typed keys and clicks, then compares the screen with
 * the rows of the test replica and with localStorage. The helpers chain: one builds a drawer, one
 * mounts the dialog and waits for the count field, one types an amount and waits until the review
 * accepts a press. Two things outlive an unmount, the replica and the counts in localStorage, so a
 * test can open the same session again and check what was carried over. The tests of the report
 * also put a fake server in place before they render.
 */
import { useState } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installFakeServer, lostAnswer, refusal } from '@/common/testing/fake-server';
import { renderScreen, type ScreenOptions } from '@/common/testing/render-screen';
import { untilRead } from '@/common/testing/screen-actions';
import { openTestReplica } from '@/common/testing/test-replica';
import { UNREAD_MS } from '@/common/ui/held-enter';
import type { UnknownCode } from '@main/powersync/tables/define-table';
import { CloseCashSessionDialog } from './close-cash-session-dialog';

/**
 * The exact name matters for headings that carry a figure: the denominations panel is "Contar por
 * denominación opcional" until pieces are counted, and ends in their total afterwards.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * A locator looks its element up anew at each use, so one constant serves every mount.
 */
const amount = page.getByLabelText('¿Cuánto efectivo hay en el cajón?');

// Drafts and first counts are stored by session id, and the tests share the id "s": without this,
// one test would resume the count of another.
beforeEach(() => localStorage.clear());

/**
 * There are no movements in this drawer, so the expected cash equals the opening balance:
 * drawerOf(1000) is right at 1000 and short by $50.00 at 950.
 */
const drawerOf = (opening_balance: number): ScreenOptions => ({
  rows: {
    cashRegisterSessions: [
      { id: 's', branch_id: 'b1', status: 'OPEN', opening_balance, opened_at: '2026-03-10T14:00:00Z' },
    ],
  },
});

/**
 * The field appears only once the summary has loaded and the session is found open, so waiting for
 * it covers both. The empty onClose leaves the dialog mounted until the test unmounts it.
 */
async function openClosing(options: ScreenOptions) {
  const screen = await renderScreen(<CloseCashSessionDialog sessionId="s" onClose={() => {}} />, options);
  await expect.element(amount).toBeVisible();
  return screen;
}

/**
 * Ends on the review, because "Volver a contar" exists in that step only. The wait comes last: a
 * press that follows too closely on the Enter would not sign the cut.
 */
async function countAs(pesos: string) {
  await amount.fill(pesos);
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Volver a contar')).toBeVisible();
  await untilRead();
}

test('the first count stays in the notes, whoever empties it and counts again later', async () => {
  const replica = await openTestReplica({
    cashRegisterSessions: [
      {
        id: 's',
        user_id: 'u1',
        branch_id: 'b1',
        status: 'OPEN',
        opening_balance: 1000,
        opened_at: '2026-03-10T14:00:00Z',
      },
    ],
  });
  const first = await openClosing({ replica });
  await countAs('900');
  await button('Volver a contar').click();
  // An emptied count leaves no draft behind, but the first count has a key of its own in
  // localStorage and survives.
  await button('Limpiar conteo').click();
  await button('Vaciar').click();
  await countAs('950');
  await expect.element(page.getByText('Faltan $50.00 en el cajón')).toBeVisible();
  await first.unmount();

  // Another user resumes the 950 that was left as a draft, so the notice says "el conteo" and not
  // "tu conteo".
  await openClosing({ replica, session: { user: { id: 'u2', name: 'Beto' } as never } });
  await expect.element(page.getByText('Retomamos el conteo de las')).toBeVisible();
  await countAs('1000');
  await button('Cerrar corte').click();
  await expect.element(page.getByText('Corte cerrado')).toBeVisible();
  // The drawer is right in the end, yet 900 differs from 1000, which is enough for notes. The 950
  // in between is not mentioned, since only the first count is compared with the last.
  expect(await replica.rows('cashRegisterSessions')).toMatchObject([
    { closing_notes: 'Contado: $1,000.00 / Esperado: $1,000.00\n1er conteo: $900.00' },
  ]);
  // Removing a first count writes the remaining list back, so the key holds an empty array and is
  // not deleted.
  expect(localStorage.getItem('cash-cut:first-counts')).toBe('[]');
});

test('a drawer that was only checked, and right, leaves nothing in the notes of its cut', async () => {
  const { replica, unmount } = await openClosing(drawerOf(1000));
  await countAs('1000');
  await expect.element(page.getByText('La caja cuadra')).toBeVisible();
  await unmount();
  // The movement raises the expected cash from 1000 to 1050. The kept count was right for another
  // expected amount, so the next count replaces it as the first, and 1050 against 1050 leaves no
  // notes.
  await replica.sync({
    cashRegisterTransactions: [{ id: 'in', session_id: 's', transaction_type: 'CASH_IN', amount: 50 }],
  });

  await openClosing({ replica });
  await countAs('1050');
  await button('Cerrar corte').click();
  await expect.element(page.getByText('Corte cerrado')).toBeVisible();
  expect(await replica.rows('cashRegisterSessions')).toMatchObject([{ status: 'CLOSED', closing_notes: null }]);
});

// The expected cash starts at 1000 − 700 = 300. The bill of 90 has no transaction in the drawer,
// so it is listed among the expenses without lowering that figure.
test('every outflow of the drawer is named, and no expense that it paid is said to have left no cash', async () => {
  const day = '2026-03-10';
  const paid = {
    gym_id: 'g1',
    branch_id: 'b1',
    status: 'APPROVED',
    date: day,
    created_at: `${day}T15:00:00Z`,
  } as const;
  const out = { session_id: 's', transaction_type: 'CASH_OUT', date_time: `${day}T15:00:00Z` } as const;
  const open = { id: 's', user_id: 'u1', branch_id: 'b1', status: 'OPEN', opening_balance: 1000 } as const;
  const { replica } = await openClosing({
    rows: {
      cashRegisterSessions: [{ ...open, opened_at: `${day}T14:00:00Z` }],
      cashRegisterTransactions: [{ ...out, id: 'rest', amount: 700, reason: 'Resto del sueldo de Ana' }],
      expenses: [{ ...paid, id: 'bill', concept: 'Luz', amount: 90 }],
    },
  });
  await countAs('300');
  await button('De dónde sale el efectivo esperado $300.00').click();
  await expect.element(page.getByText('Resto del sueldo de Ana')).toBeVisible();
  await button('Gastos registrados $90.00').click();
  await expect.element(page.getByText('No sale del cajón')).toBeVisible();

  // The soap is tied to its outflow by transaction_id, which brings the expenses to 90 + 20 = 110.
  // The other movement has a type that the program does not know, and must still be named, by its
  // raw code.
  await replica.sync({
    cashRegisterTransactions: [
      { ...out, id: 'soap-out', amount: 20 },
      { ...out, id: 'newer', transaction_type: 'SAFE_DROP' as UnknownCode, amount: 50 },
    ],
    expenses: [{ ...paid, id: 'soap', concept: 'Jabón', amount: 20, session_id: 's', transaction_id: 'soap-out' }],
  });
  await button('Volver a contar').click();
  await countAs('280');
  await expect.element(page.getByText('SAFE_DROP $50.00')).toBeVisible();
  await button('Gastos registrados $110.00').click();
  // One expense paid from the drawer is enough to take the sentence away from the whole section,
  // although the bill still has no outflow.
  await expect.element(page.getByText('No sale del cajón')).not.toBeInTheDocument();
});

test('Enter signs what has been read: a double press does not, and an unexplained difference leads to its reason', async () => {
  const open = { user_id: 'u1', branch_id: 'b1', status: 'OPEN', opening_balance: 1000 } as const;
  const { replica } = await openClosing({
    rows: { cashRegisterSessions: [{ ...open, id: 's', opened_at: '2026-03-10T14:00:00Z' }] },
  });
  await countAs('100');
  await expect.element(page.getByText('Falta explicar la diferencia.')).toBeVisible();
  // Looks before it presses and again afterwards, so no further Enter is sent once the state is
  // reached. Polling is needed because presses that come too early are ignored.
  const pressUntil = (isReached: () => boolean) =>
    expect.poll(async () => isReached() || (await userEvent.keyboard('{Enter}'), isReached())).toBe(true);
  // With 900 missing and no reason chosen, Enter cannot sign; it moves the focus to the list of
  // reasons instead.
  await pressUntil(() => document.activeElement?.role === 'combobox');

  await button('Volver a contar').click();
  // Opening the panel does not lock the total while no pieces are counted, so the amount can still
  // be typed.
  await button('Contar por denominación opcional').click();
  await amount.fill('1000');
  // The first click replaces the footer's buttons, and the second may find "Cerrar corte" in the
  // same place. It must not sign.
  await button('Continuar').dblClick();
  await expect.element(button('Cerrar corte')).toBeVisible();
  await untilRead();
  await button('Volver a contar').click();
  await amount.click();
  // The first Enter submits the form, the second arrives when the review has just taken the focus.
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(button('Cerrar corte')).toBeVisible();
  expect(await replica.rows('cashRegisterSessions')).toMatchObject([{ status: 'OPEN' }]);
  // The count of 1000 is right and needs no reason, so the same key signs once the review has been
  // up long enough.
  await pressUntil(() => page.getByText('Corte cerrado').elements().length > 0);
});

// Three pieces of $500 make 1,500.00. A typed 6200 contradicts them and empties the pieces; a
// typed 1500 agrees with them and keeps the 3.
test.each([
  ['6200', '6,200.00', ''],
  ['1500', '1,500.00', '3'],
])('counting again keeps %s, and only the pieces that make it up', async (typed, shown, pieces) => {
  const { replica, unmount } = await openClosing(drawerOf(7000));
  const bills = page.getByRole('group', { name: 'Billetes' }).getByLabelText('Piezas de $500');
  const panel = page.getByRole('button', { name: 'Contar por denominación' });
  await panel.click();
  await bills.fill('3');
  // The panel has to be closed before an amount is typed, because with pieces in an open panel the
  // total is derived and read-only.
  await panel.click();
  await countAs(typed);
  await button('Volver a contar').click();
  await expect.element(bills).toHaveValue(pieces);
  await expect.element(amount).toHaveValue(shown);

  // The same values must come back from the stored draft, not just from the state of the mounted
  // dialog.
  await unmount();
  await openClosing({ replica });
  await expect.element(bills).toHaveValue(pieces);
  await expect.element(amount).toHaveValue(shown);
});

test('an Enter that the window prevents, as that of a barcode scan, neither leads to the review nor signs the cut', async () => {
  const { replica } = await openClosing(drawerOf(1500));
  let isPrevented = true;
  // Registered on the window without capture, this runs after the handlers further down the page.
  // A keydown handler in the dialog would already have acted, whereas keypress and the form's
  // submit come only after a keydown that nobody prevented.
  const prevent = (event: KeyboardEvent) => isPrevented && event.key === 'Enter' && event.preventDefault();
  addEventListener('keydown', prevent);
  // Runs after a failure too, so that the listener cannot swallow the Enter of later tests.
  onTestFinished(() => removeEventListener('keydown', prevent));

  await page.getByRole('button', { name: 'Contar por denominación' }).click();
  // 3 × 500 = 1500 is what the drawer should hold. No reason is missing on the review, and only
  // the prevented key can keep the cut unsigned.
  await page.getByRole('group', { name: 'Billetes' }).getByLabelText('Piezas de $500').fill('3');
  await amount.click();
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Continuar')).toBeVisible();
  isPrevented = false;
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Cerrar corte')).toBeVisible();

  isPrevented = true;
  // Past the time in which a second press counts as part of the first.
  await new Promise((resolve) => setTimeout(resolve, UNREAD_MS + 100));
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Cerrar corte')).toBeEnabled();
  expect(await replica.rows('cashRegisterSessions')).toMatchObject([{ status: 'OPEN' }]);
  isPrevented = false;
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('Corte cerrado')).toBeVisible();
});

/**
 * The sentence may stand in more than one place, which is why the check for its presence takes the
 * first match.
 */
const SKIPPED = page.getByText('El reporte por correo no se envió.');
const SEND = 'POST /reports/cash-cut/send';

/**
 * Takes the dialog off the screen on onClose, as a page would, so that a warning has to outlive
 * it.
 */
function Closing() {
  const [isOpen, setOpen] = useState(true);
  return isOpen && <CloseCashSessionDialog sessionId="s" onClose={() => setOpen(false)} />;
}

test.each([
  ['while its last step is read', async () => {}],
  [
    'once its dialog is closed',
    async () => {
      await button('Listo').click();
      await expect.element(page.getByRole('dialog', { name: 'Cerrar corte' })).not.toBeInTheDocument();
    },
  ],
])('a cut whose report found no server says so, %s', async (_, goOn) => {
  // The promise holds the server's answer back until the test calls lose, which fixes the order:
  // cut closed, dialog read or left, connection lost.
  let lose = () => {};
  const lost = new Promise<void>((resolve) => (lose = resolve));
  const requests = installFakeServer({ [SEND]: () => lost.then(lostAnswer) });
  const { replica } = await renderScreen(<Closing />, drawerOf(1000));
  await countAs('1000');
  await button('Cerrar corte').click();
  await expect.element(page.getByText('Corte cerrado')).toBeVisible();
  // The request must be on its way before the absence of the warning means anything.
  await expect.poll(() => requests.map(({ name }) => name)).toContain(SEND);
  await expect.element(SKIPPED).not.toBeInTheDocument();
  await goOn();
  lose();
  await expect.element(SKIPPED.first()).toBeVisible();
  expect(await replica.rows('cashRegisterSessions')).toMatchObject([{ status: 'CLOSED' }]);
});

test('a report that the server refuses is no concern of the cashier', async () => {
  const requests = installFakeServer({ [SEND]: () => refusal(500, 'Internal server error') });
  await openClosing(drawerOf(1000));
  await countAs('1000');
  await button('Cerrar corte').click();
  await expect.poll(() => requests.map(({ name }) => name)).toContain(SEND);
  // The log entry shows that the refusal has been handled; checked earlier, the missing warning
  // would prove nothing.
  await expect.poll(() => vi.mocked(console.error).mock.calls.flat()).toContain('Cash-cut report email error:');
  await expect.element(page.getByText('Corte cerrado')).toBeVisible();
  await expect.element(SKIPPED).not.toBeInTheDocument();
});
