/*
 * Pins down what a queued change of a row turns into on its way to the server, and what gets
 * reported when part of it can't go. Each case lists the changes of one upload, the requests
 * expected in order and, where something is lost, the reports. One parameterised test at the end
 * runs them all, so a new rule needs only a new entry in the table.
 */
import { test } from 'vitest';
import { expectUpload, type UploadCase } from './testing/expect-upload';
import { patch, put, remove } from './testing/record-uploads';

/**
 * The key completes the test's title. A case without `reports` stands for a loss-free upload:
 * `current_stock` disappears silently because it is the server's column, while the null `name` of
 * a category is taken out and reported.
 */
const CASES: Record<string, UploadCase> = {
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

// `test.for` passes each entry as one argument, hence the destructuring; the title's `%s` takes
// the entry's first element.
test.for(Object.entries(CASES))('uploads %s', ([, uploadCase]) => expectUpload(uploadCase));
