/** One recipient: the reports that they get, whether they get any now, and their removal. */
import { Check, Power, PowerOff, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { IconButton } from '@/common/ui/controls/icon-button';
import { Badge, badgeVariants } from '@/common/ui/display/badge';
import { onFirstClick } from '@/common/ui/double-clicks';
import { ConfirmDialog } from '@/common/ui/overlays/confirm-dialog';
import type { NotificationReportType } from '@/features/settings/branches/public/notification-recipients-service';
import {
  type NotificationRecipient,
  REPORT_TYPE_OPTIONS,
  toggleReportType,
  useDeleteNotificationRecipientMutation,
  useUpdateNotificationRecipientMutation,
} from './use-recipients';

/**
 * The row keeps no copy of the recipient. A click sends a change to the server, and the reports
 * and the active state shown here move only when a new `recipient` comes in from the list.
 */
export function RecipientRow({ recipient, mayEdit }: { recipient: NotificationRecipient; mayEdit: boolean }) {
  const { id, branchId, email, name, reportTypes, isActive } = recipient;
  const update = useUpdateNotificationRecipientMutation();
  const deletion = useDeleteNotificationRecipientMutation();
  // Removal takes two steps: the bin button only opens the question, and the deletion is sent from
  // the dialog.
  const [isAsking, setAsking] = useState(false);
  // Names what the click will do, not the present state.
  const switchLabel = isActive ? 'Desactivar' : 'Activar';

  // Sends the complete new list, not the difference. With ['CASH_CUT'] stored, a click on
  // ACCESS_ALERT sends ['CASH_CUT', 'ACCESS_ALERT'].
  function toggle(type: NotificationReportType) {
    const next = toggleReportType(reportTypes, type);
    // `next` is null when the click would remove the last report, and then nothing is sent.
    // `mayEdit` is checked here as well as on the disabled buttons, so the rule doesn't rest on
    // the markup alone.
    if (mayEdit && next) update.mutate({ id, branchId, data: { reportTypes: next } });
  }

  // The power button answers only the first click of a double click. Its handler sends the
  // opposite of the state it was rendered with, so a second click that landed after the row had
  // changed would undo the first. The dialog is part of the row and leaves the screen with it once
  // the recipient is gone from the list.
  return (
    <li aria-label={email} className="flex flex-wrap items-center gap-2 py-2">
      <div className={mergeClassNames('min-w-40 flex-1', !isActive && 'text-secondary')}>
        <p className="flex items-center gap-2 font-medium wrap-anywhere">
          {email} {!isActive && <Badge outline>Inactivo</Badge>}
        </p>
        {name && <p className="text-sm text-secondary">{name}</p>}
      </div>
      <div className="ml-auto flex items-center gap-2">
        {REPORT_TYPE_OPTIONS.map(({ type, label }) => {
          // Drives the pressed state, the check mark and the filled look together, so the choice
          // is never told by colour alone.
          const receives = reportTypes.includes(type);
          // A paused recipient loses the blue but keeps the check marks, because the reports stay
          // chosen and apply again on activation.
          const color = receives && isActive ? 'blue' : 'default';
          return (
            <button
              key={type}
              type="button"
              aria-pressed={receives}
              disabled={!mayEdit}
              onClick={() => toggle(type)}
              className={badgeVariants({ color, outline: !receives, className: 'h-6' })}
            >
              {receives && <Check aria-hidden />}
              {label}
            </button>
          );
        })}
        {mayEdit && (
          <div className="flex">
            <IconButton
              label={switchLabel}
              icon={isActive ? <PowerOff aria-hidden /> : <Power aria-hidden />}
              onClick={onFirstClick(() => update.mutate({ id, branchId, data: { isActive: !isActive } }))}
            />
            <IconButton
              variant="danger"
              label="Eliminar"
              icon={<Trash2 aria-hidden />}
              isLoading={deletion.isPending}
              onClick={() => setAsking(true)}
            />
          </div>
        )}
      </div>
      <ConfirmDialog
        open={isAsking}
        onOpenChange={setAsking}
        title="Eliminar Destinatario"
        description={
          <>
            ¿Estas seguro de eliminar a <strong>{email}</strong> de la lista de destinatarios? Esta acción no se puede
            deshacer.
          </>
        }
        actionLabel="Eliminar"
        variant="danger"
        isLoading={deletion.isPending}
        onConfirm={() => deletion.mutate({ id, branchId })}
      />
    </li>
  );
}
