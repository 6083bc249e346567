/** Hands a member the page on which they sign the gym's documents. */
import { useState } from 'react';
import {
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import { PanelDeFirma } from '../signing-panel';
import type { SocioQueFirma } from '../signing-request';

interface FirmaDeDocumentosDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  socio: SocioQueFirma;
}

export function FirmaDeDocumentosDialog({ open, onOpenChange, socio }: FirmaDeDocumentosDialogProps) {
  // Each opening starts over, also one that comes while the dialog is still fading out.
  const [opening, setOpening] = useState({ open, count: 0 });
  if (open !== opening.open) setOpening({ open, count: opening.count + Number(open) });
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Firma de documentos</DialogTitle>
          <DialogDescription>
            {socio.nombre} firma con el dedo desde su celular, una tablet o esta pantalla.
          </DialogDescription>
        </DialogHeader>
        <PanelDeFirma key={`${socio.memberId} ${opening.count}`} socio={socio} open={open} />
        <DialogFooter>
          <DialogCancel>Cerrar</DialogCancel>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
