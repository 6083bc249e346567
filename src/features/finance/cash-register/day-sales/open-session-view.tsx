/** The open cash session: its figures, the expenses that are due, and its sales with what can be done about them. */
import { useQueryClient } from '@tanstack/react-query';
import { Eye, EyeOff, Lock, Receipt, RotateCw } from 'lucide-react';
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { renewCashSessions } from '@/common/cash-session-queries';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatTime } from '@/common/days/date-texts';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { useAuthStore } from '@/common/session/session';
import { TabCount, Tabs, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { toast } from '@/common/ui/feedback/toast';
import { PettyCashExpenseDialog } from '@/features/finance/expenses/public/petty-cash-expense-dialog';
import type { CashRegisterSession } from '@/features/sales/drawer/public/cash-sessions';
import { useCashSessionDaySummary } from '@/features/sales/drawer/public/use-cash-day-summary';
import type { SaleListEntry, SaleWithDetails } from '@/features/sales/records/public/use-sales';
import { type PayableSale, RecordPaymentDialog } from '../public/record-payment-dialog';
import { SaleDetailDialog } from '../public/sale-detail-dialog';
import { SalesQueryDataTable, type SalesTableAction } from '../public/sales-query-data-table';
import { CancelSaleDialog } from './cancel-sale-dialog';
import { CutFiguresPanel } from './cut-figures-panel';
import { DaySalesScheduledExpenses } from './day-sales-scheduled-expenses';
import { elapsedText } from './elapsed-text';
import { isCancelled } from './find-sales';

const SALE_AMOUNTS = 'sales.day_sales.sale_amounts';

const STATES = [
  ['COMPLETED', 'Completadas'],
  ['PENDING', 'Pendientes'],
  ['CANCELLED', 'Canceladas'],
] as const;

type Target = Pick<
  SaleListEntry | SaleWithDetails,
  'id' | 'status' | 'total' | 'paidAmount' | 'remainingAmount' | 'paymentStatus'
>;

/** Null where no payment can be taken, after saying why. */
function payableOf(sale: Target): PayableSale | null {
  const { id, total, paidAmount, remainingAmount, paymentStatus } = sale;
  if (isCancelled(sale)) toast.error('No puedes abonar a una venta anulada');
  else if (typeof total !== 'number' || typeof paidAmount !== 'number' || typeof remainingAmount !== 'number')
    toast.error('No puedes abonar a esta venta', {
      description: 'La cobró otra persona y no tienes permiso para ver sus importes.',
    });
  else return { id, total, paidAmount, remainingAmount, paymentStatus };
  return null;
}

function useSubtitle({ openedAt, userId, user }: CashRegisterSession): string {
  const zone = useGymTimeZone();
  const now = useClockTick(60_000);
  const viewerId = useAuthStore((state) => state.user?.id);
  const owner = viewerId && viewerId !== userId ? ` · corte de ${user?.name?.trim() || 'otra persona'}` : '';
  return `Abierto ${formatTime(openedAt, zone)} · ${elapsedText(openedAt, null, now)}${owner}`;
}

export function OpenSessionView({ session, onClose }: { session: CashRegisterSession; onClose: () => void }) {
  const [isCovered, setCovered] = useState(true);
  const [isRefreshing, setRefreshing] = useState(false);
  const cache = useQueryClient();
  const [status, setStatus] = useState<(typeof STATES)[number][0]>('COMPLETED');
  const [shownId, setShownId] = useState<string | null>(null);
  const [isShown, setShown] = useState(false);
  const [payable, setPayable] = useState<PayableSale | null>(null);
  const [cancelled, setCancelled] = useState<SaleListEntry | null>(null);
  const [isSpending, setSpending] = useState(false);
  const userId = useAuthStore(({ user }) => user?.id);
  const hidesFigures = useFigure('sales.day_sales.cut_figures') === 'hide';
  const figures = useCashSessionDaySummary(session.id);

  const mayCancel = usePermissionGuard({
    access: 'sales.day_sales.cancel_sale',
    accion: 'anularVenta',
    module: 'pos',
    permissionLevel: 'update',
  }).hasAccess;
  const mayTakePayment = usePermissionGuard({
    access: 'sales.day_sales.record_payment',
    accion: 'registrarAbono',
    module: 'pos',
    permissionLevel: 'create',
  }).hasAccess;

  const refresh = async () => {
    setRefreshing(true);
    await renewCashSessions(cache);
    setRefreshing(false);
    toast.success('Datos actualizados');
  };
  const takePayment = (sale: Target) => {
    setShown(false);
    setPayable(payableOf(sale));
  };
  const onMenuAction = (action: SalesTableAction, sale: SaleListEntry) => {
    if (action === 'cancel') setCancelled(sale);
    else if (action === 'recordPayment') takePayment(sale);
    else {
      setShownId(sale.id);
      setShown(true);
    }
  };

  const { completed, pending, partial } = figures.data?.salesStats ?? {};
  const counts = { COMPLETED: completed?.count, PENDING: pending && pending.count + partial!.count, CANCELLED: 0 };
  return (
    <Page fill>
      <PageHeader
        title="Ventas del Corte"
        subtitle={useSubtitle(session)}
        badges={[{ label: 'Activo', color: 'emerald', pulse: true }]}
        showDate
        actions={[
          ...(hidesFigures
            ? []
            : [
                {
                  label: isCovered ? 'Mostrar' : 'Ocultar',
                  tooltip: isCovered ? 'Mostrar indicadores' : 'Ocultar indicadores',
                  icon: isCovered ? <Eye aria-hidden /> : <EyeOff aria-hidden />,
                  variant: 'neutral' as const,
                  onClick: () => setCovered(!isCovered),
                },
              ]),
          {
            label: isRefreshing ? '...' : 'Actualizar',
            icon: <RotateCw aria-hidden className={isRefreshing ? 'animate-spin' : undefined} />,
            variant: 'neutral',
            // As wide with either label, so that the buttons beside it don't move.
            className: 'w-28',
            disabledReason: isRefreshing && 'Actualizando',
            onClick: refresh,
          },
          {
            label: 'Egreso',
            icon: <Receipt aria-hidden />,
            variant: 'neutral',
            access: 'sales.day_sales.petty_cash' as const,
            onClick: () => setSpending(true),
          },
          {
            label: 'Cerrar Corte',
            icon: <Lock aria-hidden />,
            access: 'sales.day_sales.close_session' as const,
            onClick: onClose,
          },
        ]}
      />
      <CutFiguresPanel read={figures} isVisible={!isCovered} />
      <DaySalesScheduledExpenses branchId={session.branchId} />
      <SalesQueryDataTable
        sessionId={session.id}
        status={status}
        amountsFigure={SALE_AMOUNTS}
        onMenuAction={onMenuAction}
        canCancel={mayCancel}
        canRecordPayment={mayTakePayment}
        filterTabs={
          <Tabs value={status} onValueChange={setStatus} className="flex">
            <TabsList aria-label="Ventas">
              {STATES.map(([value, label]) => (
                <TabsTrigger key={value} value={value}>
                  {label}
                  {Boolean(counts[value]) && <TabCount>{counts[value]!}</TabCount>}
                </TabsTrigger>
              ))}
            </TabsList>
          </Tabs>
        }
      />
      <SaleDetailDialog
        open={isShown}
        onOpenChange={setShown}
        saleId={shownId}
        amountsFigure={SALE_AMOUNTS}
        reprintAccess="sales.day_sales.reprint"
        onRecordPayment={mayTakePayment ? takePayment : undefined}
      />
      {payable && userId && (
        <RecordPaymentDialog
          open
          onOpenChange={() => setPayable(null)}
          sale={payable}
          sessionId={session.id}
          receivedById={userId}
        />
      )}
      <CancelSaleDialog sale={cancelled} onClose={() => setCancelled(null)} />
      <PettyCashExpenseDialog
        open={isSpending}
        onOpenChange={setSpending}
        sessionId={session.id}
        branchId={session.branchId}
        availableCash={figures.data?.cashDrawer.expectedCash ?? null}
        retryCash={figures.error && figures.refetch}
        onSuccess={() => toast.success('Egreso registrado exitosamente')}
      />
    </Page>
  );
}
