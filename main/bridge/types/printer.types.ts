/**
 * What the window asks of the `printer` namespace and what comes back, channel by channel.
 * Amounts are pesos with their cents as decimals. Fields marked "not printed" travel with the record only.
 */

/** The ticket's head. */
export interface BranchInfo {
  name: string;
  address?: string | null;
  phone?: string | null;
  /** Not printed. */
  email?: string | null;
}

/** How this computer and its branch print. */
export interface PrinterConfig {
  /** The print spooler's name; nothing but the test ticket prints without one. */
  printerName: string | null;
  /** Not read by the printer: the window decides on automatic printing. */
  autoPrintTicket: boolean;
  /** Signed address of the branch's logo in the service's storage. */
  ticketLogoUrl: string | null;
  /** Line breaks separate its lines. */
  ticketFooterMessage: string | null;
}

export interface TicketItem {
  name: string;
  quantity: number;
  unitPrice: number;
  discount: number;
  total: number;
  /** Not printed. */
  isService?: boolean;
  /** Not printed. */
  isMembership?: boolean;
}

export interface TicketPayment {
  /** CASH, CARD or TRANSFER; any other text prints as it stands. */
  method: string;
  /** For cash what was handed over, before the change. */
  amount: number;
  /** Not printed. */
  reference?: string | null;
}

export interface TicketSaleData {
  /** Not printed. */
  saleId: string;
  folio: string;
  /** The server gave no folio yet: `folio` holds a short reference. */
  isProvisional: boolean;
  /** The sale's day at the gym, yyyy-MM-dd. */
  date: string;
  /** HH:mm at the gym. */
  time: string;
  employeeName: string;
  customerName: string | null;
  items: TicketItem[];
  subtotal: number;
  discount: number;
  discountName: string | null;
  tax: number;
  total: number;
  /** Only false hides subtotal and IVA. */
  desglosaImpuestos?: boolean;
  payments: TicketPayment[];
  /** Not printed. */
  totalPaid: number;
  change: number;
  /** Not printed. */
  notes?: string | null;
  loyaltyLine?: string | null;
}

interface CashMovement {
  concept: string;
  /** Negative for money put in. */
  amount: number;
}

export interface CashCutTicketData {
  /** The session's day as it is shown. */
  date: string;
  /** ISO instant; printed only without `closedAtLabel`. */
  closedAt: string;
  closedAtLabel?: string | null;
  summary: {
    totalIncome: number;
    totalExpense: number;
    balance: number;
    cashIncome: number;
    cardIncome: number;
    transferIncome: number;
    cashExpense: number;
    cardExpense: number;
    transferExpense: number;
    /** What the phone top-ups sold cost the gym. */
    topupCost?: number;
  };
  salesStats: { completedCount: number; completedTotal: number; partialCount: number; pendingCount: number };
  /** `difference` is counted minus expected. */
  cashDrawer: { initialAmount: number; expectedCash: number; countedCash: number; difference: number };
  pettyCashExpenses?: { concept: string; category: string | null; amount: number }[];
  totalPettyCash?: number;
  payrollPayouts?: { employeeName: string; amount: number }[];
  totalPayroll?: number;
  otherCashOuts?: CashMovement[];
  totalOtherCashOuts?: number;
  closedBy: string;
  notes: string | null;
}

/** A wage paid from the cash drawer. */
export interface PayrollReceiptData {
  folio: string;
  /** ISO instant; not printed. */
  paidAt: string;
  paidAtLabel: string;
  employeeName: string;
  positionName: string | null;
  periodLabel: string;
  hoursLabel: string | null;
  /** The agreed wage. */
  totalAmount: number;
  /** Handed over now. */
  cashAmount: number;
  /** Still owed. */
  pendingAmount: number;
  deliveredBy: string;
}

export interface SystemPrinter {
  /** Prints by this name. */
  name: string;
  /** Shown to people. */
  displayName: string;
  isDefault: boolean;
  status: 'idle' | 'printing' | 'error';
}

export interface PrintOutcome {
  success: true;
  message: string;
  /** ISO instant. */
  printedAt: string;
}

/** Comes with every ticket. */
export interface PrintSettings {
  branchInfo: BranchInfo;
  printerConfig: PrinterConfig;
}

type SaleTicketInput = PrintSettings & { saleData: TicketSaleData };

export interface PrinterRequests {
  'printer:get-available-printers': () => SystemPrinter[];
  'printer:test-print': (input: PrintSettings & { printerName: string }) => PrintOutcome;
  'printer:print-sale-ticket': (input: SaleTicketInput) => PrintOutcome;
  /** Prints: the receipt printer has no preview. */
  'printer:print-preview': (input: SaleTicketInput) => { message: string };
  'printer:print-cash-cut-ticket': (input: PrintSettings & { cashCutData: CashCutTicketData }) => PrintOutcome;
  'printer:print-payroll-receipt': (input: PrintSettings & { receiptData: PayrollReceiptData }) => PrintOutcome;
}
