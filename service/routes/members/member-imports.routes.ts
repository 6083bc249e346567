/** A roster from another system: which of its people the gym knows, and their registration a batch of rows at a time. */
import { z } from 'zod';
import { IMPORT_BATCH_ROWS, PROBE_PART_ROWS } from '@/common/rules/membership/member-import';
import { PAYMENT_METHODS } from '@main/powersync/tables/enums';
import { branches } from '@main/powersync/tables/gym.tables';
import { classifyRoster } from '../../books/known-members';
import { importMembers } from '../../books/member-imports';
import { readBody } from '../../core/fields';
import { requireOwn } from '../../core/resources';
import { route } from '../../core/routes';

/**
 * Row numbers run from 1 to 2147483647. They are what ties an answer to its row.
 */
const rowNumber = z.int32().min(1);
const text = z.string().min(1);

/** Faulty rows are asked about too, so their values may be anything. */
const preview = z.strictObject({
  filas: z
    .array(
      z.strictObject({
        rowNumber,
        email: text.optional(),
        firstName: z.string(),
        lastName: text.optional(),
        phone: text.optional(),
        joinDate: z.string(),
      }),
    )
    .min(1)
    .max(PROBE_PART_ROWS),
});

/**
 * Shape errors refuse the whole batch: an unknown key, an empty required text, a discount of 0 or
 * a rowNumber sent twice. Two rows numbered 7 would give two answers that nobody could tell apart.
 * Dates are only non-empty text here, so a day like 2026-02-30 gets through to importMembers and
 * fails as one row.
 */
const batch = z.strictObject({
  branchId: text,
  cuotasAlCorriente: z.boolean(),
  rows: z
    .array(
      z.strictObject({
        rowNumber,
        firstName: text,
        lastName: text.optional(),
        email: text.optional(),
        phone: text.optional(),
        address: text.optional(),
        joinDate: text,
        membershipId: text,
        membershipExpirationDate: text,
        discountReason: text.optional(),
        discountAmount: z.number().positive().optional(),
        paymentMethod: z.enum(PAYMENT_METHODS),
        comentarios: text.optional(),
        notes: text,
      }),
    )
    .min(1)
    .max(IMPORT_BATCH_ROWS)
    .refine((rows) => new Set(rows.map((row) => row.rowNumber)).size === rows.length, 'a rowNumber is repeated'),
});

export default [
  route('POST /members/import-batch/preview', 'settings.member_import', (call) =>
    classifyRoster(call, readBody(call.body, preview).filas),
  ),
  route('POST /members/import-batch', 'settings.member_import', (call) => {
    // What remains after rows, the branch and cuotasAlCorriente, holds for the batch as a whole,
    // so a file that mixes branches needs one request for each.
    const { rows, ...options } = readBody(call.body, batch);
    // A branch that is not the gym's ends the request with 404 before a single row is imported.
    requireOwn(call, branches, options.branchId);
    return { rows: importMembers(call, options, rows) };
  }),
];
