/** The one place where purchase orders are created: from nothing, or from what a list proposes for one supplier. */
import { useEffect, useRef, useState } from 'react';
import { FORM_DIALOG_CLASS } from '@/common/ui/forms/form-dialog';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { DialogContent } from '@/common/ui/overlays/dialog';
import type { PedidoCreado } from '../records/orders-client';
import { NewOrderForm } from './new-order-form';
import type { ChosenSupplier, RenglonDelPedidoNuevo } from './order-lines';
import type { OrderPlace } from './use-send-order';

export type { PedidoCreado };

interface CrearPedidoDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Fixes the supplier; otherwise the user chooses. */
  proveedor?: ChosenSupplier | null;
  renglonesIniciales?: readonly RenglonDelPedidoNuevo[];
  /** An order that the user still has to send by WhatsApp is reported when the dialog closes. */
  onCreado?: (order: PedidoCreado) => void;
}

const NO_LINES: readonly RenglonDelPedidoNuevo[] = [];

/** Each opening begins a new order. */
export function CrearPedidoDialog(props: CrearPedidoDialogProps) {
  const { open, proveedor = null, renglonesIniciales = NO_LINES } = props;
  const [{ wasOpen, opening }, setOpening] = useState({ wasOpen: open, opening: 0 });
  if (open !== wasOpen) setOpening({ wasOpen: open, opening: opening + Number(open) });

  const close = useStableCallback(() => props.onOpenChange(false));
  const tellCaller = useStableCallback((order: PedidoCreado) => props.onCreado?.(order));
  const isShown = useRef(false);
  const isLocked = useRef(false);
  const unreported = useRef<PedidoCreado | null>(null);
  useEffect(() => {
    if (!open) return;
    isShown.current = true;
    return () => {
      isShown.current = false;
      const order = unreported.current;
      unreported.current = null;
      if (order) tellCaller(order);
    };
  }, [open, tellCaller]);

  const [place] = useState<OrderPlace>(() => ({
    isShown: () => isShown.current,
    lock: (isOn) => (isLocked.current = isOn),
    close,
    report(order, when) {
      if (when === 'now') tellCaller(order);
      else unreported.current = order;
    },
  }));

  return (
    <GuardedDialog open={open} onOpenChange={(next) => (next || !isLocked.current) && props.onOpenChange(next)}>
      <DialogContent size="extraWide" className={`${FORM_DIALOG_CLASS} h-[min(92dvh,800px)]`}>
        <NewOrderForm key={opening} fixedSupplier={proveedor} initialLines={renglonesIniciales} place={place} />
      </DialogContent>
    </GuardedDialog>
  );
}
