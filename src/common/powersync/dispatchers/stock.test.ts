/*
 * Spells out what the upload makes of products, inventory counts and maintenance orders, whose
 * costs live in tables of their own. The cases show when a cost gets a separate request and when
 * it joins another one. expectUpload runs each case; the code here holds the changes, the expected
 * requests and the reports.
 */
import { test } from 'vitest';
import { expectUpload, type UploadCase } from '../testing/expect-upload';
import { patch, put } from '../testing/record-uploads';

/**
 * New product p has cost 0, which is not sent, and its 7.5 follows by PUT; the update of q keeps
 * its 12.5 in the PATCH. A count sends its line inside itself, with quantity 0 kept and not_found
 * 0 turned into false. Updating a count sends notes, even null, but a status alone is reported.
 * Order o gets its 900 with the second update, the one that completes it, while a cost without
 * such an update, or beside an insert, has its own PUT.
 */
const CASES: Record<string, UploadCase> = {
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

// Object.entries gives pairs of title and case; the title fills the %s.
test.for(Object.entries(CASES))('uploads %s', ([, uploadCase]) => expectUpload(uploadCase));
