/*
 * Builds whole tickets from sample records and compares them with the expected paper, written out
 * as text. The bytes of a builder go through readTicket, which throws on a command it doesn't
 * know, and `paper` turns the resulting pieces into strings that show alignment, weight and size.
 * The sample sale, cash cut and frame are shared between tests, so a case that needs other values
 * spreads them into a new object. Further checks look at the raw closing bytes, the rounding of
 * amounts and the error for an incomplete record.
 */
import { expect, test } from 'vitest';
import type { CashCutTicketData, TicketPayment, TicketSaleData } from '@main/bridge/types/printer.types';
import { buildCashCutTicket } from './cash-cut-ticket';
import { buildPayrollReceipt } from './payroll-receipt';
import { buildSaleTicket, formatTicketDate } from './sale-ticket';
import { buildTestTicket } from './test-ticket';
import { ticketAmount, type TicketFrame } from './ticket-parts';
import { readTicket } from './ticket-picture';

/**
 * Code page 437 has no capital Á or Í, so the name is expected as `Animo Centro`. Without logo and
 * address the head is an empty line from init(), the name and the phone.
 */
const frame: TicketFrame = {
  branchInfo: { name: 'Ánimo Centro', address: null, phone: '55 1234 5678' },
  printerConfig: { printerName: 'POS', autoPrintTicket: false, ticketLogoUrl: null, ticketFooterMessage: null },
  logo: null,
};

/** The paper as text: centred lines stand in the middle, `*` marks bold ones, `#` large ones. */
function paper(ticket: Uint8Array): string[] {
  return readTicket(ticket).map((piece) => {
    if (piece.kind !== 'line') return `<${piece.kind}>`;
    // repeat() drops a fraction: 17 characters leave 15 columns, and 7.5 becomes 7 spaces.
    // readTicket breaks lines at 32 characters, so the count can't turn negative, which would
    // throw.
    const indent = piece.centered ? ' '.repeat((32 - piece.text.length) / 2) : '';
    const marks = `${piece.bold ? '*' : ''}${piece.large ? '#' : ''}`;
    // An empty line loses its marks and bar, so a feed made while bold or centred looks like a
    // plain one.
    return piece.text ? `${marks.padEnd(2)}|${indent}${piece.text}`.trimEnd() : '';
  });
}

/**
 * Drops the pieces beside the two backticks. The empty line that remains on top is init()'s line
 * feed, and the one after `<cut>` is finalize()'s.
 */
const block = (text: string) => text.split('\n').slice(1, -1);

/**
 * The figures fit together: 2 x 15.50 - 1 = 30, 30 + 309 = 339 = 292.24 + 46.76, and 500 - 339 =
 * 161. The second item has neither name nor quantity, and is expected as `Producto` and `1 x`.
 */
const sale: TicketSaleData = {
  saleId: 's1',
  folio: 'CEN-12',
  isProvisional: false,
  date: '2026-03-07',
  time: '18:05',
  employeeName: 'Ana',
  customerName: 'Íñigo Muñoz',
  items: [
    { name: 'Agua', quantity: 2, unitPrice: 15.5, discount: 1, total: 30 },
    { name: '', quantity: 0, unitPrice: 309, discount: 0, total: 309 },
  ],
  subtotal: 292.24,
  discount: 0,
  discountName: null,
  tax: 46.76,
  total: 339,
  payments: [{ method: 'CASH', amount: 500 }],
  totalPaid: 500,
  change: 161,
};

