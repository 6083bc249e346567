/** What an order's state asks of the gym. */
import { CircleCheck, Hand, UserPlus } from 'lucide-react';
import { useState } from 'react';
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

const quoted = (text: string | null | undefined) => text?.trim() && `«${text.trim()}»`;

interface ReviewPanelProps {
  order: MaintenanceOrderView;
  mayConfirm: boolean;
  mayReopen: boolean;
  onConfirm: () => void;
  onReopen: () => void;
}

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
  order: MaintenanceOrderView;
  /** The newest ON_HOLD. */
  request: MaintenanceEventView | undefined;
  mayEdit: boolean;
  onAnswer: (decision: 'APPROVED' | 'REJECTED') => void;
}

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
  declined: MaintenanceEventView | undefined;
}

export function AssignmentPanel({ order, declined }: AssignmentPanelProps) {
  const { data: providers = [], error } = useMaintenanceProviders();
  const [providerId, setProviderId] = useState('');
  const assigning = useAssignProvider();
  const active = providers.filter(({ isActive }) => isActive);

  async function assign() {
    try {
      await assigning.mutateAsync({ id: order.id, providerId });
    } catch (failure) {
      return toast.error(messageForUser(failure, 'No se pudo asignar'));
    }
    const chosen = providers.find(({ id }) => id === providerId);
    toast.success(`Asignada a ${chosen?.name ?? 'proveedor'}${chosen?.userId ? ': le llega a su portal' : ''}`);
    return setProviderId('');
  }

  return (
    <PanelDeAccion
      tono="warning"
      icono={<UserPlus aria-hidden />}
      titulo={
        declined ? `${nombreDelActor(declined)} no puede atenderla: asígnala a alguien más` : 'Asígnale un proveedor'
      }
      acciones={
        <>
          <SelectField
            aria-label="Proveedor"
            className="w-52"
            value={providerId}
            onValueChange={setProviderId}
            disabled={assigning.isPending}
            placeholder="Elige un proveedor"
            error={error?.message}
          >
            {active.map(({ id, name, userId }) => (
              <SelectItem key={id} value={id}>
                {userId ? `${name} · con portal` : name}
              </SelectItem>
            ))}
          </SelectField>
          <Button disabled={!providerId} isLoading={assigning.isPending} onClick={() => void assign()}>
            Asignar
          </Button>
        </>
      }
    >
      {quoted(declined?.body)}
    </PanelDeAccion>
  );
}
