/*
 * Exercises the petty cash dialog in a real browser page against a scripted server. Screen owns
 * the open state, fill opens the form and types one expense, and the requests collected by
 * serverAnswering show which key and body went out. The first two tests follow the idempotency key
 * through a lost answer and through a refusal, and the last checks what blocks sending before any
 * request. The locators at module level are looked up again at each use, so they keep working
 * after the form is mounted anew.
 */
import { type ComponentProps, useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { todayInZone } from '@/common/days/calendar-days';
import { renderScreen } from '@/common/testing/render-screen';
import { button, choose, serverAnswering } from '../testing/expense-fixtures';
import { PettyCashExpenseDialog } from './petty-cash-expense-dialog';

/**
 * Props are spread after the defaults but before onOpenChange, so a test can replace the session
 * or the cash while opening and closing stay with this state.
 */
function Screen(props: Partial<ComponentProps<typeof PettyCashExpenseDialog>>) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button onClick={() => setOpen(true)}>Abrir</button>
      <PettyCashExpenseDialog
        {...{ open, sessionId: 's', drawerOwner: null, branchId: 'b1', availableCash: 500, ...props }}
        onOpenChange={setOpen}
      />
    </>
  );
}

const amount = page.getByLabelText('Monto *');
const send = button('Registrar Egreso');

/**
 * Expects a closed dialog, because it starts by clicking Abrir. The spaces around Agua show that
 * the concept is trimmed before it is sent.
 */
async function fill(pesos: string) {
  await button('Abrir').click();
  await choose('Categoría *', 'Insumos');
  await amount.fill(pesos);
  await page.getByLabelText('Concepto *').fill(' Agua ');
}

test('after a lost answer the same request goes again, although the drawer no longer holds its amount', async () => {
  const requests = serverAnswering('lost');
  const screen = await renderScreen(<Screen />);
  await fill('500');
  await send.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('puede que el egreso sí se haya registrado');
  // The same Screen stays mounted, so the open form keeps its id. Its 500 now exceeds a drawer of
  // 0, which would block sending if the first attempt were not still unanswered.
  await screen.rerender(<Screen availableCash={0} />);
  await send.click();
  await expect.element(page.getByRole('dialog', { name: 'Egreso Registrado' })).toBeVisible();
  await expect.element(button('Cerrar')).toHaveFocus();

  const { id } = requests[0]!.body;
  const body = {
    id,
    branchId: 'b1',
    sessionId: 's',
    expenseType: 'PETTY_CASH',
    pettyCashCategory: 'SUPPLIES',
    category: 'OTHERS',
    amount: 500,
    concept: 'Agua',
    date: todayInZone('America/Mexico_City'),
  };
  // Both requests must match in key and body, which lets the server recognise the second as the
  // first.
  expect(requests).toEqual([0, 1].map(() => ({ path: '', key: `expense-create:${id as string}`, body })));
});

test('only the refusal of a reused key closes the form, and the next opening is a new expense', async () => {
  const requests = serverAnswering('refused', 'key reused');
  await renderScreen(<Screen />);
  await fill('80');
  await send.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('ya no está abierto');
  await send.click();
  await expect.element(page.getByText('ya se había registrado con los datos del primer intento')).toBeVisible();
  await expect.element(amount).not.toBeInTheDocument();

  await fill('80');
  await send.click();
  // The retry shares the first key. The third request comes from a form that was mounted anew, so
  // it has its own id and key.
  await expect.poll(() => requests.map(({ key }) => key === requests[0]!.key)).toEqual([true, true, false]);
});

test.each([
  ['one cent too much', {}, 'all', 'Excede el disponible ($500.00)'],
  ['too much for a cashier who counts blind', {}, {}, 'No alcanza el efectivo del cajón'],
  ['no open drawer', { sessionId: null }, 'all', 'No tienes una caja abierta'],
  ['a drawer that was not read', { availableCash: null }, 'all', 'Todavía no se sabe cuánto hay en el cajón'],
] as const)('%s cannot be sent', async (_case, props, grants, text) => {
  await renderScreen(<Screen {...props} />, { grants });
  await fill('500.01');
  await expect.element(page.getByText(text)).toBeVisible();
  await expect.element(send).toBeDisabled();
  // Only the first case may name the drawer's figure. In the others the amount must not leak, even
  // when 500 was passed in as a prop.
  expect(document.body.textContent.includes('$500.00')).toBe(text.includes('$'));
});
