/** This computer's own settings and its printers, which the main process keeps. */
import { useQuery } from '@tanstack/react-query';
import { ActionError } from '@/common/async/action-error';
import { useAction } from '@/common/async/use-action';
import { refreshUnwatched } from '@/common/query-keys';
import { toast } from '@/common/ui/feedback/toast';
import { errorMessageOr } from '@main/bridge/envelope';
import type { PrintSettings } from '@main/bridge/types/printer.types';
import type { WorkstationConfig } from '@main/bridge/types/workstation.types';

/**
 * Shared by the query and by the refresh after an update; if the two differed, the page would go
 * on showing the old settings.
 */
const CONFIG_KEY = ['workstation', 'config'];

/** Null when the settings can't be read. */
export const useWorkstationConfig = () =>
  useQuery({
    queryKey: CONFIG_KEY,
    // A failed answer becomes null data and not a query error. The page relies on that: without
    // data it blocks saving.
    queryFn: async () => {
      const answer = await window.api!.workstation.getConfig();
      return answer.success ? answer.data : null;
    },
    // The setup wizard changes them too.
    refetchOnMount: 'always',
    retry: false,
  });

/**
 * A list younger than 30 seconds is reused when the page is opened again; the refresh button calls
 * `refetch`, which asks regardless of age.
 */
export const useAvailablePrinters = () =>
  useQuery({
    queryKey: ['printers', 'available'],
    // Unlike the settings, a failed answer is thrown here, so the query turns into an error and a
    // list found earlier stays in `data`.
    queryFn: async () => {
      const answer = await window.api!.printer.getAvailablePrinters();
      if (!answer.success) throw new Error(answer.error.message || 'Failed to fetch available printers');
      return answer.data;
    },
    staleTime: 30_000,
    retry: false,
  });

export const useUpdateWorkstationConfig = () =>
  useAction(
    async (changes: Partial<WorkstationConfig>) => {
      // Accepts any part of the settings; the answer's data is what the caller's `mutateAsync`
      // resolves to.
      const answer = await window.api!.workstation.updateConfig(changes);
      if (!answer.success) throw new ActionError(answer.error.message || 'Error al actualizar configuración');
      return answer.data;
    },
    { invalidate: (cache) => refreshUnwatched(cache, CONFIG_KEY) },
  );

/**
 * Needs neither branch nor logo, so a test print does not depend on the replica or the network.
 * The printer is still null here and is filled in for each print.
 */
const TEST_TICKET_INPUT = {
  branchInfo: { name: 'Terminal de Prueba' },
  printerConfig: {
    printerName: null,
    ticketFooterMessage: 'Prueba de impresión desde configuración de terminal',
    ticketLogoUrl: null,
    autoPrintTicket: false,
  },
} satisfies PrintSettings;

/** On the given printer, whether or not it is the saved one. */
export const useTestPrint = () =>
  useAction(
    async (printerName: string) => {
      const { branchInfo, printerConfig } = TEST_TICKET_INPUT;
      // The name goes in twice, beside the config and inside it. The spread makes a new config, so
      // the shared constant keeps its null.
      const ticket = { printerName, branchInfo, printerConfig: { ...printerConfig, printerName } };
      const answer = await window.api!.printer.testPrint(ticket);
      if (!answer.success) throw new ActionError(answer.error.message || 'Error al imprimir');
    },
    {
      onSuccess: () => toast.success('Ticket de prueba enviado a la impresora'),
      onError: (error) => toast.error(errorMessageOr(error, 'Error al imprimir ticket de prueba')),
    },
  );
