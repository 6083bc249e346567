/** What every ticket takes along besides its content: the branch's header, its logo and footer, and this computer's printer. */
import { useMemo } from 'react';
import { withTimeout } from '@/common/async/with-timeout';
import { getPresignedDownloadUrl } from '@/common/files/presigned-image';
import { readRow } from '@/common/replica/read-rows';
import { useGymContext } from '@/common/session/use-gym-context';
import { fetchBranchById } from '@/features/settings/branches/public/branches';
import type { ResultEnvelope } from '@main/bridge/envelope';
import type { BranchInfo, PrinterConfig, PrintOutcome, PrintSettings } from '@main/bridge/types/printer.types';
import { TICKET_BRANDING_OF_BRANCH, ticketBrandingOf } from '../ticket-branding-row';

const LOG_TAG = '[usePrinterConfig]';

const AUTO_PRINT_CHECK_TIMEOUT_MS = 3000;

/** On a dead network a ticket waits no longer for its logo: it prints without. */
const LOGO_SIGNATURE_TIMEOUT_MS = 3000;

const nothing = () => null;

async function readTicketBranding(branchId: string | null) {
  if (!branchId) return null;
  try {
    const row = await readRow(TICKET_BRANDING_OF_BRANCH, [branchId]);
    return row ? ticketBrandingOf(row) : null;
  } catch (error) {
    console.warn(`${LOG_TAG} Branch branding query failed:`, error);
    return null;
  }
}

const buildPrinterConfig = (config: PrinterConfig): PrinterConfig => ({
  printerName: config.printerName,
  autoPrintTicket: config.autoPrintTicket,
  ticketLogoUrl: config.ticketLogoUrl,
  ticketFooterMessage: config.ticketFooterMessage,
});

/** Everything is read anew for each ticket, so that a change counts from the next one on. */
function printingFor(branchId: string | null, branchName: string | undefined) {
  async function getBranchInfo(): Promise<BranchInfo> {
    try {
      const branch = branchId && (await fetchBranchById(branchId));
      if (branch) {
        const { name, address, phone, email } = branch;
        return { name, address: address || null, phone: phone || null, email: email || null };
      }
    } catch (error) {
      console.error(`${LOG_TAG} Error getting branch info:`, error);
    }
    return { name: branchName || 'Mi Gimnasio' };
  }

  /** Null where there is nothing to print with. */
  async function getMergedPrinterConfig(): Promise<PrinterConfig | null> {
    const workstation = window.api?.workstation;
    if (!workstation) return null;
    try {
      const [station, branding] = await Promise.all([workstation.getConfig(), readTicketBranding(branchId)]);
      const signature = getPresignedDownloadUrl(branding?.ticketLogoR2Key);
      return {
        printerName: (station.success && station.data.printerName) || null,
        autoPrintTicket: station.success && station.data.autoPrintTicket,
        ticketLogoUrl: await withTimeout(signature, LOGO_SIGNATURE_TIMEOUT_MS, nothing),
        ticketFooterMessage: branding?.ticketFooterMessage ?? null,
      };
    } catch (error) {
      console.error(`${LOG_TAG} Error getting printer config:`, error);
      return null;
    }
  }

  async function checkAutoPrintEnabled(): Promise<boolean> {
    const workstation = window.api?.workstation;
    if (!workstation) return false;
    const station = await withTimeout(workstation.getConfig(), AUTO_PRINT_CHECK_TIMEOUT_MS, nothing).catch(nothing);
    return station?.success === true && station.data.autoPrintTicket;
  }

  /**
   * The way of every ticket: `print` hands its content to the printer together with these settings.
   * Throws the reason for the user when nothing was printed; `failureText` is for a printer that gives none. Whoever has
   * just read the settings passes them on: each reading may wait for the logo.
   */
  async function printTicket(
    print: (settings: PrintSettings) => Promise<ResultEnvelope<PrintOutcome>>,
    failureText: string,
    fresh?: PrinterConfig,
  ): Promise<void> {
    const [branchInfo, config] = await Promise.all([getBranchInfo(), fresh ?? getMergedPrinterConfig()]);
    if (!config?.printerName) throw new Error('No hay impresora configurada. Elige una en Configuración de Impresora.');
    const answer = await print({ branchInfo, printerConfig: buildPrinterConfig(config) });
    if (!answer.success) throw new Error(answer.error.message || failureText);
  }

  return { branchId, getBranchInfo, getMergedPrinterConfig, buildPrinterConfig, checkAutoPrintEnabled, printTicket };
}

/** For the signed-in session's branch. The functions stay the same as long as the branch does. */
export function usePrinterConfig() {
  const { branchId, branchName } = useGymContext();
  return useMemo(() => printingFor(branchId, branchName), [branchId, branchName]);
}
