/** What an order's state asks of the gym. */
import { CircleCheck, Hand, UserPlus } from 'lucide-react';
import { type FormEvent, useEffect, useRef, useState } from 'react';
import { messageForUser } from '@/common/async/action-error';
import { formatMoney } from '@/common/money/money-display';
import { PanelDeAccion } from '@/common/orders/action-panel';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { useMaintenanceProviders } from '../../providers/providers';
import type { MaintenanceEventView, MaintenanceOrderView } from '../../public/orders';
import { useAssignProvider } from '../records/order-changes';
import { nombreDelActor } from '../records/order-event-texts';
import { motivoDeEspera } from '../records/order-states';

/**
 * Gives a falsy value for missing or blank text, so React shows nothing instead of an empty pair
 * of quotes; ' Muy cara ' becomes «Muy cara».
 */
const quoted = (text: string | null | undefined) => text?.trim() && `«${text.trim()}»`;

interface ReviewPanelProps {
  order: MaintenanceOrderView;
  mayConfirm: boolean;
  mayReopen: boolean;
  onConfirm: () => void;
  onReopen: () => void;
}

/**
 * Offers the two ways out of a finished job and leaves the dialogs to the sheet. Without
 * permission to confirm, the technician's notes remain readable and a line says which permissions
 * are needed.
 */
export const ReviewPanel = ({ order, mayConfirm, mayReopen, onConfirm, onReopen }: ReviewPanelProps) => (
  <PanelDeAccion
    tono="brand"
    icono={<CircleCheck aria-hidden />}
    titulo="El técnico la terminó: revisa y confirma"
    acciones={
      <>
        {mayReopen && (
          <Button variant="neutral" size="small" onClick={onReopen}>
            Reabrir
          </Button>
        )}
        {mayConfirm && (
          <Button size="small" onClick={onConfirm}>
            Confirmar
          </Button>
        )}
      </>
    }
  >
    {quoted(order.resolutionNotes)}
    {!mayConfirm && <p>Confirmarla requiere permiso para editar mantenimiento o para registrar o saldar gastos.</p>}
  </PanelDeAccion>
);

interface HoldPanelProps {
  /**
   * Gives the reason for the hold; the technician's words and estimate come from `request`.
   */
  order: MaintenanceOrderView;
  /** The newest ON_HOLD. */
  request: MaintenanceEventView | undefined;
  mayEdit: boolean;
  onAnswer: (decision: 'APPROVED' | 'REJECTED') => void;
}

/**
 * The buttons do not answer the technician yet: they pass the decision up, and the sheet opens the
 * dialog that sends it. Without edit permission the request can still be read. The amount is
 * compared with null, so an estimate of 0 would be shown as well.
 */
export const HoldPanel = ({ order, request, mayEdit, onAnswer }: HoldPanelProps) => (
  <PanelDeAccion
    tono="warning"
    icono={<Hand aria-hidden />}
    titulo={`Pide: ${motivoDeEspera(order.onHoldReason)}`}
    acciones={
      mayEdit && (
        <>
          <Button variant="neutral" size="small" onClick={() => onAnswer('REJECTED')}>
            No aprobar
          </Button>
          <Button size="small" onClick={() => onAnswer('APPROVED')}>
            Aprobar
          </Button>
        </>
      )
    }
  >
    {quoted(request?.body)}
    {request && request.amount !== null && <p>Costo estimado: {formatMoney(request.amount)}</p>}
  </PanelDeAccion>
);

interface AssignmentPanelProps {
  order: MaintenanceOrderView;
  /** The last technician's refusal. */
  declined?: MaintenanceEventView | undefined;
  /** Given while the order still has a technician, who is then replaced. */
  onCancel?: () => void;
}

