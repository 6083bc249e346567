/*
 * Exercises `useReport` with one small sum, sales minus payments, computed by two statements on a
 * test replica. Payments are synced in, reads are made to fail or a computation is held open, and
 * the tests look at the figure, the number of computations and the open watches. `compute` is one
 * mock for the file, reset before each test so that its call count starts at zero.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { salePayments, sales } from '@main/powersync/tables/sales.tables';
import { combineReads, READ_FAILED_TEXT, ReadError } from '../async/read';
import { renderScreen, renderScreenHook } from '../testing/render-screen';
import { DataView } from '../ui/feedback/data-view';
import { readRows } from './read-rows';
import { useReport } from './use-report';
import { useRows } from './use-rows';

const rows = { sales: [{ id: 's', total: 500 }], salePayments: [{ amount: 100 }] };

async function readOwed() {
  const [sold] = await readRows<{ sum: number }>('SELECT total(total) AS sum FROM sales');
  const [paid] = await readRows<{ sum: number }>('SELECT total(amount) AS sum FROM sale_payments');
  return sold!.sum - paid!.sum;
}

const compute = vi.fn(readOwed);
const useOwed = (enabled = true) => useReport(['owed'], compute, { tables: [sales, salePayments], enabled });

const Owed = () => (
  <DataView read={useOwed()} empty={null}>
    {(owed) => <p>Debe {owed}</p>}
  </DataView>
);

beforeEach(() => {
  // Also takes away a rejection or a held computation that an earlier test has set; `compute` then
  // runs `readOwed` again.
  compute.mockReset();
  vi.spyOn(console, 'warn').mockReturnValue();
});

test('a report is computed once for all who show it, and again only when one of its tables changes', async () => {
  const screen = await renderScreen([<Owed key="first" />], { rows });
  await expect.element(screen.getByText('Debe 400')).toBeVisible();
  await screen.rerender([<Owed key="first" />, <Owed key="second" />]);
  // `users` is not among the report's tables, so neither this sync nor the second component may
  // cause another computation.
  await screen.replica.sync({ users: [{ name: 'Ana' }] });
  expect(compute).toHaveBeenCalledOnce();
  expect(screen.replica.watches()).toHaveLength(1);

  await screen.replica.sync({ salePayments: [{ amount: 150 }] });
  await expect.poll(() => screen.getByText('Debe 250').elements()).toHaveLength(2);
  expect(compute).toHaveBeenCalledTimes(2);
});

test('a report that rests misses no change, but is not computed for each', async () => {
  // The two reports differ only in key and rest. The second, which has no rest, shows when a
  // payment has arrived, so the first can be caught still holding its older figure.
  const useOwedResting = (restMs: number) => [
    useReport(['owed', restMs], readOwed, { tables: [sales, salePayments], restMs }).data,
    useReport(['owed'], readOwed, { tables: [sales, salePayments] }).data,
  ];
  const { result, replica, rerender } = await renderScreenHook(useOwedResting, { rows, initialProps: 60_000 });
  const pay = (amount: number) => replica.sync({ salePayments: [{ amount }] });
  await expect.poll(() => result.current).toEqual([400, 400]);
  await pay(100);
  await expect.poll(() => result.current).toEqual([300, 300]);
  await pay(100);
  await expect.poll(() => result.current[1]).toBe(200);
  await pay(100);
  // 500 less four payments of 100 is 100, while the resting report stays at the 300 that it
  // computed after the first change.
  await expect.poll(() => result.current).toEqual([300, 100]);

  // The rest is part of the key, so this is a new report that computes at once instead of waiting
  // out the 60 seconds.
  await rerender(200);
  await expect.poll(() => result.current).toEqual([100, 100]);
  await pay(20);
  await expect.poll(() => result.current).toEqual([80, 80]);
  await pay(30);
  await expect.poll(() => result.current).toEqual([50, 50]);
});

test('a report that nobody shows costs nothing, and is current when it is shown again', async () => {
  const { result, replica, rerender } = await renderScreenHook(useOwed, { rows, initialProps: true });
  await expect.poll(() => result.current.data).toBe(400);
  await rerender(false);
  expect(replica.watches()).toEqual([]);
  // Arrives while no watch is open. On return the cached 400 must not pass for current: 500 - 100
  // - 400 gives 0.
  await replica.sync({ salePayments: [{ amount: 400 }] });
  expect(compute).toHaveBeenCalledOnce();
  await rerender(true);
  await expect.poll(() => result.current.data).toBe(0);
});

// Both cases add up to 60, so the end is 500 - 100 - 60 = 340 either way, and three changes may
// cost no more than one.
test.each([[[60]], [[10, 20, 30]]])('the payments %j during the first computation cause one more', async (amounts) => {
  let finish: (() => void) | undefined;
  compute.mockImplementationOnce(async () => {
    // Reads before it is held, so its 400 lacks the payments that arrive meanwhile and must be
    // replaced.
    const owed = await readOwed();
    await new Promise<void>((resolve) => (finish = resolve));
    return owed;
  });
  const { result, replica } = await renderScreenHook(() => useOwed(), { rows });
  await expect.poll(() => finish).toBeDefined();
  for (const amount of amounts) await replica.sync({ salePayments: [{ amount }] });
  finish!();
  await expect.poll(() => result.current).toMatchObject({ data: 340, isFetching: false });
  expect(compute).toHaveBeenCalledTimes(2);
});

// `useReport` gives no data while there is an error, even where the cache still holds the 400.
test('when a part cannot be read, the earlier figures are withdrawn until a retry succeeds', async () => {
  const screen = await renderScreen(<Owed />, { rows });
  await expect.element(screen.getByText('Debe 400')).toBeVisible();
  await screen.replica.failReads('salePayments');
  await expect.element(screen.getByText(READ_FAILED_TEXT)).toBeVisible();
  screen.replica.repair();
  await screen.getByRole('button', { name: 'Reintentar' }).click();
  await expect.element(screen.getByText('Debe 400')).toBeVisible();
});

test('a failure that is written for the user shows as it is', async () => {
  // Rejects every attempt, so a retry cannot hide the failure. As a `ReadError` it keeps its own
  // text instead of `READ_FAILED_TEXT`.
  compute.mockRejectedValue(new ReadError('Este corte ya no existe.'));
  const screen = await renderScreen(<Owed />);
  await expect.element(screen.getByText('Este corte ya no existe.')).toBeVisible();
});

test('combined reads have data when all have, and fail when one does', async () => {
  const { result, replica } = await renderScreenHook(
    () => combineReads({ owed: useOwed(), branches: useRows(['branches'], 'SELECT name FROM "BRANCHES"') }),
    { rows },
  );
  await expect.poll(() => result.current.data).toEqual({ owed: 400, branches: [{ name: 'Centro' }] });
  await replica.failReads('branches');
  await expect.poll(() => result.current).toMatchObject({ data: undefined, error: { message: READ_FAILED_TEXT } });
});