test('a sale', () => {
  // Cash shows what the sale kept, 500 - 161 = 339, with the received note and the change indented
  // below it.
  expect(paper(buildSaleTicket(sale, frame))).toEqual(
    block(`

* |          Animo Centro
  |       Tel: 55 1234 5678
  |--------------------------------
*#|            # CEN-12
  |--------------------------------
  |07/Mar/2026                18:05
  |Atendió:                     Ana
  |Cliente:             Iñigo Muñoz
  |--------------------------------
* |        DETALLE DE VENTA

  |Agua
  |  2 x $15.50              $30.00
  |    Descuento             -$1.00
  |Producto
  |  1 x $309.00            $309.00
  |--------------------------------
  |Subtotal                 $292.24
  |IVA                       $46.76
  |--------------------------------
*#|TOTAL                    $339.00
  |--------------------------------
* |              PAGO
  |Efectivo                 $339.00
  |  Recibido               $500.00
  |  Cambio                -$161.00
  |--------------------------------
* |    ¡Gracias por tu compra!



<cut>

`),
  );
});

test('a provisional sale without itemised taxes, with a loyalty line and a footer of three lines', () => {
  // The footer mixes `\r\n` and `\n`: printFooter splits at `\n` and trims, which removes the
  // `\r`. Its double space survives because a line that fits isn't wrapped.
  const printed = paper(
    buildSaleTicket(
      {
        ...sale,
        isProvisional: true,
        desglosaImpuestos: false,
        discount: 25,
        discountName: 'Convenio',
        loyaltyLine: ' Vas en 8 ',
      },
      { ...frame, printerConfig: { ...frame.printerConfig, ticketFooterMessage: 'L-V  6 a 22\r\n\n Gracias ' } },
    ),
  );
  expect(printed.slice(3, 10)).toEqual([
    '  |--------------------------------',
    '* |    ** TICKET PROVISIONAL **',
    '  |         Ref: # CEN-12',
    '  |        Folio: pendiente',
    '  |   (se asigna al sincronizar)',
    '  |--------------------------------',
    '  |07/Mar/2026                18:05',
  ]);
  const rule = '  |--------------------------------';
  const from = printed.indexOf('  |  1 x $309.00            $309.00');
  // Nothing but the discount may stand between the two rules; a subtotal or tax line would shift
  // the slice and fail here.
  expect(printed.slice(from + 1, from + 4)).toEqual([rule, '  |Desc (Convenio)          -$25.00', rule]);
  // The last five pieces are left out: three fed lines, the cut and the empty line after it.
  expect(printed.slice(-12, -5)).toEqual([
    '  |  Cambio                -$161.00',
    rule,
    '  |            Vas en 8',
    rule,
    '* |          L-V  6 a 22',
    '',
    '* |            Gracias',
  ]);
});

const cash = (amount: number): TicketPayment => ({ method: 'CASH', amount });
// Change comes off one cash payment large enough to give it: with 50 and 500 paid and 211 back, 50
// is too small, so 500 - 211 = 289. When no single one suffices, cash is merged into its first
// place: 20 + 20 - 40 = 0. When even the sum falls short, 40 against 50, the payments are printed
// as they came and no change is shown.
test.each<[string, TicketPayment[], number, string[]]>([
  ['no change', [cash(339)], 0, ['Efectivo $339.00']],
  [
    'a card beside it',
    [{ method: 'CARD', amount: 100 }, cash(300)],
    61,
    ['Tarjeta $100.00', 'Efectivo $239.00', 'Recibido $300.00', 'Cambio -$61.00'],
  ],
  [
    'the payment that covers the change gives it, once',
    [cash(50), cash(500)],
    211,
    ['Efectivo $50.00', 'Efectivo $289.00', 'Recibido $500.00', 'Cambio -$211.00'],
  ],
  [
    'only all cash together covers it',
    [cash(20), { method: 'TRANSFER', amount: 339 }, cash(20)],
    40,
    ['Efectivo $0.00', 'Recibido $40.00', 'Cambio -$40.00', 'Transferencia $339.00'],
  ],
  ['not even together', [cash(20), cash(20)], 50, ['Efectivo $20.00', 'Efectivo $20.00']],
])('payments: %s', (_case, payments, change, lines) => {
  // Cuts off the two marks and the bar, then squeezes the gap between label and value, so the
  // cases needn't count columns.
  const printed = paper(buildSaleTicket({ ...sale, payments, change }, frame)).map((line) =>
    line.slice(3).trim().replace(/ +/g, ' '),
  );
  const from = printed.indexOf('PAGO') + 1;
  // Takes one line more than expected: the closing rule proves that no further payment line
  // follows.
  expect(printed.slice(from, from + lines.length + 1)).toEqual([...lines, '-'.repeat(32)]);
});

