/** The payment of finished work while it is captured: amount, form of payment, drawer, and what is in the way. */
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { ActionError } from '@/common/async/action-error';
import { pesosOrNull } from '@/common/money/cents';
import { refusalWhileUnsent } from '@/features/finance/expenses/public/unsent-changes';
import { estadoDelEfectivo, useEfectivoDelCajon } from '@/features/sales/drawer/public/drawer-sufficiency';
import { useOrdersCobro } from '../../maintenance-portal';
import { menorDelPar, parDeCostos } from '../../public/maintenance-costs';
import type { MaintenanceOrderView } from '../../public/orders';
import {
  bloqueoDelPago,
  type FormaDePago,
  formaDePagoInicial,
  formasDePagoPermitidas,
  type LugarDePago,
} from './payment-rules';
import { useSuggestedAmount } from './use-suggested-amount';

const REGISTERS = {
  mantenimiento: 'resources.maintenance.orders.pay_later',
  recepcion: 'reception.expenses.review_maintenance',
} as const;

/** A step on the server would overtake what this computer has still to send. */
export async function requireSent(orderIds: readonly string[], payment: FormaDePago): Promise<void> {
  const refusal = await refusalWhileUnsent(orderIds, { drawers: payment === 'CASH' });
  if (refusal) throw new ActionError(refusal.error.message);
}

/** Who may leave the cost as a pending expense, and who may pay it from the drawer. */
export function useDerechosDePago(desde: LugarDePago) {
  const puedeRegistrar = usePermissionGuard({
    access: REGISTERS[desde],
    module: 'expenses',
    permissionLevel: 'create',
  }).hasAccess;
  const puedePagar = usePermissionGuard({
    accion: 'pagarMantenimiento',
    module: 'expenses',
    permissionLevel: 'update',
  }).hasAccess;
  return { puedeRegistrar, puedePagar };
}

/** `open`: the server is only asked while the dialog is. */
export function useWorkPayment(order: MaintenanceOrderView, desde: LugarDePago, open: boolean) {
  const rights = useDerechosDePago(desde);
  const puedeSinGasto = usePermissionGuard({ module: 'maintenance', permissionLevel: 'update' }).hasAccess;
  const seesCosts = usePermissionGuard({ module: 'maintenance_costs', permissionLevel: 'read' }).hasAccess;
  const formas = formasDePagoPermitidas({ ...rights, puedeSinGasto }, desde);

  const own = parDeCostos(order);
  // The server tells it only to those who register or pay the expense.
  const [cobro] = useOrdersCobro(own ? [] : [order.id], open && (rights.puedeRegistrar || rights.puedePagar));
  const costs = own ?? cobro?.data ?? null;
  const isAsking = !own && Boolean(cobro?.isLoading);
  const [cents, setCents] = useSuggestedAmount(costs && menorDelPar(costs));
  const importe = pesosOrNull(cents);

  const cajon = useEfectivoDelCajon();
  const efectivo = estadoDelEfectivo(cajon, importe);
  const [choice, setChoice] = useState<FormaDePago | null>(null);
  const initial = formaDePagoInicial(formas, desde === 'recepcion' ? 'CASH' : 'PENDING', efectivo);
  // Kept from here on: what the drawer holds later must not change how somebody is paid.
  const isDrawerKnown = !cajon.isLoading && efectivo.estado !== 'consultando';
  if (choice === null && initial !== null && !isAsking && isDrawerKnown) setChoice(initial);
  const forma = choice !== null && formas.includes(choice) ? choice : initial;

  // Also while an answer is missing: the drawer may already lack this very amount.
  const [isUnanswered, setUnanswered] = useState(false);
  const isDrawerShort = efectivo.estado === 'no-alcanza' && isUnanswered;
  const showsAmount = seesCosts || (forma !== null && forma !== 'NONE');
  return {
    formas,
    forma,
    setForma: setChoice,
    costs,
    isAsking,
    costsError: own ? null : (cobro?.error ?? null),
    cents: showsAmount ? cents : null,
    setCents,
    showsAmount,
    cajon,
    efectivo,
    bloqueo: isDrawerShort ? null : bloqueoDelPago(forma, importe, efectivo),
    noteUnanswered: () => setUnanswered(true),
  };
}
