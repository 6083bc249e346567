/** The end of a registration, and the way on to the member's first membership. */
import { useRef, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { handOffToPos } from '@/common/pos-hand-off';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { labelOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { FirmaDeDocumentosDialog } from '@/features/members/documents/public/document-signing-dialog';
import {
  GYM_DOCUMENT_TYPE_LABELS,
  useFirmasDelSocio,
} from '@/features/members/documents/public/member-document-states';
import { AgreementOutcomePanel } from './agreement-outcome-panel';
import type { RegisteredMember } from './use-member-registration';

interface RegistrationSuccessDialogProps {
  /**
   * Null keeps the dialog closed; there is no separate flag for it.
   */
  member: RegisteredMember | null;
  onClose: () => void;
}

/**
 * The content exists only while there is a member, so it needs no check for null, and its state,
 * such as an open signing dialog, starts afresh with the next one. Any request to close, for
 * instance with Escape, ends in onClose.
 */
export const RegistrationSuccessDialog = ({ member, onClose }: RegistrationSuccessDialogProps) => (
  <Dialog open={member !== null} onOpenChange={onClose}>
    {member && <SuccessContent member={member} onClose={onClose} />}
  </Dialog>
);

function SuccessContent({ member, onClose }: { member: RegisteredMember; onClose: () => void }) {
  const navigate = useAppNavigate();
  const opensPage = useOpensPage();
  // Takes the focus when the dialog opens, so that the sale is one key press away.
  const mainButton = useRef<HTMLButtonElement>(null);
  const { memberId, userId, memberName } = member;

  // Closes first, so that the registration is over before the page changes.
  const leaveTo = (path: string) => {
    onClose();
    navigate(path);
  };
  // The member is handed over before the navigation, so that the data is in place when the sales
  // page starts. needsMembership is true because somebody just registered has no membership yet.
  const sell = () => {
    handOffToPos('pos_preselected_member', { memberId, userId, memberName, needsMembership: true });
    leaveTo(ROUTES.SALES.LIST);
  };

  // useNoSaleReason is a hook called within the markup, so the button that holds it must not
  // become conditional: hooks have to run in the same order on each render. The button for the
  // list can be conditional because opensPage is a plain function that a hook returned further up.
  return (
    <DialogContent initialFocus={mainButton}>
      <DialogHeader>
        <DialogTitle>Socio Registrado Exitosamente</DialogTitle>
        <DialogDescription>
          <strong className="font-semibold text-main">{memberName}</strong> ha sido registrado como nuevo socio del
          gimnasio.
        </DialogDescription>
      </DialogHeader>
      <Alert kind="warning" title="El socio aún no tiene membresía activa">
        ¿Deseas ir al Punto de Venta para agregar su membresía ahora?
      </Alert>
      <DocumentsToSignNotice member={member} />
      <AgreementOutcomePanel member={member} />
      <DialogFooter>
        {opensPage(ROUTES.MEMBERS.LIST) && (
          <Button variant="neutral" onClick={() => leaveTo(ROUTES.MEMBERS.LIST)}>
            Ver lista de socios
          </Button>
        )}
        <Button ref={mainButton} disabledReason={useNoSaleReason()} onClick={sell}>
          Ir al Punto de Venta
        </Button>
      </DialogFooter>
    </DialogContent>
  );
}

/**
 * Tells apart a failed read, documents still to sign and everything signed. An empty pendientes
 * alone proves nothing, as it is also empty when no states are there at all. Success therefore
 * needs at least one entry in estados as well.
 */
function DocumentsToSignNotice({ member: { memberId, memberName, phone } }: { member: RegisteredMember }) {
  const { estados, pendientes, hasFailed, refetch } = useFirmasDelSocio(memberId);
  const [isSigning, setSigning] = useState(false);
  // Only the button is guarded: whoever may not request signatures still sees which documents are
  // pending.
  const signNow = (
    <PermissionGuard access="members.detail.documents.request">
      <Button variant="neutral" size="small" onClick={() => setSigning(true)}>
        Firmar ahora
      </Button>
    </PermissionGuard>
  );
  // The signing dialog stands beside the alerts and not inside one, so it stays mounted when the
  // last pending document is signed and the alert disappears. An empty phone is passed to it as
  // null.
  return (
    <>
      {hasFailed && <ReadFailureAlert read={{ refetch }} what="los documentos" />}
      {pendientes.length > 0 && (
        <Alert title="Documentos por firmar" action={signNow}>
          {pendientes.map(({ documento }) => labelOf(GYM_DOCUMENT_TYPE_LABELS, documento.documentType)).join(', ')}
        </Alert>
      )}
      {estados.length > 0 && pendientes.length === 0 && <Alert kind="success" title="Documentos firmados" />}
      <FirmaDeDocumentosDialog
        open={isSigning}
        onOpenChange={setSigning}
        socio={{ memberId, nombre: memberName, telefono: phone || null }}
      />
    </>
  );
}
