import path from 'node:path';
import { RuleTester } from 'oxlint/plugins-dev';
import { describe, it } from 'vitest';
import { storedInstants } from './stored-instants.mjs';

RuleTester.describe = describe;
RuleTester.it = it;

/** @type {(file: string) => (code: string) => { code: string, filename: string }} */
const inFile = (file) => (code) => ({ code, filename: path.resolve(import.meta.dirname, '../..', file) });
const inFeature = inFile('src/features/sales/any.ts');

new RuleTester().run('stored-instants', /** @type {any} */ (storedInstants), {
  valid: [
    inFile('src/common/days/any.ts')('Date.parse(text)'),
    inFile('service/any.ts')('"ORDER BY created_at"'),
    ...[
      'new Date(startedAt)',
      'sale.deletedAt !== null',
      '`ORDER BY ${expresionDeInstante("s.created_at", "DESC")}, s.id`',
      '"WHERE datetime(l.counted_at) >= datetime(?) ORDER BY closed_at IS NULL, due_date DESC"',
    ].map(inFeature),
  ],
  invalid: [
    'Date.parse(text)',
    'import { parseISO } from "date-fns"',
    'new Date(sale?.createdAt ?? "")',
    'parseDay(row.opened_at as string)',
    'sale.createdAt > since',
    'a.uploadedAt.localeCompare(b.uploadedAt)',
    '"WHERE entry_time >= ?"',
    '`WHERE ${since} < s.created_at`',
    '"SELECT MAX(l.entry_time) FROM logs l"',
    '"ORDER BY (s.user_id = ?) DESC, s.opened_at LIMIT 1"',
  ].map((code) => ({ ...inFeature(code), errors: 1 })),
});
