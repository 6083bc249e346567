/** The cut of one session, as it was when it was chosen, with its sales as they are now. */
import { CircleCheck, Clock } from 'lucide-react';
import { useState } from 'react';
import { useClockTick } from '@/common/clock/use-clock-tick';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatMoney } from '@/common/money/money-display';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Status } from '@/common/ui/display/status';
import { Alert } from '@/common/ui/feedback/alert';
import {
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@/common/ui/overlays/dialog';
import type { CashSessionRangeRow } from '@/features/finance/cash-register/public/cash-range-summary';
import { SaleDetailDialog } from '@/features/finance/cash-register/public/sale-detail-dialog';
import { SalesQueryDataTable } from '@/features/finance/cash-register/public/sales-query-data-table';
import { StatTile } from '../parts/stat-tile';
import { Cell } from './cash-session-card';
import { clockText, durationText, instantText, signedMoney, statusStyleOf } from './session-texts';

/**
 * One key serves both the sales table and the sale dialog, so the amounts in the two stay under
 * the same figure setting.
 */
const AMOUNTS = 'finance.cash_cut.amounts';
/**
 * Closes both late-movement warnings, which tell the reader that the signed figures stay as they
 * were.
 */
const UNCHANGED = 'No cambia el corte que se firmó.';

interface CashSessionDetailDialogProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * Null means that no session has been chosen yet. It is separate from `open`, so a caller can
   * close the dialog and still pass the session.
   */
  session: CashSessionRangeRow | null;
}

/**
 * Everything inside is drawn from the row it receives, except the sales, which are looked up by
 * the session's id. The heading and the footer stay outside the scrolling block, so the status and
 * the close button remain in view while a long body scrolls.
 */
export function CashSessionDetailDialog({ open, onOpenChange, session }: CashSessionDetailDialogProps) {
  // The early return breaks no rule of hooks, because this component calls none: the clock and the
  // tab state live in the children, which mount only once there is a session. A hook added here
  // must go above this line.
  if (!session) return null;
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent size="extraWide">
        <SessionHeading session={session} />
        <div className="-mx-6 -mb-4 flex min-h-0 flex-col gap-4 overflow-y-auto px-6 pb-4 *:shrink-0">
          <DrawerFigures session={session} />
          <SessionSales sessionId={session.id} />
        </div>
        <DialogFooter>
          <DialogCancel>Cerrar</DialogCancel>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Opening and closing times are worded in the gym's time zone, not the browser's. A session with
 * no `closedAt` shows "Sin cerrar" in place of a time, and its duration keeps growing.
 */
function SessionHeading({ session }: { session: CashSessionRangeRow }) {
  const zone = useGymTimeZone();
  // Rerenders the heading each minute so that an open session's duration advances. `durationText`
  // drops the seconds, so a faster tick would change nothing on screen. For a closed session `now`
  // has no effect.
  const now = useClockTick(60_000);
  const { openedAt, closedAt, userName } = session;
  const { label, tone } = statusStyleOf(session.status);
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-8 gap-y-3 pr-10">
      <DialogHeader>
        <div className="flex items-center gap-3">
          <DialogTitle>Detalle del Corte</DialogTitle>
          <Status tone={tone} tinted>
            {label}
          </Status>
        </div>
        <DialogDescription>{instantText(openedAt, { dateStyle: 'long' }, zone)}</DialogDescription>
      </DialogHeader>
      <dl className="flex flex-wrap gap-x-8 gap-y-2 tabular-nums">
        <Cell name="Apertura">{clockText(openedAt, '2-digit', zone)}</Cell>
        <Cell name="Cierre">
          {closedAt ? clockText(closedAt, '2-digit', zone) : <span className="text-warning">Sin cerrar</span>}
        </Cell>
        <Cell name="Usuario">{userName}</Cell>
        <Cell name="Duración">{durationText(session, now)}</Cell>
      </dl>
    </div>
  );
}

/**
 * The figures are read from the row as they are; nothing is added up here. The tile for other cash
 * received appears only when it isn't 0, which is why the wide layout uses automatic columns: it
 * fits five tiles or six without a gap.
 */
