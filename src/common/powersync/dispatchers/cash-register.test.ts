/*
 * Checks which requests cash-drawer changes turn into. Each case lists local changes, with
 * optional claims and a stored row, and names the requests and reports expected of them. One call
 * to expectUpload takes a whole case, so changes that belong together, such as a wage and its
 * cash-out, are judged as one upload.
 */
import { test } from 'vitest';
import { expectUpload, type UploadCase } from '../testing/expect-upload';
import { patch, put, remove } from '../testing/record-uploads';

/**
 * The drawer takes its branch from the claims but keeps its own user, so `u` is sent and not
 * `other`. A workflow payload that is an array, `[1]`, gives an empty body, while a null inside an
 * object payload is kept. The wage matches its cash-out although `cd` and `CD` differ in case, and
 * both ids go out as they were written; the text `'100'` becomes the number 100 and the null
 * hourly rate is left out.
 */
const CASES: Record<string, UploadCase> = {
  'an opened drawer with the person’s branch': {
    changes: [put('cash_register_sessions', 'c', { user_id: 'u', status: 'OPEN', opening_balance: 500 })],
    claims: { branch_id: 'centro', user_id: 'other' },
    sends: [['POST /cash-register-sessions/open', { id: 'c', branchId: 'centro', userId: 'u', openingBalance: 500 }]],
  },
  'a step of the drawer with what belongs to it, and nothing else': {
    changes: [
      patch('cash_register_sessions', 'c', {
        status: 'CLOSED',
        closed_at: 'then',
        pending_workflow_action: 'close',
        pending_workflow_payload: '{"actualClosingBalance":480,"closingNotes":null}',
      }),
      patch('cash_register_sessions', 'c2', { pending_workflow_action: 'pause', pending_workflow_payload: '[1]' }),
    ],
    sends: [
      ['POST /cash-register-sessions/c/close', { actualClosingBalance: 480, closingNotes: null }],
      ['POST /cash-register-sessions/c2/pause', {}],
    ],
  },
  'a wage with its cash-out in one request, also when letters differ in case': {
    changes: [
      put('cash_register_transactions', 'AB', { related_payroll_payout_id: 'cd', amount: 100 }),
      put('cash_payroll_payouts', 'CD', {
        session_id: 's',
        employee_id: 'e',
        period_start: '2025-01-01',
        period_end: '2025-01-07',
        total_amount: 100,
        cash_amount: '100',
        hourly_rate: null,
        pay_rules: '{}',
        cash_transaction_id: 'ab',
        paid_at: 'then',
      }),
    ],
    sends: [
      [
        'POST /cash-register/payroll-payouts',
        {
          id: 'CD',
          sessionId: 's',
          employeeId: 'e',
          periodStart: '2025-01-01',
          periodEnd: '2025-01-07',
          totalAmount: 100,
          cashAmount: 100,
          payRules: '{}',
          cashTransactionId: 'ab',
          paidAt: 'then',
        },
      ],
    ],
  },
  'a wage’s cash-out without its wage not at all, and no change of one': {
    changes: [
      put('cash_register_transactions', 'x', { related_payroll_payout_id: 'w' }),
      patch('cash_register_transactions', 'x', { amount: 1 }),
      remove('cash_register_transactions', 'x'),
    ],
    row: { id: 'x' },
    sends: [],
    reports: [
      'CASH_OUT de sueldo sin su payout en la misma transacción',
      'la salida de un sueldo pagado desde caja no se edita ni se borra',
      'la salida de un sueldo pagado desde caja no se edita ni se borra',
    ],
  },
};

// Vitest's test.for hands over each entry as one pair, so the name is skipped here and fills `%s`
// in the title.
test.for(Object.entries(CASES))('uploads %s', ([, uploadCase]) => expectUpload(uploadCase));
