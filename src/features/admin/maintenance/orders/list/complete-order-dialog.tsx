/** Closes an order by hand, for a technician who doesn't use the portal. With a cost it also leaves an expense to pay. */
import { useWatch } from 'react-hook-form';
import { z } from 'zod';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useTodayDateString } from '@/common/clock/use-today';
import { addDaysToDay } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import { type Cents, centsOrNull, fromCents } from '@/common/money/cents';
import { formatMoney, isMaskedAmount } from '@/common/money/money-display';
import { isOpenOrder } from '@/common/rules/orders/maintenance-orders';
import { LONGEST_MESSAGE } from '@/common/rules/orders/message-limits';
import { toast } from '@/common/ui/feedback/toast';
import { MoneyInput } from '@/common/ui/fields/money-input';
import { Textarea } from '@/common/ui/fields/textarea';
import { FormField } from '@/common/ui/forms/form';
import { FormDialog } from '@/common/ui/forms/form-dialog';
import { useZodForm } from '@/common/ui/forms/use-zod-form';
import { LONGEST_INTERVAL } from '../../equipment/due-status';
import { useEquipmentById } from '../../equipment/equipment';
import type { MaintenanceOrderView } from '../../public/orders';
import { useAdvanceOrder, useCloseWithExpense } from '../records/order-changes';
import { AYUDA_DE_TEXTO_LIBRE } from '../records/order-texts';

/**
 * `z.custom` without a check accepts whatever it gets, so the type of the cost rests on the money
 * field and on the initial value. Notes are trimmed here, which is why `complete` can treat blanks
 * as none.
 */
const schema = z.object({ notes: z.string().trim(), cost: z.custom<Cents | null>() });

interface CompleteOrderDialogProps {
  order: MaintenanceOrderView;
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * Without an amount it explains when to leave the field empty. With one it tells whether closing
 * will also create the expense, which depends on the viewer's rights.
 */
function costHint(isCounting: boolean, registers: boolean): string {
  if (!isCounting) return 'Déjalo vacío si no hubo costo o si la factura se captura aparte.';
  return registers
    ? 'Se registrará como un gasto de Mantenimiento, pendiente de aprobación.'
    : 'El costo queda en la orden; el gasto lo registra quien cierra órdenes con su costo por pagar.';
}

export function CompleteOrderDialog({ order, open, onOpenChange }: CompleteOrderDialogProps) {
  // Decides which of the two ways of closing is used. The user needs all of it together, the
  // access, the module and the level, before a cost turns into an expense.
  const registers = usePermissionGuard({
    access: 'resources.maintenance.orders.pay_later',
    module: 'expenses',
    permissionLevel: 'create',
  }).hasAccess;
  const showsFigure = useFigure('resources.maintenance.orders.costs') === 'show';
  const holdsCosts = usePermissionGuard({ module: 'maintenance_costs', permissionLevel: 'read' }).hasAccess;
  // Both are needed: the permission to read costs and a figure that is not hidden on this screen.
  const seesCosts = holdsCosts && showsFigure;
  const advancing = useAdvanceOrder();
  const closing = useCloseWithExpense();

  const today = useTodayDateString();
  // Equipment that hasn't loaded or has no interval counts as 0, and a longer interval is cut to
  // LONGEST_INTERVAL before it is added to the day.
  const interval = Math.min(useEquipmentById(order.equipmentId).data?.maintenanceIntervalDays ?? 0, LONGEST_INTERVAL);
  // Gives `false` when the interval is 0, and the description and the toast then name no day. With
  // an interval of 30 and today 1 March, the day shown is 31 March.
  const nextDay =
    interval > 0 && formatDayLocale(addDaysToDay(today, interval), { day: 'numeric', month: 'long', year: 'numeric' });

  // A hidden or masked cost becomes null, so the field starts empty and the hint doesn't mention
  // an estimate that the viewer may not see.
  const estimate = showsFigure && !isMaskedAmount(order.costo) ? order.costo : null;
  const form = useZodForm(schema, { notes: '', cost: centsOrNull(estimate) });
  const cents = useWatch({ control: form.control, name: 'cost' });
  // Someone who may register the expense can type a cost even without the right to see costs. In
  // that case the field may start empty although the order has an estimate.
  const showsCost = seesCosts || registers;

  // Closes the order by one of two routes. A cost from someone who may leave it to pay goes
  // through `useCloseWithExpense`; otherwise the order is just moved to COMPLETED.
  async function complete({ notes, cost }: z.output<typeof schema>) {
    const resolutionNotes = notes || null;
    // A cost of zero counts as no cost, so it never leads to an expense.
    const amount = showsCost && cost ? fromCents(cost) : null;
    const paysLater = registers && amount !== null;
    if (paysLater) {
      const { equipmentName, equipmentBranchId: branchId, providerName } = order;
      // The mutation takes a list of orders; this dialog always gives it exactly one.
      const targets = [{ orderId: order.id, equipmentName: equipmentName ?? 'Equipo', branchId }];
      await closing.mutateAsync({ targets, amount, resolutionNotes, providerName });
    } else {
      // The key `cost` is present only for a viewer who sees costs, and then an emptied field is
      // sent as null. For anyone else it is left out, so that a blank field doesn't pass for a
      // decision about a cost they couldn't see.
      const extra = { resolutionNotes, ...(seesCosts && { cost: amount }) };
      await advancing.mutateAsync({ id: order.id, status: 'COMPLETED', extra });
    }
    // Reached only after the awaited change has succeeded. A failure leaves `complete` by its
    // error and no success is announced.
    const done = paysLater ? 'Mantenimiento registrado y gasto asentado' : 'Mantenimiento registrado';
    toast.success(nextDay ? `${done} · próximo el ${nextDay}` : done);
  }

  return (
    <FormDialog
      form={form}
      open={open}
      onOpenChange={onOpenChange}
      size="narrow"
      title="Completar mantenimiento"
      description={
        nextDay
          ? `Al cerrarla, el próximo mantenimiento queda para el ${nextDay}.`
          : 'Al cerrarla, el reloj del próximo mantenimiento arranca desde hoy.'
      }
      submitLabel="Completar"
      // Its own completion shows in the order before the dialog has closed.
      disabledReason={!form.isBusy && open && !isOpenOrder(order) && 'Esta orden ya está cerrada.'}
      onSubmit={complete}
    >
      <FormField control={form.control} name="notes" label="¿Qué se hizo?" hint={AYUDA_DE_TEXTO_LIBRE}>
        {(field) => (
          <Textarea
            {...field}
            rows={3}
            maxLength={LONGEST_MESSAGE}
            placeholder="Se cambió la banda y se lubricó el motor"
          />
        )}
      </FormField>
      {showsCost && (
        <FormField
          control={form.control}
          name="cost"
          label="Costo (opcional)"
          hint={`${estimate === null ? '' : `Estimado al solicitar: ${formatMoney(estimate)}. `}${costHint(Boolean(cents), registers)}`}
        >
          {(field) => <MoneyInput {...field} placeholder="1250.00" />}
        </FormField>
      )}
    </FormDialog>
  );
}