test("the test ticket carries the gym's day and time", () => {
  // 05:05 UTC on the 8th is 23:05 on the 7th in Mexico City, six hours behind, so a ticket using
  // UTC would show another day as well as another hour.
  const printed = paper(buildTestTicket(frame, 'America/Mexico_City', new Date('2026-03-08T05:05:00Z')));
  expect(printed).toContain('  |       07/03/2026 - 23:05');
  expect(printed).toContain('*#|TOTAL                    $839.00');
});

/**
 * The balance is deliberately not 1500 - 35: the ticket has to print the figure it is given.
 * `closedAt` falls on the 8th in UTC, while the paper shows the label's 7th.
 */
const cut: CashCutTicketData = {
  date: 'miércoles, 30 de septiembre de 2026',
  closedAt: '2026-03-08T04:15:00Z',
  closedAtLabel: '07/03/2026 22:15',
  summary: {
    totalIncome: 1500,
    totalExpense: 35,
    balance: -20,
    cashIncome: 1500,
    cardIncome: 0,
    transferIncome: 0,
    cashExpense: 35,
    cardExpense: 0,
    transferExpense: 0,
  },
  salesStats: { completedCount: 4, completedTotal: 1500, partialCount: 2, pendingCount: 0 },
  cashDrawer: { initialAmount: 0, expectedCash: 300.1, countedCash: 280.1, difference: 280.1 - 300.1 },
  pettyCashExpenses: [{ concept: 'Cinta', category: null, amount: 35 }],
  totalPettyCash: 35,
  payrollPayouts: [{ employeeName: 'Juan Carlos Pérez Hernández', amount: 1165 }],
  totalPayroll: 1165,
  otherCashOuts: [
    { concept: 'Cambio', amount: -50 },
    { concept: ' ', amount: 50 },
  ],
  totalOtherCashOuts: 0,
  closedBy: 'Ana',
  notes: null,
};

test('a cash cut', () => {
  // The first four lines, the head, are skipped. Signs follow the direction of the money: a
  // cash-out of -50 prints as `+$50.00`, while the drawer's -20 becomes a positive amount under
  // `Faltante`. A blank concept and a missing category get substitute texts, and a name too long
  // to share its line with the amount wraps, leaving the amount on the last line.
  expect(paper(buildCashCutTicket(cut, frame)).slice(4)).toEqual(
    block(`
*#|         CORTE DE CAJA
* | miércoles, 30 de septiembre de
* |              2026
  |--------------------------------
* |       RESUMEN FINANCIERO
  |Ingresos:               $1500.00
  |Egresos:                 -$35.00
* |Balance:                 $-20.00
  |--------------------------------
* |      DESGLOSE POR MÉTODO
  |Efectivo Ing:           $1500.00
  |Efectivo Egr:            -$35.00
  |Tarjeta Ing:               $0.00
  |Tarjeta Egr:               $0.00
  |Transfer Ing:              $0.00
  |Transfer Egr:              $0.00
  |--------------------------------
* |       RESUMEN DE VENTAS
  |Completadas (4)         $1500.00
  |Parciales:                     2
  |Pendientes:                    0
  |--------------------------------
* |       EGRESOS CAJA CHICA
  |Cinta
  |  N/A                    -$35.00
* |Total:                   -$35.00
  |--------------------------------
* |        SUELDOS PAGADOS
  |Juan Carlos Pérez
  |Hernández              -$1165.00
* |Total:                 -$1165.00
  |--------------------------------
* |         OTRAS SALIDAS
  |Cambio                   +$50.00
  |Salida de efectivo       -$50.00
* |Total:                    -$0.00
  |--------------------------------
* |        EFECTIVO EN CAJA
  |Esperado:                $300.10
  |Contado:                 $280.10
* |Faltante:                 $20.00
  |--------------------------------
  |        Cerrado por: Ana
  |        07/03/2026 22:15
  |--------------------------------


  |    ________________________
  |      Firma de Responsable



<cut>

`),
  );
});

