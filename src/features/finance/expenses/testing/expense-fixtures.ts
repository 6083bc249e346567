/** Rows and a server for the component tests of expenses. */
import { vi } from 'vitest';
import { page } from 'vitest/browser';
import type { TestRow, TestRows } from '@/common/testing/test-rows';

/** Its id is its concept. */
export const expenseRow = (concept: string, changes: TestRow<'expenses'> = {}): TestRow<'expenses'> => ({
  id: concept,
  concept,
  branch_id: 'b1',
  amount: 100,
  category: 'OTHERS',
  date: '2026-03-09',
  created_by: 'u2',
  ...changes,
});

/** The signed-in user's open session "s", with $500 in its drawer. */
export const drawerRows = (changes: TestRow<'cashRegisterSessions'> = {}): TestRows => ({
  cashRegisterSessions: [{ id: 's', user_id: 'u1', branch_id: 'b1', status: 'OPEN', opening_balance: 500, ...changes }],
});

export const cashOutRows = (amount: number): TestRows => ({
  cashRegisterTransactions: [{ session_id: 's', transaction_type: 'CASH_OUT', amount }],
});

const ANSWERS = {
  lost: () => Promise.reject(new TypeError('Failed to fetch')),
  'key reused': async () =>
    Response.json(
      { message: 'Idempotency-Key reused with a different payload. Use a new key for a new request.' },
      { status: 409 },
    ),
  refused: async () => Response.json({ message: 'Ese corte de caja ya no está abierto.' }, { status: 409 }),
  done: async () => Response.json({}),
};

/** Answers in this order, and all later requests as done. Returns the list that it fills with them. */
export function serverAnswering(...answers: (keyof typeof ANSWERS)[]) {
  const requests: { path: string; key: string | null; body: Record<string, unknown> }[] = [];
  for (const level of ['warn', 'error', 'debug'] as const) vi.spyOn(console, level).mockReturnValue();
  vi.spyOn(globalThis, 'fetch').mockImplementation((url, init) => {
    requests.push({
      path: (url as string).replace(/.*\/expenses/, ''),
      key: new Headers(init?.headers).get('Idempotency-Key'),
      body: JSON.parse(init?.body as string),
    });
    return ANSWERS[answers.shift() ?? 'done']();
  });
  return requests;
}

export const button = (name: string) => page.getByRole('button', { name, exact: true });

export async function choose(label: string, option: string) {
  await page.getByLabelText(label).first().click();
  await page.getByRole('option', { name: option, exact: true }).click();
}
