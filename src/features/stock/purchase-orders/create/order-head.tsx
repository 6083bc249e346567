/** To whom the order goes, where it is delivered, how it reaches the supplier and how soon they have to answer. */
import { memo, type ReactNode } from 'react';
import {
  type BranchResponseLimits,
  ETIQUETAS_DE_PRIORIDAD,
  PISTAS_DE_PRIORIDAD,
  PRIORIDADES_DE_ORDEN,
  type PrioridadDeOrden,
  umbralesDeRespuesta,
} from '@/common/rules/orders/priority';
import { duracionCorta } from '@/common/rules/orders/urgency-texts';
import { CANALES_DE_PEDIDO } from '@/common/rules/purchase-orders/order-states';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Badge } from '@/common/ui/display/badge';
import { Field } from '@/common/ui/fields/field';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import type { PurchaseOrderChannel } from '@main/powersync/tables/enums';
import type { ChosenSupplier } from './order-lines';

/**
 * The response limits have to be optional: the order form builds a branch from just an id and a
 * name while the list isn't read.
 */
export type DeliveryBranch = { id: string; name: string } & BranchResponseLimits;

interface OrderHeadProps {
  supplier: ChosenSupplier | null;
  /** The caller chose it. */
  isFixed: boolean;
  /** Undefined until they are read. */
  suppliers: readonly ChosenSupplier[] | undefined;
  /**
   * Only asks for the change. The value shown is still the supplier prop, so the select stays on
   * the old one until the form accepts the new one.
   */
  onSupplier: (id: string) => void;
  branchId: string;
  branches: readonly DeliveryBranch[];
  channel: PurchaseOrderChannel;
  priority: PrioridadDeOrden;
  /**
   * Each control passes just the field it changes, so the receiver has to merge it into the draft
   * and leave the rest alone.
   */
  onChange: (change: { branchId?: string; channel?: PurchaseOrderChannel; priority?: PrioridadDeOrden }) => void;
}

/** Memoized, like its neighbours: a typed quantity changes nothing here. */
export const OrderHead = memo(function OrderHead(props: OrderHeadProps) {
  // Fully controlled: it keeps no state, and each value comes back through the props. The memo
  // only works while the callbacks and lists passed in keep their identity between renders.
  const { supplier, isFixed, suppliers, branchId, branches, channel, priority, onChange } = props;
  // Undefined while no branch is chosen, or when the chosen one isn't in the list; the limits are
  // then worked out without a branch.
  const branch = branches.find(({ id }) => id === branchId);
  // The limit depends on both the branch and the priority, so changing either one updates the time
  // shown in the hint under the priority buttons.
  const { criticalMinutes } = umbralesDeRespuesta(branch)[priority];
  // A length of 0 means the suppliers were read and there are none; undefined means not read yet,
  // and then neither the hint nor the disabled state appears. The branch select is locked only
  // with at most one branch and one already chosen, so a single branch that isn't selected yet can
  // still be picked. PORTAL is disabled for a supplier without a userId, but stays available while
  // no supplier is chosen.
  return (
    <div className="grid grid-cols-2 gap-x-4 lg:grid-cols-[minmax(0,1fr)_minmax(0,1fr)_auto_auto]">
      {supplier && isFixed ? (
        <Group label="Proveedor">
          <p className="flex h-10 min-w-0 items-center gap-2">
            <span className="truncate font-medium" title={supplier.name}>
              {supplier.name}
            </span>
            <Badge>{supplier.userId ? 'Con portal' : 'Sin portal'}</Badge>
          </p>
        </Group>
      ) : (
        <Field
          label="Proveedor"
          mark="required"
          hint={suppliers?.length === 0 && 'Registra antes uno en la pestaña Proveedores'}
        >
          <SelectField
            value={supplier?.id ?? ''}
            onValueChange={props.onSupplier}
            placeholder={suppliers?.length === 0 ? 'No hay proveedores activos' : 'Elige el proveedor'}
            disabled={suppliers?.length === 0}
          >
            {suppliers?.map(({ id, name, userId }) => (
              <SelectItem key={id} value={id}>
                {name}
                {userId && ' · con portal'}
              </SelectItem>
            ))}
          </SelectField>
        </Field>
      )}
      <Field label="Entregar en" mark="required">
        <SelectField
          value={branchId}
          onValueChange={(next) => onChange({ branchId: next })}
          placeholder="Elige la sucursal"
          disabled={branches.length <= 1 && branchId !== ''}
        >
          {branches.map(({ id, name }) => (
            <SelectItem key={id} value={id}>
              {name}
            </SelectItem>
          ))}
        </SelectField>
      </Field>
      <Group label="Cómo le llega">
        <ToggleGroup
          label="Cómo le llega"
          options={(['PORTAL', 'WHATSAPP'] as const).map((key) => ({
            key,
            label: CANALES_DE_PEDIDO[key],
            ...(key === 'PORTAL' &&
              supplier &&
              !supplier.userId && {
                disabled: true,
                title: 'No usa el portal: dale acceso en Inventario → Proveedores',
              }),
          }))}
          isPressed={(key) => key === channel}
          onPress={(next) => onChange({ channel: next })}
        />
      </Group>
      <Group
        label="Prioridad"
        hint={
          <span title={PISTAS_DE_PRIORIDAD[priority]}>Rojo si no lo atiende en {duracionCorta(criticalMinutes)}</span>
        }
      >
        <ToggleGroup
          label="Prioridad"
          options={PRIORIDADES_DE_ORDEN.map((key) => ({ key, label: ETIQUETAS_DE_PRIORIDAD[key] }))}
          isPressed={(key) => key === priority}
          onPress={(next) => onChange({ priority: next })}
        />
      </Group>
    </div>
  );
});

/** Looks like a field, for what no label can point at. */
const Group = ({ label, hint, children }: { label: string; hint?: ReactNode; children: ReactNode }) => (
  <div className="flex min-w-0 flex-col gap-1">
    <span className="text-sm font-medium">{label}</span>
    <div className="flex h-10 items-center">{children}</div>
    <p className="-mt-0.5 mb-1 min-h-4 text-xs text-secondary">{hint}</p>
  </div>
);
