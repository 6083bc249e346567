/** Prints a sale's ticket on this computer's printer: at the charge, by itself where that is set, and again later. */
import { useMutation } from '@tanstack/react-query';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { regimeForBranch } from '@/common/rules/sales/tax-regime';
import { useAuthStore } from '@/common/session/session';
import { toast } from '@/common/ui/feedback/toast';
import { useBranchRegimes } from '@/features/settings/taxes/public/use-tax-regime';
import { usePrinterConfig } from '@/features/settings/ticket-branding/public/use-printer-config';
import type { PrinterConfig, TicketSaleData } from '@main/bridge/types/printer.types';
import type { SaleWithDetails } from '../sale-reads';
import { cartTicketOf, type CartTicketInput, saleTicketOf } from '../ticket-sale-data';

export type { CartTicketInput } from '../ticket-sale-data';

const HIDDEN_AMOUNTS =
  'No puedes reimprimir esta venta: la cobró otra persona y no tienes permiso para ver sus importes. Pídeselo a quien la cobró o a un administrador.';

const showFailure = (error: Error) => void toast.error(error.message);

/**
 * Both mutations build the ticket data first and hand it to `send`, so a cart and a stored sale
 * reach the printer by one path. They stay separate so that each has its own pending flag and
 * failure text.
 */
export function usePrintSaleTicket() {
  const { branchId, printTicket, getMergedPrinterConfig, checkAutoPrintEnabled } = usePrinterConfig();
  const zone = useGymTimeZone();
  const regimes = useBranchRegimes();
  // With `||` an empty name also falls back to 'Empleado', which `??` would let through.
  const employeeName = useAuthStore((state) => state.user?.name) || 'Empleado';

  // The branch decides whether taxes are broken down: a cart takes the printer configuration's
  // branch, a reprint the sale's own, and the configured one only if the sale has none.
  const frameFor = (branch: string | null) => ({
    zone,
    employeeName,
    desglosaImpuestos: regimeForBranch(regimes, branch).factor !== 'SIN_DESGLOSE',
  });
  const send = (saleData: TicketSaleData, failureText: string, config?: PrinterConfig) =>
    printTicket((settings) => window.api!.printer.printSaleTicket({ saleData, ...settings }), failureText, config);

  const print = useMutation({
    mutationKey: ['sale-ticket', 'print'],
    mutationFn: ({ input, config }: { input: CartTicketInput; config?: PrinterConfig }) =>
      send(cartTicketOf(input, frameFor(branchId)), 'Error al imprimir el ticket', config),
    onError: showFailure,
  });
  const reprint = useMutation({
    mutationKey: ['sale-ticket', 'reprint'],
    mutationFn: async (sale: SaleWithDetails) => {
      const saleData = saleTicketOf(sale, frameFor(sale.branchId ?? branchId));
      // Thrown before `send`, so nothing reaches the printer; `onError` shows the text and the
      // success toast is skipped.
      if (!saleData) throw new Error(HIDDEN_AMOUNTS);
      await send(saleData, 'Error al reimprimir el ticket');
    },
    onSuccess: () => void toast.success('Ticket reimpreso correctamente'),
    onError: showFailure,
  });

  return {
    /** Rejects when it didn't print, after telling why. */
    printFromCart: (input: CartTicketInput) => print.mutateAsync({ input }),
    /** Tells how it went. */
    printFromSale: reprint.mutate,
    /** Whether it printed; never fails. */
    async autoPrintIfEnabled(input: CartTicketInput): Promise<boolean> {
      const config = await getMergedPrinterConfig();
      // Needs both the switch and a printer name. With the switch on but no name it returns false
      // without a toast, as nothing was attempted.
      if (!config?.autoPrintTicket || !config.printerName) return false;
      try {
        // Passes on the configuration just checked, so the print gets the same settings that
        // allowed it.
        await print.mutateAsync({ input, config });
        return true;
      } catch (error) {
        // `onError` has already shown the toast, so this only logs and turns the rejection into
        // false.
        console.error('[usePrintSaleTicket] Auto-print failed:', error);
        return false;
      }
    },
    checkAutoPrintEnabled,
    isPrinting: print.isPending,
    isReprinting: reprint.isPending,
  };
}
