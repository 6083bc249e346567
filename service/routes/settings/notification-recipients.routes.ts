/** Who gets a branch's reports by e-mail. */
import { randomUUID } from 'node:crypto';
import { z } from 'zod';
import { EMAIL_SHAPE } from '@/common/text/email';
import { branches, branchNotificationRecipients as recipients } from '@main/powersync/tables/gym.tables';
import { Refusal } from '../../core/errors';
import { readBody } from '../../core/fields';
import { changeRow, createRow, deleteRow, requireOwn } from '../../core/resources';
import { route } from '../../core/routes';

/**
 * An empty list is refused; a recipient is paused with isActive instead.
 */
const reportTypes = z.array(z.enum(['CASH_CUT', 'ACCESS_ALERT'])).min(1);

const newRecipient = z.strictObject({
  branchId: z.uuid(),
  email: z.string().regex(EMAIL_SHAPE).max(recipients.columns.email.maxLength),
  name: z.string().min(1).max(recipients.columns.name.maxLength).optional(),
  reportTypes,
});

/**
 * Neither the address nor the branch can be changed. Another address means a new recipient, which
 * then passes the duplicate check of the POST route.
 */
const change = z.strictObject({ reportTypes, isActive: z.boolean() }).partial();

export default [
  route('POST /branch-notification-recipients', 'reports:create', (call) => {
    const given = readBody(call.body, newRecipient);
    requireOwn(call, branches, given.branchId);
    // Compares without regard to case and within one branch, so the same address may be listed at
    // another branch. A paused recipient still counts as listed, while a deleted one does not and
    // can be added again.
    const isListed = call.store.get(
      `SELECT 1 FROM "${recipients.name}" WHERE branch_id = ? AND lower(email) = lower(?) AND deleted_at IS NULL`,
      given.branchId,
      given.email,
    );
    if (isListed) throw new Refusal(409, 'Ese correo ya recibe los reportes de esta sucursal.');
    return createRow(call, recipients, {
      id: randomUUID(),
      branch_id: given.branchId,
      email: given.email,
      name: given.name ?? null,
      report_types: JSON.stringify(given.reportTypes),
    }).record;
  }),
  route('PATCH /branch-notification-recipients/:id', 'reports:update', (call) => {
    const given = readBody(call.body, change);
    // Writes just the fields that were given. isActive is compared with undefined because false is
    // a real value here, and a plain truth test would lose the pause.
    return changeRow(call, recipients, call.params.id!, {
      ...(given.reportTypes && { report_types: JSON.stringify(given.reportTypes) }),
      ...(given.isActive !== undefined && { is_active: Number(given.isActive) }),
    });
  }),
  route('DELETE /branch-notification-recipients/:id', 'reports:delete', (call) =>
    deleteRow(call, recipients, call.params.id!),
  ),
];
