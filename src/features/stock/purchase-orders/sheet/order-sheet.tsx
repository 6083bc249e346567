/** The side panel of one purchase order. */
import { useEffect, useState } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { GuardedDialog } from '@/common/ui/forms/guarded-dialog';
import { SheetContent, SheetDescription, SheetHeader, SheetTitle } from '@/common/ui/overlays/sheet';
import { usePedido } from '../records/use-orders';
import { CuerpoDeLaHoja } from './order-sheet-body';

/** An order that was just created reaches the replica a moment after the sheet opens on it. */
const ESPERA_AL_ABRIR_MS = 8000;

interface HojaDelPedidoProps {
  /** Null: closed. */
  orderId: string | null;
  onOpenChange: (open: boolean) => void;
}

export function HojaDelPedido({ orderId, onOpenChange }: HojaDelPedidoProps) {
  // Shown until the panel has faded out.
  const [shownId, setShownId] = useState(orderId);
  if (orderId !== null && orderId !== shownId) setShownId(orderId);
  return (
    <GuardedDialog open={orderId !== null} onOpenChange={onOpenChange}>
      <SheetContent data-testid="hoja-del-pedido" className="w-[1180px]">
        {shownId !== null && <OpenSheet key={shownId} orderId={shownId} />}
      </SheetContent>
    </GuardedDialog>
  );
}

function OpenSheet({ orderId }: { orderId: string }) {
  const mode = useFigure('resources.inventory.orders.amounts');
  const { pedido, isLoading, lecturaFallida, ...log } = usePedido(orderId, mode);
  // A failed read leaves the last version in view, and with it what was typed in the sheet.
  const [lastRead, setLastRead] = useState(pedido);
  if (pedido && pedido !== lastRead) setLastRead(pedido);
  const shown = pedido ?? (lecturaFallida ? lastRead : null);
  const [wasJustOpened, setJustOpened] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setJustOpened(false), ESPERA_AL_ABRIR_MS);
    return () => clearTimeout(timer);
  }, []);

  if (shown) return <CuerpoDeLaHoja {...log} pedido={shown} lecturaFallida={lecturaFallida} />;
  const state = lecturaFallida
    ? 'No se pudo leer el pedido. Se reintenta en cuanto llegue el siguiente cambio.'
    : isLoading || wasJustOpened
      ? 'Cargando el pedido…'
      : 'No encontramos este pedido: puede ser de otra sucursal o ya no existir.';
  return (
    <SheetHeader className="border-0">
      <SheetTitle>Pedido</SheetTitle>
      <SheetDescription role="status">{state}</SheetDescription>
    </SheetHeader>
  );
}
