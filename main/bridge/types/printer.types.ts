/** What the window asks of the `printer` namespace and what comes back, channel by channel. */

export interface PrinterRequests {
  'printer:get-available-printers': () => unknown;
  'printer:test-print': (input: unknown) => unknown;
  'printer:print-sale-ticket': (input: unknown) => unknown;
  'printer:print-preview': (input: unknown) => unknown;
  'printer:print-cash-cut-ticket': (input: unknown) => unknown;
  'printer:print-payroll-receipt': (input: unknown) => unknown;
}
