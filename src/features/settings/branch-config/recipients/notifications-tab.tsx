/** Who gets the branch's automatic reports by e-mail. The server sends them. */
import { Mail, Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { Button } from '@/common/ui/controls/button';
import { DataView } from '@/common/ui/feedback/data-view';
import { Note, SettingsCard, WithNotes } from '@/features/settings/layout/public/settings-cards';
import { RefreshButton } from '@/features/settings/layout/public/settings-page';
import { ConfigTab } from '../config-tab';
import { AddRecipientForm } from './add-recipient-form';
import { RecipientRow } from './recipient-row';
import { useBranchNotificationRecipientsQuery } from './use-recipients';

/**
 * Built once, outside the components, because it depends on no branch or state.
 */
const NOTES = (
  <>
    <Note title="Tipos de Reporte">
      <strong className="font-medium">Corte de Caja</strong>: Resumen enviado al cerrar caja con totales de ventas,
      ingresos y movimientos del turno.
    </Note>
    <Note title="Importante">
      Los reportes se envían automáticamente cuando se completa la acción correspondiente. El envío de correos es
      centralizado: no necesitas configurar ningun servidor de correo, solo agrega los destinatarios aquí.
    </Note>
    <Note
      title="Consejos"
      points={[
        'Puedes agregar multiples destinatarios',
        'Cada uno puede suscribirse a diferentes reportes',
        'Desactiva temporalmente sin eliminar',
      ]}
    />
  </>
);

export const NotificationsTab = ({ branchId }: { branchId: string }) => (
  <ConfigTab title="Notificaciones por Correo" intro="Configura quién recibe los reportes automáticos por email.">
    <WithNotes notes={NOTES}>
      <NotificationRecipientsCard branchId={branchId} />
    </WithNotes>
  </ConfigTab>
);

/**
 * Joins the live list and the form for a new recipient. The form hands nothing back after a save:
 * it only closes, and the new recipient shows up when the query delivers its row.
 */
function NotificationRecipientsCard({ branchId }: { branchId: string }) {
  // Passed whole to `DataView`, which can then tell a failed read from an empty list.
  const recipients = useBranchNotificationRecipientsQuery(branchId);
  // Decides three things: the button in the header, the action of the empty state, and what the
  // rows let the user change.
  const mayEdit = usePermissionGuard({ access: 'settings.branch_config.recipients' }).hasAccess;
  const [isAdding, setAdding] = useState(false);
  // Null while the form is open, since the button is not rendered then.
  const addButton = useRef<HTMLButtonElement>(null);

  // Serves both ways out of the form, a cancel and an accepted save. In either case the focused
  // control disappears with the form, and without this step a keyboard user would lose their
  // place.
  function closeForm() {
    // The button that takes the focus back is there only once the form is gone.
    flushSync(() => setAdding(false));
    // With an ordinary state update the ref would still be null at this point, and `?.` would skip
    // the focus without a sign. The `?.` is still needed for a user who has lost the right to edit
    // meanwhile, because then there is no button to return to.
    addButton.current?.focus();
  }

  // Without the right to edit, `action` is false and the empty state shows its text with no
  // button.
  const noRecipients = {
    icon: <Mail aria-hidden />,
    title: 'No hay destinatarios configurados',
    description: 'Agrega correos para recibir reportes automáticos',
    action: mayEdit && (
      <Button variant="neutral" onClick={() => setAdding(true)}>
        Agregar primer destinatario
      </Button>
    ),
  };

  // While the form is open `empty` is false, so the empty state, with its own button for adding,
  // doesn't appear below a form that already does that.
  return (
    <SettingsCard
      title="Destinatarios de Reportes"
      actions={
        <>
          <RefreshButton label="Actualizar la lista" isLoading={recipients.isLoading} onRefresh={recipients.refetch} />
          {mayEdit && !isAdding && (
            <Button ref={addButton} size="small" icon={<Plus aria-hidden />} onClick={() => setAdding(true)}>
              Agregar
            </Button>
          )}
        </>
      }
    >
      {isAdding && <AddRecipientForm branchId={branchId} onClose={closeForm} />}
      <DataView read={recipients} what="los destinatarios" empty={!isAdding && noRecipients}>
        {(list) => (
          <ul className="divide-y divide-line">
            {list.map((recipient) => (
              <RecipientRow key={recipient.id} recipient={recipient} mayEdit={mayEdit} />
            ))}
          </ul>
        )}
      </DataView>
    </SettingsCard>
  );
}
