/*
 * Describes the upload as a table of cases: local changes of one transaction go in, and the
 * requests with their bodies, the reported losses and the completion of the transaction are
 * compared. The cases are grouped by subject and run by the single test at the end, through the
 * real dispatchers. Order matters in both directions, since requests and reports are compared as
 * lists. A column that is missing from a body without a report is therefore expected to vanish
 * silently.
 */
import { expect, test } from 'vitest';
import { patch, put, remove, upload, type Change, type Setting } from '../testing/record-uploads';

/**
 * What a case inherits from Setting, such as claims, answers or row, is passed on to upload
 * untouched; the fields here are the input and the expected outcome.
 */
interface Case extends Setting {
  /**
   * In the order in which the transaction holds them; several cases put a child before its parent
   * on purpose.
   */
  changes: Change[];
  /** Route and body of each request. */
  sends: [route: string, body?: unknown][];
  /**
   * Messages of the drops, in order. Left out, it means that nothing may be reported.
   */
  reports?: string[];
}

/**
 * Rules that hold across tables. A new row leaves out nulls, while an update sends null to clear a
 * field, but just where the server accepts it: of name and color both set to null, color goes and
 * name is reported. An update left empty is reported if a column such as deleted_at was lost, and
 * passes silently if it held nothing but bookkeeping or columns the server reckons itself, like
 * current_stock. Text that parses as JSON becomes a value, so '{"plan":300}' is sent as an object,
 * while the unclosed '["member"' stays text.
 */
const FIELDS: Record<string, Case> = {
  'flags as booleans, nothing of the server, no nulls in a new row': {
    changes: [
      put('suppliers', 's', { name: 'Aguas', is_active: 1, notes: null, gym_id: 'g', user_id: 'u', created_at: 'now' }),
    ],
    sends: [['POST /suppliers', { id: 's', name: 'Aguas', isActive: true }]],
  },
  'a cleared field as null where the server takes it': {
    changes: [patch('products', 'p', { tax_rate: null, barcode: null, current_stock: 3 })],
    sends: [['PATCH /products/p', { taxRate: null, barcode: null }]],
  },
  'a cleared field that can’t be cleared is reported, the rest goes': {
    changes: [patch('product_categories', 'c', { name: null, color: null })],
    sends: [['PATCH /product-categories/c', { color: null }]],
    reports: ['PATCH sin el null de: name (E2-120)'],
  },
  'an update without anything to send is reported': {
    changes: [patch('suppliers', 's', { deleted_at: 'now', updated_at: 'now', is_synced: 0 })],
    sends: [],
    reports: ['PATCH sin nada que subir; se quitó: deleted_at (E2-117)'],
  },
  'an update of bookkeeping and of the server’s columns alone is no change': {
    changes: [
      patch('suppliers', 's', { updated_at: 'now', is_synced: 0 }),
      patch('products', 'p', { current_stock: 3 }),
      patch('sales', 'v', { paid_amount: 10, payment_status: 'paid', updated_at: 'now' }),
      patch('suppliers', 's2', {}),
    ],
    sends: [],
  },
  'JSON as values where the server wants them, broken JSON as it is': {
    changes: [
      put('corporate_agreement_tiers', 't', { fixed_prices: '{"plan":300}', is_active: 1 }),
      patch('announcement_templates', 'a', { target_role_keys: '["member"' }),
    ],
    sends: [
      ['POST /corporate-agreement-tiers', { id: 't', fixedPrices: { plan: 300 }, isActive: true }],
      ['PATCH /announcement-templates/a', { targetRoleKeys: '["member"' }],
    ],
  },
  'a deletion without a body, its id escaped': {
    changes: [remove('LOCKERS', 'a/b')],
    sends: [['DELETE /lockers/a%2Fb']],
  },
};

/**
 * A sale is one request built from the whole transaction. Line d2 is inserted with total 9 and
 * patched to 8, so it goes as 8; d3 gets a deleted_at and is left out; payment p1 goes from 50 to
 * 58. The time of the sale is sent just where there is no payment. A payment without its sale's
 * insert goes alone and then needs its saleId, whereas a line in that position is dropped with a
 * report. The last case answers the first request with 400 and expects a second one without the
 * time.
 */