/** What the change of technician leaves to the gym. */
function replacementText({ providerName, providerUserId, costo }: MaintenanceOrderView): string {
  // Someone with a portal simply stops seeing the order, whereas without one the gym has to pass
  // on the news itself.
  const told = providerUserId
    ? `${providerName} dejará de verla en su portal.`
    : `${providerName} no usa el portal: avísale tú que ya no la atiende.`;
  // The amount can also be null or masked, and then the sentence about it is left out. An agreed
  // cost of 800 reads 'El costo acordado sigue en $800.00.'
  return typeof costo === 'number' ? `${told} El costo acordado sigue en ${formatMoney(costo)}.` : told;
}

/**
 * Serves both a first assignment and a replacement, told apart by whether `onCancel` is given. The
 * choice lives here until it is submitted, and the new technician then shows through the order
 * itself.
 */
export function AssignmentPanel({ order, declined, onCancel }: AssignmentPanelProps) {
  const { data: providers, error } = useMaintenanceProviders();
  const [providerId, setProviderId] = useState('');
  const assigning = useAssignProvider();
  // Leaves out inactive technicians and the one in charge, to whom the order cannot be given
  // again. It is undefined until the list has been read.
  const offered = providers?.filter(({ id, isActive }) => isActive && id !== order.providerId);
  // Looked up among those on offer at each render. If the chosen technician is deactivated
  // meanwhile, the choice empties and the submit button is disabled, even though `providerId`
  // still holds the id.
  const chosen = offered?.find(({ id }) => id === providerId);
  const isReplacing = onCancel !== undefined;

  const choice = useRef<HTMLButtonElement>(null);
  // A replacement opens at the user's request, so the focus goes to the choice. For an order
  // without a technician the panel is there on its own, and taking the focus would interrupt
  // whatever the user is doing.
  useEffect(() => {
    if (isReplacing) choice.current?.focus();
  }, [isReplacing]);

  async function assign(event: FormEvent) {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault();
    if (!chosen) return undefined;
    const { id, name, userId } = chosen;
    try {
      await assigning.mutateAsync({ id: order.id, providerId: id });
    } catch (failure) {
      // Returns before the choice is cleared, so the user can try again with the same technician.
      return toast.error(messageForUser(failure, 'No se pudo asignar'));
    }
    // With a portal the order reaches the technician by itself; without one the toast reminds the
    // gym to tell them.
    if (userId) toast.success(`Asignada a ${name}: le llega a su portal`);
    else toast.success(`Asignada a ${name}`, { description: 'No usa el portal: avísale tú.' });
    // Empties the choice but does not close the panel. In a replacement the sheet does that, once
    // the order comes back with the new technician.
    return setProviderId('');
  }

  // A replacement takes precedence. Otherwise a refusal names who declined, and an order without
  // one gets the plain request to assign it.
  function title(): string {
    if (isReplacing) return 'Asígnala a alguien más';
    return declined
      ? `${nombreDelActor(declined)} no puede atenderla: asígnala a alguien más`
      : 'Asígnale un proveedor';
  }

  return (
    <PanelDeAccion
      tono="warning"
      icono={<UserPlus aria-hidden />}
      titulo={title()}
      acciones={
        // A form, so that Enter goes on from the choice to the button.
        <form noValidate className="flex flex-wrap gap-2" onSubmit={(event) => void assign(event)}>
          <SelectField
            ref={choice}
            aria-label="Proveedor"
            className="w-52"
            value={chosen ? providerId : ''}
            onValueChange={setProviderId}
            disabled={assigning.isPending}
            placeholder={isReplacing && offered?.length === 0 ? 'No hay otro proveedor activo' : 'Elige un proveedor'}
            error={error?.message}
          >
            {offered?.map(({ id, name, userId }) => (
              <SelectItem key={id} value={id}>
                {userId ? `${name} · con portal` : name}
              </SelectItem>
            ))}
          </SelectField>
          {isReplacing && (
            <Button variant="neutral" disabled={assigning.isPending} onClick={onCancel}>
              Cancelar
            </Button>
          )}
          <Button type="submit" disabled={!chosen} isLoading={assigning.isPending}>
            Asignar
          </Button>
        </form>
      }
    >
      {isReplacing ? replacementText(order) : quoted(declined?.body)}
    </PanelDeAccion>
  );
}
