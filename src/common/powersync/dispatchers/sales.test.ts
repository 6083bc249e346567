/*
 * Spells out what the upload makes of sales: a sale, its lines and its first payments become one
 * request, later payments go separately. Each case names the changes of one transaction and the
 * requests expected from them, with reports where something is left out. expectUpload runs the
 * case, so this code is data but for the last line.
 */
import { test } from 'vitest';
import { expectUpload, type UploadCase } from '../testing/expect-upload';
import { patch, put } from '../testing/record-uploads';

/**
 * In the first case the lines show the state after all changes: d2 goes with 8 instead of 9, d3 is
 * gone because of its deleted_at, and 'no json' becomes null. Its created_at is not sent because
 * p1 is a payment; the unpaid sale sends it as saleDateTime. In the last case the 400 answer leads
 * to a second, otherwise equal request without the time, and to one report.
 */
const CASES: Record<string, UploadCase> = {
  'a sale with its lines and payments, as the transaction leaves them': {
    changes: [
      put('sales', 'v', { total: 58, folio: 'X', created_at: 'then', corporate_snapshot: '{"tier":1}' }),
      put('sale_details', 'd1', { sale_id: 'v', total: 58, metadata: '{"a":1}', cost_amount: 3 }),
      put('sale_details', 'd2', { sale_id: 'v', total: 9, metadata: 'no json' }),
      put('sale_details', 'd3', { sale_id: 'v', total: 1 }),
      put('sale_payments', 'p1', { sale_id: 'v', amount: 50, is_reversal: 0, net_amount: 49 }),
      patch('sale_details', 'd2', { total: 8 }),
      patch('sale_details', 'd3', { deleted_at: 'then' }),
      patch('sale_payments', 'p1', { amount: 58 }),
    ],
    claims: { branch_id: 'centro' },
    sends: [
      [
        'POST /sales',
        {
          id: 'v',
          branchId: 'centro',
          total: 58,
          corporateSnapshot: { tier: 1 },
          items: [
            { id: 'd1', total: 58, metadata: { a: 1 } },
            { id: 'd2', total: 8, metadata: null },
          ],
          payments: [{ id: 'p1', amount: 58 }],
        },
      ],
    ],
  },
  'a sale that nobody has paid yet with its time': {
    changes: [put('sales', 'v', { total: 58, created_at: 'then' })],
    sends: [['POST /sales', { id: 'v', total: 58, items: [], payments: [], saleDateTime: 'then' }]],
  },
  'a later payment on its own': {
    changes: [put('sale_payments', 'p', { sale_id: 'v', amount: 20 }), patch('sales', 'v', { paid_amount: 20 })],
    sends: [['POST /sale-payments', { id: 'p', saleId: 'v', amount: 20 }]],
  },
  'a line without its own sale’s insert not at all': {
    changes: [patch('sales', 'v', { notes: 'x' }), put('sale_details', 'd', { sale_id: 'v' })],
    sends: [['PATCH /sales/v', { notes: 'x' }]],
    reports: ['hijo sin su padre en la misma transacción'],
  },
  'a sale to a server that doesn’t know its time': {
    changes: [put('sales', 'v', { created_at: 'then' })],
    answers: { 'POST /sales': { status: 400, message: ['property saleDateTime should not exist'] } },
    sends: [
      ['POST /sales', { id: 'v', items: [], payments: [], saleDateTime: 'then' }],
      ['POST /sales', { id: 'v', items: [], payments: [] }],
    ],
    reports: ['POST sin saleDateTime: la venta quedó con la hora de subida (E2-143)'],
  },
};

// The title serves just as the name of the test, so it is skipped in the destructuring.
test.for(Object.entries(CASES))('uploads %s', ([, uploadCase]) => expectUpload(uploadCase));