function DrawerFigures({ session }: { session: CashSessionRangeRow }) {
  const { openingBalance, cashIn, expectedCash, actualCash } = session.cashDrawer;
  // Money that moved after the signature is kept out of the tiles and told in warnings, one for
  // each direction. With 200 in and 0 out, only the first warning appears.
  const { inflowsAfterSignature, outflowsAfterSignature } = session.cashDrawer;
  return (
    <>
      <div className="grid grid-cols-3 gap-3 lg:auto-cols-fr lg:grid-flow-col lg:grid-cols-none">
        <StatTile label="Fondo inicial" value={formatMoney(openingBalance)} />
        <StatTile label="Cobrado en efectivo" value={`+${formatMoney(session.byPaymentMethod.CASH)}`} />
        {cashIn !== 0 && <StatTile label="Entradas de efectivo" value={`+${formatMoney(cashIn)}`} />}
        <StatTile label="Devuelto / salidas" value={`−${formatMoney(session.totalExpense)}`} />
        <StatTile label="Debía haber en caja" value={formatMoney(expectedCash)} />
        <StatTile label="Contado al cerrar" value={actualCash === null ? 'Sin contar' : formatMoney(actualCash)}>
          <CountNote session={session} />
        </StatTile>
      </div>
      {inflowsAfterSignature !== 0 && (
        <Alert kind="warning">
          Después del cierre llegó un cobro en efectivo de {formatMoney(inflowsAfterSignature)}. {UNCHANGED}
        </Alert>
      )}
      {outflowsAfterSignature !== 0 && (
        <Alert kind="warning">
          Después del cierre salieron del cajón {formatMoney(outflowsAfterSignature)}. {UNCHANGED}
        </Alert>
      )}
    </>
  );
}

/**
 * The line under the counted amount. The sign of `discrepancy` picks the word and the amount is
 * shown without it: -50 reads "Faltan" and 50, while 50 reads "Sobran" and 50. The signed
 * difference is a separate value and is added whenever it isn't null, even if it is 0.
 */
function CountNote({ session: { status, cashDrawer } }: { session: CashSessionRangeRow }) {
  const { actualCash, discrepancy, signedDiscrepancy } = cashDrawer;
  // Without a count there is nothing to compare. An open session gets a short reason; one in
  // another state gets no note, as its tile already says "Sin contar".
  if (actualCash === null || discrepancy === null) return status === 'OPEN' ? 'Turno abierto' : null;
  return (
    <>
      {discrepancy === 0 ? (
        <p className="text-success">Sin diferencia</p>
      ) : (
        <p className="text-warning">
          {discrepancy > 0 ? 'Sobran' : 'Faltan'} {formatMoney(Math.abs(discrepancy))}
        </p>
      )}
      {signedDiscrepancy !== null && <p>Firmado: {signedMoney(signedDiscrepancy)}</p>}
    </>
  );
}

/**
 * Each key doubles as the `status` that the table receives, so it must be a sale status and not
 * just a tab name. `as const` keeps the keys as literal types for that prop.
 */
const SALE_TABS = [
  { key: 'COMPLETED', label: 'Completadas', icon: CircleCheck },
  { key: 'PENDING', label: 'Pendientes', icon: Clock },
] as const;

/**
 * Both tabs share one detail dialog, held outside them, so a sale from either list opens in the
 * same place. The tables are read-only here, and their menu action only opens that dialog.
 */
function SessionSales({ sessionId }: { sessionId: string }) {
  // Closing changes `open` alone and leaves `saleId`, so the dialog doesn't lose its sale at the
  // moment it starts to close.
  const [shown, setShown] = useState<{ open: boolean; saleId: string | null }>({ open: false, saleId: null });
  const tabs = SALE_TABS.map((tab) => ({
    ...tab,
    content: (
      <SalesQueryDataTable
        sessionId={sessionId}
        status={tab.key}
        readOnly
        amountsFigure={AMOUNTS}
        onMenuAction={(_view, sale) => setShown({ open: true, saleId: sale.id })}
      />
    ),
  }));
  return (
    <div>
      <h3 className="font-semibold">Ventas del Corte</h3>
      <DynamicTabs tabs={tabs} contentClassName="flex h-[clamp(20.75rem,100vh-23rem,31rem)] flex-col pt-3 pb-0" />
      <SaleDetailDialog
        {...shown}
        onOpenChange={(open) => setShown({ ...shown, open })}
        amountsFigure={AMOUNTS}
        reprintAccess="sales.day_sales.reprint"
      />
    </div>
  );
}
