/** Shows an order's priority and lets staff change it. */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import {
  ETIQUETAS_DE_PRIORIDAD,
  normalizarPrioridad,
  PISTAS_DE_PRIORIDAD,
  type PrioridadDeOrden,
  PRIORIDADES_DE_ORDEN,
  priorityWord,
} from '../rules/orders/priority';
import { mensajeDeError } from '../server/server-error';
import { useOnlineOnlyAction } from '../server/use-online-only-action';
import { mergeClassNames } from '../ui/class-names';
import { Button } from '../ui/controls/button';
import { toast } from '../ui/feedback/toast';
import {
  DropdownMenu,
  DropdownMenuCheckedItem,
  DropdownMenuContent,
  DropdownMenuTrigger,
} from '../ui/overlays/dropdown-menu';
import { InsigniaDePrioridad } from './priority-badge';

interface PrioridadDeLaOrdenProps {
  /**
   * Serves only as the key of the inner chip; it is not sent to `onCambiar`.
   */
  orderId: string;
  /** As stored. */
  prioridad: string | null | undefined;
  editable: boolean;
  /** Resolves once the server has saved the priority; throws otherwise. */
  onCambiar: (prioridad: PrioridadDeOrden) => Promise<unknown>;
  /** Completes the accessible name: "del pedido". */
  deQue?: string;
}

/** Keyed by order: a sheet that switches to another order must not carry the pending choice over. */
export const PrioridadDeLaOrden = (props: PrioridadDeLaOrdenProps) => <PriorityChip key={props.orderId} {...props} />;

/**
 * Keeps two values apart: the stored priority, from the props, and the pending one, just chosen.
 * With NORMAL stored and HIGH chosen it shows HIGH during the save and after it, until the prop
 * itself turns HIGH.
 */
function PriorityChip({ prioridad, editable, onCambiar, deQue = 'de la orden' }: PrioridadDeLaOrdenProps) {
  const { blocked } = useOnlineOnlyAction();
  const [isOpen, setIsOpen] = useState(false);
  const [isSaving, setIsSaving] = useState(false);
  // Shown until the saved change comes back through the replica.
  const [pending, setPending] = useState<PrioridadDeOrden | null>(null);
  const stored = normalizarPrioridad(prioridad);
  // Setting state during render makes React render again at once. It cannot loop: `pending` is
  // then null, and `stored` is always a priority.
  if (pending === stored) setPending(null);
  const shown = pending ?? stored;

  // Comes after the hooks, as their order must not change. An open menu is marked closed here, or
  // it would spring open when editing is possible again; the check on `isOpen` keeps this from
  // repeating without end.
  if (!editable || blocked) {
    if (isOpen) setIsOpen(false);
    return <InsigniaDePrioridad prioridad={stored} />;
  }

  async function choose(priority: PrioridadDeOrden) {
    // Neither the priority already shown nor a second choice during a save reaches the server.
    if (priority === shown || isSaving) return;
    setPending(priority);
    setIsSaving(true);
    try {
      // Success leaves `pending` alone: the prop may still hold the old value, and clearing it now
      // would make the chip flicker back.
      await onCambiar(priority);
      toast.success(`Prioridad ${priorityWord(priority)}: cambia su tiempo de respuesta`);
    } catch (error) {
      // Falls back to the stored priority, also when the server may have saved the change; in that
      // case the new value arrives through the prop.
      setPending(null);
      toast.error(mensajeDeError(error, 'la prioridad sí se haya cambiado', 'No se pudo cambiar la prioridad'));
    }
    // Reached after success and failure alike, since the catch does not throw again.
    setIsSaving(false);
  }

  const label = ETIQUETAS_DE_PRIORIDAD[shown];
  // A request to open is refused during a save, while a request to close goes through. The button
  // stays focusable then, so this check is what keeps the menu shut.
  return (
    <DropdownMenu open={isOpen} onOpenChange={(open) => setIsOpen(open && !isSaving)}>
      <DropdownMenuTrigger
        render={
          <Button
            variant="neutral"
            size="small"
            outline
            rounded
            // Not `disabled`: the closing menu must be able to give the focus back.
            disabledReason={isSaving && 'Guardando…'}
            className={mergeClassNames(
              'h-6 gap-1 pr-1.5',
              shown === 'HIGH' && 'border-transparent bg-main text-page hover:bg-main/85 hover:text-page',
            )}
          />
        }
      >
        <span className="sr-only">{`Cambiar la prioridad ${deQue} (ahora: ${label})`}</span>
        <span aria-hidden>Prioridad: {label}</span>
        <ChevronDown aria-hidden />
      </DropdownMenuTrigger>
      <DropdownMenuContent>
        {PRIORIDADES_DE_ORDEN.map((priority) => (
          <DropdownMenuCheckedItem key={priority} checked={priority === shown} onClick={() => void choose(priority)}>
            <span className="flex flex-col py-0.5">
              <span className="font-medium">{ETIQUETAS_DE_PRIORIDAD[priority]}</span>
              <span className="text-sm text-secondary">{PISTAS_DE_PRIORIDAD[priority]}</span>
            </span>
          </DropdownMenuCheckedItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