test('a wage paid in part, then in full', () => {
  // The name has exactly 32 characters: it fits below the signature but wraps under `Empleado:`,
  // where two columns go to the indent. The null position and hours must leave no line behind.
  const receipt = {
    folio: 'A1B2',
    paidAt: '',
    paidAtLabel: '07/03/2026 20:10',
    employeeName: 'Juan Carlos Pérez Hernández Ruiz',
    positionName: null,
    periodLabel: '01/03/2026 - 07/03/2026',
    hoursLabel: null,
    totalAmount: 1500,
    cashAmount: 1165,
    pendingAmount: 335,
    deliveredBy: 'Ana',
  };
  expect(paper(buildPayrollReceipt(receipt, frame)).slice(4)).toEqual(
    block(`
* |      COMPROBANTE DE PAGO
* |           DE SUELDO
  |--------------------------------
  |Folio:                      A1B2
  |Fecha:          07/03/2026 20:10
  |Empleado:
  |  Juan Carlos Pérez Hernández
  |  Ruiz
  |Periodo:
  |  01/03/2026 - 07/03/2026
  |--------------------------------
* |PAGADO:                 $1165.00
  |Forma: Efectivo
  |Acordado:               $1500.00
  |Pendiente:               $335.00
  |El pendiente lo cubre el dueño.
  |Entregó:
  |  Ana



  |    ________________________
  |       Firma de recibido
  |Juan Carlos Pérez Hernández Ruiz



<cut>

`),
  );
  // 0.1 + 0.2 - 0.3 is no debt.
  expect(paper(buildPayrollReceipt({ ...receipt, pendingAmount: 0.1 + 0.2 - 0.3 }, frame)).join()).not.toContain(
    'Pendiente',
  );
});

test('every ticket ends cut and with the printer reset', () => {
  // In order: three line feeds, a feed of 10 dots, the cut, normal size, left alignment and a last
  // line feed. The resets come after the cut, so the next job doesn't inherit this one's style.
  const ending = '0a0a0a1b4a0a1d5642031d21001b61000a';
  for (const ticket of [buildSaleTicket(sale, frame), buildCashCutTicket(cut, frame)]) {
    expect(Buffer.from(ticket).toString('hex').endsWith(ending)).toBe(true);
  }
});

test('amounts round as their exact value does, and what is no number prints as nothing', () => {
  // 1.125 is stored exactly, a true tie, and toFixed takes the larger neighbour, 1.13. The text
  // '5' counts as no number either, since ticketAmount doesn't convert.
  expect([1.005, 1.125, -20, 1234.5, NaN, '5', undefined].map(ticketAmount)).toEqual([
    '$1.00',
    '$1.13',
    '$-20.00',
    '$1234.50',
    '$0.00',
    '$0.00',
    '$0.00',
  ]);
  // A month 13 or a text that is no date comes back unchanged, so a bad date still prints instead
  // of throwing.
  expect(['2025-03-07', '2025-13-07', 'ayer'].map(formatTicketDate)).toEqual(['07/Mar/2025', '2025-13-07', 'ayer']);
});

test('a record without its lists says what is missing', () => {
  // Leaves the key out altogether, as a faulty caller could at run time; the cast below is needed
  // because the type demands `items`.
  const { items: _items, ...incomplete } = sale;
  expect(() => buildSaleTicket(incomplete as TicketSaleData, frame)).toThrow(/falta la lista de artículos/);
});
