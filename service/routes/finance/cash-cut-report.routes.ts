/** The report of a cut for the branch's recipients. The local backend sends no e-mail, but answers as if it had. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { branches, branchNotificationRecipients } from '@main/powersync/tables/gym.tables';
import { readBody } from '../../core/fields';
import { requireOwn } from '../../core/resources';
import { route } from '../../core/routes';
import type { RowOf } from '../../core/rows';

/**
 * Builds a shape of required numbers from a space-separated list, so 'count total' gives { count,
 * total }. The names are plain strings to the compiler, so a misspelt one shows up as a refused
 * request and not as a type error.
 */
const amounts = (names: string) => Object.fromEntries(names.split(' ').map((name) => [name, z.number()]));
const count = z.strictObject(amounts('count total'));

/**
 * Every level is a strict object: a key that is not listed fails the body just as a missing one
 * does, so a new figure on the desk's side has to be added here too.
 */
const reportBody = z.strictObject({
  branchId: z.uuid(),
  date: z.iso.date(),
  generatedBy: z.string().min(1),
  logoR2Key: z.string().nullable(),
  cashCut: z.strictObject({
    summary: z.strictObject({
      ...amounts('totalIncome totalExpense balance cashIncome cardIncome transferIncome cashExpense cardExpense'),
      transferExpense: z.number(),
      topupCost: z.number().positive().optional(),
    }),
    cashDrawer: z.strictObject(amounts('initialAmount expectedCash totalCashIn totalCashOut totalReturns')),
    salesStats: z.strictObject({
      completed: count,
      pending: count,
      partial: z.strictObject(amounts('count total paidAmount')),
    }),
    actualCash: z.number().nonnegative(),
    difference: z.number(),
    totalPettyCash: z.number(),
    notes: z.string().nullable().optional(),
  }),
});

export default [
  route('POST /reports/cash-cut/send', 'cash_register:create', (call) => {
    const data = readBody(call.body, reportBody);
    requireOwn(call, branches, data.branchId);
    // The report types are stored as JSON text, so SQL narrows by branch and state and the
    // CASH_CUT test runs on the parsed list.
    const recipients = call.store
      .all<RowOf<typeof branchNotificationRecipients>>(
        `SELECT * FROM "BRANCH_NOTIFICATION_RECIPIENTS" WHERE branch_id = ? AND is_active = 1 AND deleted_at IS NULL`,
        data.branchId,
      )
      .filter(({ report_types }) => (JSON.parse(report_types!) as string[]).includes('CASH_CUT'));
    // Three matching recipients answer { sent: 3, failed: 0 } with a fresh id; with none, the
    // answer is still a success, with sent 0 and a null messageId.
    const sent = recipients.length;
    return { sent, failed: 0, messageId: sent > 0 ? randomUUID() : null };
  }),
];