const SALES: Record<string, Case> = {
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

/**
 * An opened drawer takes the branch from the claims, but the user from the row: 'u' wins over
 * 'other'. A step becomes a route named by pending_workflow_action, with the parsed payload as its
 * body; nulls in it are kept, and a payload that is a list, like '[1]', gives an empty body. A
 * wage and its cash-out refer to each other, 'cd' to 'CD' and 'ab' to 'AB', and must still be
 * matched. The text '100' is sent as a number, yet pay_rules stays text. Without its wage, a
 * cash-out is reported and not sent.
 */
const CASH: Record<string, Case> = {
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

/**
 * A member and a person inserted together make one request with newUserId, and the person's branch
 * 'norte' wins over the claim 'centro'. For a known person it is userId, and a new photo joins the
 * member unless the same update changes something else: with a phone beside it, the whole update
 * goes to /users. Access fields have their own route as long as nothing but bookkeeping comes with
 * them. Holiday pay is held to the range 1 to 3: 2.5 passes, 4 and 0 are removed with a report
 * each, and the update with 0 then sends nothing.
 */
const PEOPLE: Record<string, Case> = {
  'a new member with the new person, whichever comes first, in the person’s branch': {
    changes: [
      put('members', 'm', { user_id: 'u', join_date: '2025-01-01', notifications: 1, contract_accepted_at: 'then' }),
      put('USERS', 'u', { name: 'Ana', email: '', branch_id: 'norte', password_hash: 'x' }),
    ],
    claims: { branch_id: 'centro' },
    sends: [
      [
        'POST /members',
        { id: 'm', newUserId: 'u', firstName: 'Ana', branchId: 'norte', joinDate: '2025-01-01', notifications: true },
      ],
    ],
  },
  'a new member who is known, with the new photo': {
    changes: [
      put('members', 'm', { user_id: 'u' }),
      patch('USERS', 'u', { profile_picture_url: 'foto', is_synced: 0 }),
    ],
    claims: { branch_id: 'centro' },
    sends: [['POST /members', { id: 'm', userId: 'u', branchId: 'centro', profilePictureUrl: 'foto' }]],
  },
  'a person’s other changes on their own': {
    changes: [
      put('members', 'm', { user_id: 'u' }),
      patch('USERS', 'u', { profile_picture_url: 'foto', phone: '442' }),
      put('USERS', 'v', { name: 'Luis', is_active: 1, must_change_password: 0 }),
    ],
    sends: [
      ['POST /members', { id: 'm', userId: 'u' }],
      ['PATCH /users/u', { profilePictureUrl: 'foto', phone: '442' }],
      ['POST /users', { id: 'v', name: 'Luis', isActive: true, password: 'provisional-1v' }],
    ],
  },
  'what the terminals changed of a member to its own address, unless more changed': {
    changes: [
      patch('members', 'm', { access_control_status: 'ACTIVE', device_employee_no: null, updated_at: 'now' }),
      patch('members', 'n', { access_control_status: 'ACTIVE', health_notes: null, fitness_goals: null }),
    ],
    sends: [
      ['PATCH /members/m/control-de-acceso', { accessControlStatus: 'ACTIVE', deviceEmployeeNo: null }],
      ['PATCH /members/n', { accessControlStatus: 'ACTIVE', healthNotes: null }],
    ],
    reports: ['PATCH sin el null de: fitness_goals (E2-120)'],
  },
  'a clock-in without what the server reckons, then the clock-out': {
    changes: [
      put('employee_attendance', 'a', { employee_id: 'e', clock_in: 'then', clock_out: 'x', status: 'LATE' }),
      patch('employee_attendance', 'a', { clock_out: 'later', notes: '', status: 'PRESENT' }),
      patch('employee_attendance', 'b', { updated_at: 'now' }),
    ],
    claims: { branch_id: 'centro' },
    sends: [
      ['POST /employee-attendance/clock-in', { id: 'a', employeeId: 'e', clockIn: 'then', branchId: 'centro' }],
      ['POST /employee-attendance/a/clock-out', { clockOut: 'later' }],
    ],
  },
  'the clock’s settings without an impossible holiday pay': {
    changes: [
      put('attendance_config', 'k', { late_tolerance_minutes: 5, holiday_multiplier: 2.5 }),
      patch('attendance_config', 'k', { late_tolerance_minutes: 6, holiday_multiplier: 4 }),
      patch('attendance_config', 'k', { holiday_multiplier: 0, geofence_lat: 20.5 }),
      remove('attendance_config', 'k'),
    ],
    sends: [
      ['POST /attendance-config', { id: 'k', lateToleranceMinutes: 5, holidayMultiplier: 2.5 }],
      ['POST /attendance-config', { lateToleranceMinutes: 6 }],
      ['DELETE /attendance-config'],
    ],
    reports: Array(2).fill('se quitó holiday_multiplier: fuera de [1, 3] (E2-65)'),
  },
};

/**
 * The cost of a product has its own route: a new product's cost of 0 is not sent, while 7.5 from
 * product_costs follows in a second request. An insert there without columns still sends a null
 * cost; an update of updated_at alone sends nothing. In a count, the quantity 0 must survive and
 * the flag 0 becomes false. The cost of a maintenance order waits for the last of its two updates,
 * although it comes first in the transaction. Beside an insert it goes separately, after the order
 * exists. Priority is sent with an insert but not with an update.
 */
const STOCK: Record<string, Case> = {
  'a product without the cost of 0 that old versions wrote, its true cost apart': {
    changes: [
      put('products', 'p', { name: 'Agua', cost: 0, current_stock: 4 }),
      put('product_costs', 'p', { cost: 7.5 }),
      patch('products', 'q', { name: 'Té', cost: 12.5 }),
      patch('products', 'r', { name: 'Sal', cost: null }),
      patch('product_costs', 'q', { updated_at: 'now' }),
      put('product_costs', 's'),
    ],
    sends: [
      ['POST /products', { id: 'p', name: 'Agua', currentStock: 4 }],
      ['PUT /products/p/cost', { cost: 7.5 }],
      ['PATCH /products/q', { name: 'Té', cost: 12.5 }],
      ['PATCH /products/r', { name: 'Sal' }],
      ['PUT /products/s/cost', { cost: null }],
    ],
    reports: ['se quitó el campo cost de una op vieja de products (E8-07)'],
  },
  'a count with its lines, afterwards its notes alone': {
    changes: [
      put('inventory_counts', 'c', { scope: 'FULL', status: 'APPLIED', lines_total: 1 }),
      put('inventory_count_lines', 'l', { count_id: 'c', product_id: 'p', counted_qty: 0, not_found: 0, status: 'X' }),
      patch('inventory_counts', 'd', { notes: null, status: 'APPLIED' }),
      patch('inventory_counts', 'e', { status: 'APPLIED' }),
    ],
    sends: [
      [
        'POST /inventory-counts',
        { id: 'c', scope: 'FULL', lines: [{ id: 'l', productId: 'p', countedQty: 0, notFound: false }] },
      ],
      ['PATCH /inventory-counts/d', { notes: null }],
    ],
    reports: ['PATCH sin nada que subir; se quitó: status (E2-117)'],
  },
  'an order’s cost inside its last update, whichever comes first': {
    changes: [
      put('maintenance_order_costs', 'o', { cost: 900 }),
      patch('maintenance_orders', 'o', { status: 'IN_PROGRESS', priority: 'HIGH' }),
      patch('maintenance_orders', 'o', { status: 'COMPLETED', resolution_notes: null }),
    ],
    sends: [
      ['PATCH /maintenance-orders/o', { status: 'IN_PROGRESS' }],
      ['PATCH /maintenance-orders/o', { status: 'COMPLETED', resolutionNotes: null, cost: 900 }],
    ],
  },
  'an order’s cost alone, and beside its insert': {
    changes: [
      patch('maintenance_order_costs', 'o', { cost: null }),
      put('maintenance_orders', 'n', { priority: 'HIGH' }),
      put('maintenance_order_costs', 'n', { cost: 50 }),
      patch('maintenance_orders', 'old', { cost: 30 }),
      patch('maintenance_orders', 'x', { priority: 'LOW', seen_at: 'then' }),
    ],
    sends: [
      ['PUT /maintenance-orders/o/cost', { cost: null }],
      ['POST /maintenance-orders', { id: 'n', priority: 'HIGH' }],
      ['PUT /maintenance-orders/n/cost', { cost: 50 }],
      ['PUT /maintenance-orders/old/cost', { cost: 30 }],
    ],
  },
};

/**
 * Tables with a single case each. The status of a class is left out beside its substitute. A
 * handed-over prize is an update that becomes a POST to its redeem route, without the null user;
 * removing the prize sends nothing and reports nothing. A visitor's entry leaves out the null
 * user_id as any new row does.
 */
const REST: Record<string, Case> = {
  'a class with another teacher': {
    changes: [patch('CLASS_SESSIONS', 'c', { substitute_instructor_id: 'i', status: 'X' })],
    sends: [['PATCH /class-sessions/c', { substituteInstructorId: 'i' }]],
  },
  'a prize that was handed over': {
    changes: [
      patch('gym_challenge_winners', 'w', { redeemed_at: 'then', redeemed_by_user_id: null }),
      remove('gym_challenge_winners', 'w'),
    ],
    sends: [['POST /gym-challenges/winners/w/redeem', { redeemedAt: 'then' }]],
  },
  'a visitor at the door': {
    changes: [put('GYM_ACCESS_LOGS', 'g', { visitor_name: 'Eva', user_id: null, entry_time: 'then' })],
    sends: [['POST /gym-access-logs', { id: 'g', visitorName: 'Eva', entryTime: 'then' }]],
  },
};

// The groups are merged into one object, so a title must be unique across them: of two equal ones,
// the later case would replace the earlier without a word.
test.for(Object.entries({ ...FIELDS, ...SALES, ...CASH, ...PEOPLE, ...STOCK, ...REST }))(
  'uploads %s',
  async ([, { changes, sends, reports = [], ...setting }]) => {
    // The rest of the case, after its expectations are taken out, is the setting of the upload.
    const { requests, drops, isCompleted } = await upload(changes, setting);
    // A request without a body is compared by its route alone, as for a deletion. An empty object
    // is truthy, so the body {} of a pause is still checked.
    expect(requests.map(({ route, body }) => (body ? [route, body] : [route]))).toEqual(sends);
    // Compares the wording as well, so changing a message in a dispatcher means changing it here.
    expect(drops.map(({ errorMessage }) => errorMessage)).toEqual(reports);
    // Reported losses must not hold the transaction back: it completes in these cases too.
    expect(isCompleted).toBe(true);
    // Two changes under one key would be one to the server, or a refusal.
    const keys = new Set(requests.map(({ key }) => key));
    // The one case with answers sends the same sale twice under one key: two requests, one key.
    expect(keys.size).toBe(setting.answers ? requests.length - 1 : requests.length);
  },
);
