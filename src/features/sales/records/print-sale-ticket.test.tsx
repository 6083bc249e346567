/*
 * Checks that a ticket prints by itself only where the workstation is set to do so, and that the
 * caller learns whether it came out. The printer bridge, the logo request and the error toast are
 * replaced, so the assertions read what reached each of them. A second test covers a branch whose
 * tax rates cannot be read.
 */
import { expect, test, vi } from 'vitest';
import { computeCartTotals } from '@/common/rules/sales/cart-totals';
import { renderScreenHook } from '@/common/testing/render-screen';
import { toast } from '@/common/ui/feedback/toast';
import { topupCartItem } from '@/features/sales/cart/public/cart-item';
import { useBranchTaxRegime } from '@/features/settings/taxes/public/use-tax-regime';
import { errorResult, okResult } from '@main/bridge/envelope';
import { usePrintSaleTicket } from './public/use-print-sale-ticket';

const items = [topupCartItem(50)];
/**
 * With no folio yet, the ticket falls back on the end of the sale's id in capitals: `abcd1234` is
 * printed as `ABCD1234`.
 */
const input = {
  items,
  totals: computeCartTotals(items, 0),
  payments: [{ method: 'CASH', amount: 50 } as const],
  sale: { id: '00000000-0000-4000-8000-0000abcd1234', folio: null, createdAt: '2025-03-09T18:00:00Z' },
};

/**
 * `getConfig` hands out the same object at each call, so a test can change a setting on `station`
 * later without stubbing again.
 */
function stubPrinter(station: object) {
  const printSaleTicket = vi.fn(async () => okResult({}));
  vi.stubGlobal('api', { printer: { printSaleTicket }, workstation: { getConfig: async () => okResult(station) } });
  return printSaleTicket;
}

test('a ticket prints by itself only where that is set, and tells whether it did', async () => {
  const failure = vi.spyOn(toast, 'error').mockReturnValue('');
  // Each time that the logo is asked for can cost seconds.
  const signLogo = vi.spyOn(window, 'fetch').mockImplementation(async () => Response.json({ url: 'https://logo' }));
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const station = { printerName: 'EPSON', autoPrintTicket: false };
  const printSaleTicket = stubPrinter(station);
  const { result, act, cache } = await renderScreenHook(() => usePrintSaleTicket(), {
    rows: {
      taxRates: [{ branch_id: 'b1', rate: 0.16, factor_type: 'SIN_DESGLOSE', valid_from: '2020-01-01' }],
      branchTicketBranding: [{ branch_id: 'b1', ticket_logo_r2_key: 'logo' }],
    },
  });
  // Lets the rates and the branding load first, so the print works with them and not with a
  // loading state.
  await expect.poll(() => cache.isFetching()).toBe(0);
  const print = () => act(() => result.current.autoPrintIfEnabled(input));

  await print();
  expect(printSaleTicket).not.toHaveBeenCalled();

  station.autoPrintTicket = true;
  // Drops the requests made so far, so the count below covers this one print.
  signLogo.mockClear();
  let printed: boolean | undefined;
  await act(async () => (printed = await result.current.autoPrintIfEnabled(input)));
  expect(printed).toBe(true);
  expect(printSaleTicket.mock.calls).toMatchObject([
    [
      {
        saleData: { folio: 'ABCD1234', desglosaImpuestos: false },
        printerConfig: { printerName: 'EPSON', ticketLogoUrl: 'https://logo' },
      },
    ],
  ]);
  expect(signLogo).toHaveBeenCalledOnce();

  // The mock's type comes from its successful result, so the error needs the cast. It applies to
  // one call.
  printSaleTicket.mockResolvedValueOnce(errorResult('PRINT_ERROR', 'Sin papel') as never);
  await act(async () => (printed = await result.current.autoPrintIfEnabled(input)));
  expect(printed).toBe(false);
  expect(failure.mock.calls).toEqual([['Sin papel']]);
});

test("a branch's VAT that can't be read is no VAT to sell with", async () => {
  const { result, rerender, cache } = await renderScreenHook(() => useBranchTaxRegime('b1'), {
    unreadable: ['taxRates'],
  });
  // Waits for the query to hold an answer; otherwise `cargando` could be just the state of a first
  // load.
  await vi.waitFor(() => expect(cache.getQueriesData({ queryKey: ['tax-rates'] })[0]![1]).toBeDefined());
  await rerender();
  expect(result.current.origen).toBe('cargando');
});
