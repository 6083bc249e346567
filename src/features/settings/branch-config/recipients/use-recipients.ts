/** Who gets the branch's reports by e-mail: read live, changed by the server. */
import { expresionDeInstante } from '@/common/days/instant-clauses';
import { parseIdArray } from '@/common/powersync/rows';
import { useRows } from '@/common/replica/use-rows';
import { useServerAction } from '@/common/server/use-server-action';
import { toast } from '@/common/ui/feedback/toast';
import {
  branchNotificationRecipientsService as service,
  type NotificationRecipientRequest,
  type NotificationReportType,
} from '@/features/settings/branches/public/notification-recipients-service';
import type { SqlRow } from '@main/bridge/types/db.types';

/**
 * The order here is the order on screen, both for the checkboxes of the form and for the buttons
 * of a row.
 */
export const REPORT_TYPE_OPTIONS: readonly { type: NotificationReportType; label: string }[] = [
  { type: 'CASH_CUT', label: 'Corte de Caja' },
  { type: 'ACCESS_ALERT', label: 'Avisos de acceso' },
];

/** Null when the type is the only one: a recipient always gets some report. */
export function toggleReportType(types: readonly NotificationReportType[], type: NotificationReportType) {
  // The new type goes at the end, whatever the order of the options. Both branches build a new
  // array, so the caller's list, which may be React state, is not altered.
  if (!types.includes(type)) return [...types, type];
  const others = types.filter((other) => other !== type);
  // Removing CASH_CUT from ['CASH_CUT'] leaves nothing and gives null. The form then keeps its old
  // list, and the row sends no request.
  return others.length > 0 ? others : null;
}

export interface NotificationRecipient {
  id: string;
  branchId: string;
  email: string;
  name: string | null;
  reportTypes: NotificationReportType[];
  isActive: boolean;
}

/**
 * `report_types` is JSON text in the row and is parsed here; the cast does not check that the
 * values are known report types. An empty name becomes null. Only the number 1 counts as active,
 * so 0 and null both read as paused.
 */
const toNotificationRecipient = (row: SqlRow): NotificationRecipient => ({
  id: String(row.id),
  branchId: String(row.branch_id),
  email: String(row.email),
  name: row.name ? String(row.name) : null,
  reportTypes: parseIdArray(row.report_types) as NotificationReportType[],
  isActive: row.is_active === 1,
});

/**
 * The branch is part of the key, so the lists of two branches are kept apart.
 */
const keyOf = (branchId: string) => ['notificationRecipients', 'branch', branchId];

/**
 * A deleted recipient can remain as a row with `deleted_at` set, which is why it has to be
 * filtered out here. The newest come first.
 */
const RECIPIENTS_SQL = `SELECT * FROM "BRANCH_NOTIFICATION_RECIPIENTS" WHERE branch_id = ? AND deleted_at IS NULL
  ORDER BY ${expresionDeInstante('created_at')} DESC`;

export const useBranchNotificationRecipientsQuery = (branchId: string) =>
  useRows(keyOf(branchId), RECIPIENTS_SQL, [branchId], { transform: toNotificationRecipient });

/**
 * Spread into the three mutations so that they report alike. The error toast shows the message of
 * the error itself; `failure` is handed on to `useServerAction`.
 */
const reportedAs = (success: string, failure: string) => ({
  failure,
  onSuccess: () => void toast.success(success),
  onError: ({ message }: Error) => void toast.error(message),
});

type Target = Pick<NotificationRecipient, 'id' | 'branchId'>;

export const useCreateNotificationRecipientMutation = () =>
  useServerAction({
    ...reportedAs('Destinatario agregado correctamente', 'Error al crear destinatario'),
    send: (request: NotificationRecipientRequest) => service.create(request),
  });

export const useUpdateNotificationRecipientMutation = () =>
  useServerAction({
    ...reportedAs('Destinatario actualizado correctamente', 'Error al actualizar destinatario'),
    // `data` takes its type from the service's own `update`, so the two can't drift apart. Callers
    // pass just what changes, such as `{ isActive: false }`.
    send: ({ id, data }: Target & { data: Parameters<typeof service.update>[1] }) => service.update(id, data),
  });

export const useDeleteNotificationRecipientMutation = () =>
  useServerAction({
    ...reportedAs('Destinatario eliminado correctamente', 'Error al eliminar destinatario'),
    // Nothing is taken out of the list here; the row drops out of the query once its `deleted_at`
    // is set in the replica.
    send: ({ id }: Target) => service.delete(id),
  });
