/** The end of a registration, and the way on to the member's first membership. */
import { useRef } from 'react';
import { handOffToPos } from '@/common/pos-hand-off';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { Button } from '@/common/ui/controls/button';
import { Alert } from '@/common/ui/feedback/alert';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import {
  GYM_DOCUMENT_TYPE_LABELS,
  useFirmasDelSocio,
} from '@/features/members/documents/public/member-document-states';
import type { RegisteredMember } from './use-member-registration';

interface RegistrationSuccessDialogProps {
  member: RegisteredMember | null;
  onClose: () => void;
}

export const RegistrationSuccessDialog = ({ member, onClose }: RegistrationSuccessDialogProps) => (
  <Dialog open={member !== null} onOpenChange={onClose}>
    {member && <SuccessContent member={member} onClose={onClose} />}
  </Dialog>
);

function SuccessContent({ member, onClose }: { member: RegisteredMember; onClose: () => void }) {
  const navigate = useAppNavigate();
  const mainButton = useRef<HTMLButtonElement>(null);
  const { memberId, userId, memberName } = member;

  const leaveTo = (path: string) => {
    onClose();
    navigate(path);
  };
  const sell = () => {
    handOffToPos('pos_preselected_member', { memberId, userId, memberName, needsMembership: true });
    leaveTo(ROUTES.SALES.LIST);
  };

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
      <DocumentsToSignNotice memberId={memberId} />
      <DialogFooter>
        <Button variant="neutral" onClick={() => leaveTo(ROUTES.MEMBERS.LIST)}>
          Ver lista de socios
        </Button>
        <Button ref={mainButton} onClick={sell}>
          Ir al Punto de Venta
        </Button>
      </DialogFooter>
    </DialogContent>
  );
}

function DocumentsToSignNotice({ memberId }: { memberId: string }) {
  const { estados, pendientes } = useFirmasDelSocio(memberId);
  if (estados.length === 0) return null;
  if (pendientes.length === 0) return <Alert kind="success" title="Documentos firmados" />;
  return (
    <Alert title="Documentos por firmar">
      {pendientes.map(({ documento }) => GYM_DOCUMENT_TYPE_LABELS[documento.documentType]).join(', ')}
    </Alert>
  );
}
