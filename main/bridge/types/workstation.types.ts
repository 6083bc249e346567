/** What the window asks of the `workstation` namespace and what comes back, channel by channel. */

/** This computer's own settings. Later versions may add fields; they are kept. */
export interface WorkstationConfig {
  workstationId: string;
  workstationName: string;
  /** The print spooler's name of the receipt printer. */
  printerName: string | null;
  /** Print the ticket of a sale without asking. */
  autoPrintTicket: boolean;
  createdAt: string;
  updatedAt: string;
}

export interface WorkstationRequests {
  'workstation:get-config': () => WorkstationConfig;
  /** The id and the creation time never change. */
  'workstation:update-config': (updates: Partial<WorkstationConfig>) => WorkstationConfig;
  'workstation:update-printer-config': (
    params: Pick<WorkstationConfig, 'printerName' | 'autoPrintTicket'>,
  ) => WorkstationConfig;
  'workstation:update-name': (name: string) => WorkstationConfig;
  'workstation:get-id': () => { workstationId: string };
}
