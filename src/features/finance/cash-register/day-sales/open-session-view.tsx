/** The open cash session: its figures, the expenses that are due, and its sales with what can be done about them. */
import { useQueryClient } from '@tanstack/react-query';
import { Eye, EyeOff, Lock, LockOpen, Receipt, RotateCw } from 'lucide-react';
import { useState } from 'react';
import { usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useNoSaleReason } from '@/common/access-guards/use-no-sale-reason';
import { unwrapRead } from '@/common/async/read';
import { renewCashSessions } from '@/common/cash-session-queries';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatTime } from '@/common/days/date-texts';
import { compareCents, toCents } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { useAuthStore } from '@/common/session/session';
import { factOf, labelOf } from '@/common/text/codes';
import { TabCount, Tabs, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { onFirstClick } from '@/common/ui/double-clicks';
import { toast } from '@/common/ui/feedback/toast';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { PettyCashExpenseDialog } from '@/features/finance/expenses/public/petty-cash-expense-dialog';
import { type CashRegisterSession, colleagueOf, ownerNameOf } from '@/features/sales/drawer/public/cash-sessions';
import { elapsedText } from '@/features/sales/drawer/public/elapsed-text';
import { useCashSessionDaySummary } from '@/features/sales/drawer/public/use-cash-day-summary';
import { useCashRegisterSessions } from '@/features/sales/drawer/public/use-cash-sessions';
import {
  type PaymentHistoryEntry,
  type SaleListEntry,
  type SaleWithDetails,
  useSessionSales,
  useUnpaidSales,
} from '@/features/sales/records/public/use-sales';
import type { SaleStatus } from '@main/powersync/tables/enums';
import { type PayableSale, RecordPaymentDialog } from '../public/record-payment-dialog';
import { SaleDetailDialog } from '../public/sale-detail-dialog';
import { SalesQueryDataTable, type SalesTableAction } from '../public/sales-query-data-table';
import { CancelSaleDialog } from './cancel-sale-dialog';
import { CutFiguresPanel } from './cut-figures-panel';
import { DaySalesScheduledExpenses } from './day-sales-scheduled-expenses';
import { isCancelled } from './find-sales';
import { OpenCashSessionDialog } from './open-cash-session-dialog';

/**
 * Shared by the table and the detail dialog, so that both show or mask amounts by the same
 * permission.
 */
const SALE_AMOUNTS = 'sales.day_sales.sale_amounts';

/**
 * The key order is the order of the tabs, since statesOf walks it with Object.entries. The Record
 * type makes the compiler ask for a label whenever SaleStatus gains a member.
 */
const STATES: Readonly<Record<SaleStatus, string>> = {
  COMPLETED: 'Completadas',
  PENDING: 'Pendientes',
  CANCELLED: 'Canceladas',
};

/** The tabs: of the sales in a state that is unknown here, each such state has its own. */
const statesOf = (sales: readonly SaleListEntry[]): [state: string, label: string][] =>
  Object.entries({ ...STATES, ...Object.fromEntries(sales.map(({ status }) => [status, labelOf(STATES, status)])) });

/**
 * Only the fields that a row of the table and the dialog's full sale have in common, because both
 * the row menu and the detail dialog lead to takePayment.
 */
type Target = Pick<
  SaleListEntry | SaleWithDetails,
  'id' | 'status' | 'total' | 'paidAmount' | 'remainingAmount' | 'paymentStatus'
>;

/** Null where no payment can be taken, after saying why. */
function payableOf(sale: Target): PayableSale | null {
  // The cancelled check comes first, so that a cancelled sale with masked amounts is refused for
  // its cancellation and not for a lack of permission. The typeof checks then narrow the amounts
  // to numbers: a masked one fails them, while a plain 0 passes.
  const { id, total, paidAmount, remainingAmount, paymentStatus } = sale;
  if (isCancelled(sale)) toast.error('No puedes abonar a una venta anulada');
  else if (typeof total !== 'number' || typeof paidAmount !== 'number' || typeof remainingAmount !== 'number')
    toast.error('No puedes abonar a esta venta', {
      description: 'La cobró otra persona y no tienes permiso para ver sus importes.',
    });
  else return { id, total, paidAmount, remainingAmount, paymentStatus };
  return null;
}

/**
 * Names the drawer's owner only once the viewer is known and is somebody else. Until the session
 * store has a user, the text leaves the owner out.
 */
function useSubtitle(session: CashRegisterSession): string {
  const { openedAt, userId } = session;
  const zone = useGymTimeZone();
  // A tick each 60,000 ms renders the view again, which keeps the elapsed time moving while
  // nothing else changes.
  const now = useClockTick(60_000);
  const viewerId = useAuthStore((state) => state.user?.id);
  const owner = viewerId && viewerId !== userId ? ` · corte de ${ownerNameOf(session)}` : '';
  return `Abierto ${formatTime(openedAt, zone)} · ${elapsedText(openedAt, null, now)}${owner}`;
}

/**
 * Two drawers are in play here. `session` is the one that the figures, payments, expenses and
 * closing belong to; `shownDrawer` only decides whose sales the table lists. Picking a colleague's
 * drawer in the selector must not redirect any money, so the dialogs keep getting `session`.
 */
export function OpenSessionView({ session, onClose }: { session: CashRegisterSession; onClose: () => void }) {
  // Starts covered on each mount. The toggle is the only thing that changes it, so where
  // hidesFigures removes that button the panel gets isVisible false throughout.
  const [isCovered, setCovered] = useState(true);
  const [isRefreshing, setRefreshing] = useState(false);
  const cache = useQueryClient();
  // A plain string and not a SaleStatus, because statesOf also makes tabs for states that STATES
  // doesn't list.
  const [chosenStatus, setStatus] = useState<string>('COMPLETED');
  // Kept apart from isShown: closing the dialog sets only the flag, so the dialog still has its
  // saleId while it goes away.
  const [shownId, setShownId] = useState<string | null>(null);
  const [isShown, setShown] = useState(false);
  // Holding a sale is what opens the payment dialog. It is mounted only while this is set, so each
  // payment starts with fresh dialog state.
  const [payable, setPayable] = useState<PayableSale | null>(null);
  const [cancelled, setCancelled] = useState<SaleListEntry | null>(null);
  const [isSpending, setSpending] = useState(false);
  const [isOpening, setOpening] = useState(false);
  // Null until the user picks a drawer in the selector; shownDrawer is then the session itself.
  const [chosenId, setChosenId] = useState<string | null>(null);
  const navigate = useAppNavigate();
  const noSaleReason = useNoSaleReason();
  // May be undefined. The dialogs for taking a payment and for opening a drawer need the id of who
  // does it, so they aren't rendered without one.
  const userId = useAuthStore(({ user }) => user?.id);
  const hidesFigures = useFigure('sales.day_sales.cut_figures') === 'hide';
  const figures = useCashSessionDaySummary(session.id);
  // Unpaid sales are read for the whole branch, not for one drawer. That is why the pending tab
  // ignores shownDrawer and hides the selector.
  const unpaid = useUnpaidSales(session.branchId);
  // Undefined until the read has data; meanwhile shownDrawer falls back to the session and the
  // selector stays away. At most 50 open drawers of the branch are asked for.
  const drawers = unwrapRead(
    useCashRegisterSessions({ branchId: session.branchId, status: 'OPEN', pageSize: 50 }),
  ).data;
  // The chosen one may have been closed meanwhile.
  const shownDrawer = drawers?.find(({ id }) => id === chosenId) ?? session;
  // False for a colleague's drawer and also while userId is unknown, which is why the button for
  // opening a drawer checks userId as well.
  const isOwn = session.userId === userId;
  const states = statesOf(useSessionSales(shownDrawer.id).data ?? []);
  // An extra tab lasts only as long as the shown drawer has a sale in that state. When it goes, or
  // another drawer is picked, the view falls back to the completed sales, but chosenStatus is
  // kept, so the choice returns with its tab.
  const status = states.some(([state]) => state === chosenStatus) ? chosenStatus : 'COMPLETED';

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
  // Closes the detail first, so that the payment dialog doesn't open on top of it. When payableOf
  // refuses the sale it returns null, and that leaves the payment dialog closed.
  const takePayment = (sale: Target) => {
    setShown(false);
    setPayable(payableOf(sale));
  };
  // Everything other than the two named actions opens the detail, so a new SalesTableAction needs
  // its own branch before the last one.
  const onMenuAction = (action: SalesTableAction, sale: SaleListEntry) => {
    if (action === 'cancel') setCancelled(sale);
    else if (action === 'recordPayment') takePayment(sale);
    else {
      setShownId(sale.id);
      setShown(true);
    }
  };

  // The server takes the cash out of the own drawer, and only without one out of that which it was paid into.
  const cashNoteOf = (payment: PaymentHistoryEntry | undefined) => {
    // Without a payment the amount is 0, so a drawer holding 0 or more isn't reported as lacking.
    // With a payment of 300 and 120 expected in the viewer's own drawer, the note says that the
    // drawer doesn't have the 300 in cash.
    const cash = payment?.amount ?? 0;
    // Undefined for a colleague's drawer or before the figures are read; the shortage is then left
    // unsaid and not guessed.
    const held = isOwn ? figures.data?.cashDrawer.expectedCash : undefined;
    // Compared in whole cents, so that rounding in decimal fractions can't report a shortage where
    // the amounts are equal.
    const isLacking = held !== undefined && compareCents(toCents(cash), toCents(held)) > 0;
    const lack = isLacking && `Tu corte no tiene ${formatMoney(cash)} en efectivo.`;
    // The pending tab lists sales of the whole branch, so no drawer can be presumed for them. In
    // the other tabs the sales listed are those of shownDrawer.
    const soldInto = status === 'PENDING' ? undefined : shownDrawer;
    // A payment names its own drawer, which wins over the one shown. `drawers` holds open ones
    // only, so a payment into a closed drawer finds nothing here.
    const paidInto = payment ? drawers?.find(({ id }) => id === payment.sessionId) : soldInto;
    // With no open drawer found, or the viewer's own, there is no colleague to name and only a
    // shortage is worth telling. `lack` is false when there is none, hence the null.
    if (!paidInto || paidInto.userId === userId) return lack || null;
    const owner = ownerNameOf(paidInto);
    // From here on the drawer paid into is a colleague's. Without an own drawer the cash leaves
    // that one, so a shortage in the viewer's drawer has no part in the note.
    if (!isOwn) return `No tienes un corte abierto: si devuelves efectivo, sale del corte de ${owner}.`;
    return lack
      ? `${lack} Si lo devuelve ${owner}, cierra antes el tuyo: sólo así sale del suyo.`
      : `Si devuelves efectivo, sale de tu corte y no del corte de ${owner}.`;
  };

  // The figures cover `session` alone, so their count would be wrong beside another drawer's
  // sales; 0 stands for not showing one.
  const completed = shownDrawer.id === session.id ? figures.data?.salesStats.completed.count : 0;
  // A count of 0 or undefined draws no badge, since the tab tests it with Boolean. Cancelled sales
  // therefore never carry one, and pending ones count the whole branch, as their list does.
  const counts = { COMPLETED: completed, PENDING: unpaid.data?.length, CANCELLED: 0 };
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
                  onClick: onFirstClick(() => setCovered(!isCovered)),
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
          // A colleague's drawer is shown to whoever has none.
          ...(userId && !isOwn
            ? [
                {
                  label: 'Abrir Corte de Caja',
                  icon: <LockOpen aria-hidden />,
                  variant: 'neutral' as const,
                  access: 'sales.day_sales.open_session' as const,
                  onClick: () => setOpening(true),
                },
              ]
            : []),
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
        {...(status === 'PENDING' ? { unpaidIn: session.branchId } : { sessionId: shownDrawer.id, status })}
        amountsFigure={SALE_AMOUNTS}
        onMenuAction={onMenuAction}
        canCancel={mayCancel}
        canRecordPayment={mayTakePayment}
        filterTabs={
          <Tabs value={status} onValueChange={setStatus} className="flex">
            <TabsList aria-label="Ventas">
              {states.map(([value, label]) => (
                <TabsTrigger key={value} value={value}>
                  {label}
                  {Boolean(factOf(counts, value)) && <TabCount>{factOf(counts, value)!}</TabCount>}
                </TabsTrigger>
              ))}
            </TabsList>
          </Tabs>
        }
        extraButtons={
          status !== 'PENDING' &&
          drawers &&
          drawers.length > 1 && (
            <SelectField aria-label="Corte" value={shownDrawer.id} onValueChange={setChosenId} className="w-44">
              {drawers.map((drawer) => (
                <SelectItem key={drawer.id} value={drawer.id}>
                  {drawer.userId === userId ? 'Mi corte' : `Corte de ${ownerNameOf(drawer)}`}
                </SelectItem>
              ))}
            </SelectField>
          )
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
          drawerOwner={colleagueOf(session, userId)}
          receivedById={userId}
        />
      )}
      {userId && (
        <OpenCashSessionDialog
          open={isOpening}
          onOpenChange={setOpening}
          userId={userId}
          branchId={session.branchId}
          onSuccess={() => noSaleReason || navigate(ROUTES.SALES.LIST)}
        />
      )}
      <CancelSaleDialog sale={cancelled} cashNoteOf={cashNoteOf} onClose={() => setCancelled(null)} />
      <PettyCashExpenseDialog
        open={isSpending}
        onOpenChange={setSpending}
        sessionId={session.id}
        drawerOwner={colleagueOf(session, userId)}
        branchId={session.branchId}
        availableCash={figures.data?.cashDrawer.expectedCash ?? null}
        retryCash={figures.error && figures.refetch}
        onSuccess={() => toast.success('Egreso registrado exitosamente')}
      />
    </Page>
  );
}
