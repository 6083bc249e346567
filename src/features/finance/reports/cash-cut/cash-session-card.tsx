/** One session of the history. A click opens its cut; its drawer figures unfold in place. */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatMoney } from '@/common/money/money-display';
import { otherMethodsOf } from '@/common/money/payment-methods';
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge } from '@/common/ui/display/badge';
import { Status } from '@/common/ui/display/status';
import type { CashSessionRangeRow } from '@/features/finance/cash-register/public/cash-range-summary';
import { TOPUP_COST_LABEL } from '@/features/finance/cash-register/public/topup-cost-note';
import { clockText, differenceBadge, openingDayText, signedMoney, statusStyleOf } from './session-texts';

/**
 * The button's pseudo-element fills the nearest positioned ancestor, the `relative` box around
 * both rows. Making an element in between positioned would shrink the area that opens the cut. The
 * drawer toggle is `relative` itself, so that it lies above that layer and takes its own clicks.
 * DrawerDetails stands outside the box, so a click on its figures opens nothing.
 */
export function CashSessionCard({
  session,
  onViewDetails,
}: {
  session: CashSessionRangeRow;
  onViewDetails: () => void;
}) {
  const zone = useGymTimeZone();
  // Kept by each card, so several drawers can be unfolded at once.
  const [showsDrawer, setShowsDrawer] = useState(false);
  // `hasPendingSales` decides whether the orange badge appears; its number is the pending plus the
  // partly paid sales, so 2 and 1 show 3.
  const { openedAt, closedAt, userName, salesStats, hasPendingSales, totalIncome, totalExpense, cashDrawer } = session;
  // The cost is held as a positive number and shown as a negative one, so 35 reads as −35. At 0
  // its entry is left out, whereas cash, card and transfer stay even at zero.
  const { byPaymentMethod, topupCost } = session;
  // The first is the difference as it stands now and feeds the badge; the second is the one that
  // was signed. With −20 now and +30 signed, the badge shows −$20.00 above "Firmado: +$30.00".
  // Null leaves the note out, but a signed 0 would show it.
  const { discrepancy, signedDiscrepancy } = cashDrawer;
  const status = statusStyleOf(session.status);
  // Without a count there is no badge, and a dash takes its place.
  const badge = differenceBadge(discrepancy);
  // Only missing money marks the card: −20 does, +30 does not. A null difference counts as 0, so a
  // session not yet counted is marked only for its pending sales.
  const needsAttention = hasPendingSales || (discrepancy ?? 0) < 0;
  // The day of opening in the gym's zone, not the browser's. A session that runs past midnight
  // stays under the day it began.
  const day = openingDayText(openedAt, zone);
  // flatMap drops the missing closing time along with its dash: a closed session reads "8:00 —
  // 3:00", an open one only its first hour.
  const hours = [openedAt, closedAt].flatMap((at) => (at ? clockText(at, 'numeric', zone) : [])).join(' — ');

  // The `ml-24` of a card without "Egresos" stands for that cell's `w-20` plus one `gap-4`: 5rem +
  // 1rem = 6rem. The three must change together.
  return (
    <li
      className={mergeClassNames(
        'rounded-control border tabular-nums',
        needsAttention ? 'border-warning-fill/70' : 'border-line hover:border-accent-tone/50',
      )}
    >
      <div className="relative">
        <div className="flex items-center gap-4 px-3 py-2.5">
          <div className="min-w-0 flex-1">
            <p className="flex items-center gap-2 font-medium">
              {/* Its pseudo-element makes the whole card the button. */}
              <button
                type="button"
                aria-label={`${day}, ${hours}, ${userName}`}
                onClick={onViewDetails}
                className="cursor-pointer rounded-sm after:absolute after:inset-0"
              >
                {day}
              </button>
              {hasPendingSales && (
                <Badge color="orange">
                  {salesStats.pendingCount + salesStats.partialCount}
                  <span className="sr-only"> con saldo pendiente</span>
                </Badge>
              )}
            </p>
            <p className="flex flex-wrap items-center gap-x-2.5 text-sm text-secondary">
              {hours} • {userName} <Status tone={status.tone}>{status.label}</Status>
            </p>
          </div>
          <dl className="flex gap-4 text-right">
            <Cell name="Ventas" className="w-14 max-lg:hidden">
              {salesStats.totalSales}
            </Cell>
            <Cell name="Ingresos" className="w-24">
              {formatMoney(totalIncome)}
            </Cell>
            {totalExpense > 0 && (
              <Cell name="Egresos" className="w-20 text-danger">
                {formatMoney(totalExpense)}
              </Cell>
            )}
            {/* Without "Egresos" it leaves that room empty, so that the columns of all cards line up. */}
            <Cell name="Diferencia" className={mergeClassNames('w-28', totalExpense <= 0 && 'ml-24')}>
              {badge ? <Badge color={badge.color}>{badge.text}</Badge> : <span className="text-secondary">—</span>}
              {signedDiscrepancy !== null && <Note>Firmado: {signedMoney(signedDiscrepancy)}</Note>}
            </Cell>
          </dl>
          <ChevronRight aria-hidden className="size-4 shrink-0 text-secondary" />
        </div>
        <div className="flex flex-wrap items-center gap-x-5 border-t border-line-faint px-3 py-1 text-sm">
          <Paid name="Efectivo" amount={byPaymentMethod.CASH} />
          <Paid name="Tarjeta" amount={byPaymentMethod.CARD} />
          <Paid name="Transf." amount={byPaymentMethod.TRANSFER} />
          {otherMethodsOf(byPaymentMethod).map(([method, amount]) => (
            <Paid key={method} name={method} amount={amount} />
          ))}
          {topupCost > 0 && <Paid name={TOPUP_COST_LABEL} amount={0 - topupCost} />}
          <button
            type="button"
            aria-expanded={showsDrawer}
            onClick={() => setShowsDrawer(!showsDrawer)}
            className="relative ml-auto flex h-6 items-center gap-1 rounded-sm text-secondary hover:text-main"
          >
            Detalles de caja
            <ChevronDown
              aria-hidden
              className={mergeClassNames('size-4 transition-transform', showsDrawer && 'rotate-180')}
            />
          </button>
        </div>
      </div>
      {showsDrawer && <DrawerDetails session={session} />}
    </li>
  );
}

/**
 * Shows the figures as they come and adds nothing up. What arrived after the signature stands as a
 * note under the expected cash, so 996 stays 996 with +50 below it.
 */
function DrawerDetails({ session: { cashDrawer, totalExpense, salesStats } }: { session: CashSessionRangeRow }) {
  // `actualCash` is null until the drawer is counted. It is compared with null because a count of
  // 0 is a real result and must show as an amount, not as "Pendiente".
  const { openingBalance, expectedCash, actualCash, inflowsAfterSignature, outflowsAfterSignature } = cashDrawer;
  // The completed count shows even at zero, the others only above it: 3, 1 and 0 give "3 ok • 1
  // pend".
  const { completedCount, pendingCount, partialCount } = salesStats;
  return (
    <dl className="grid grid-cols-2 gap-3 border-t border-line-faint px-3 py-2.5 lg:grid-cols-5">
      <Cell name="Fondo Inicial">{formatMoney(openingBalance)}</Cell>
      <Cell name="Egresos">
        {totalExpense > 0 ? <span className="text-danger">{formatMoney(totalExpense)}</span> : '—'}
      </Cell>
      <Cell name="Esperado">
        {formatMoney(expectedCash)}
        {inflowsAfterSignature !== 0 && (
          <Note>Cobros llegados tras la firma: +{formatMoney(inflowsAfterSignature)}</Note>
        )}
        {outflowsAfterSignature !== 0 && <Note>Salidas tras la firma: −{formatMoney(outflowsAfterSignature)}</Note>}
      </Cell>
      <Cell name="Conteo Real">{actualCash === null ? 'Pendiente' : formatMoney(actualCash)}</Cell>
      <Cell name="Detalle Ventas">
        {completedCount} ok
        {pendingCount > 0 && ` • ${pendingCount} pend`}
        {partialCount > 0 && ` • ${partialCount} parc`}
      </Cell>
    </dl>
  );
}

/**
 * Belongs directly inside a `dl`, where HTML allows a `div` around each pair of `dt` and `dd`.
 */
export const Cell = ({ name, className, children }: { name: string; className?: string; children: ReactNode }) => (
  <div className={className}>
    <dt className="text-xs text-secondary">{name}</dt>
    <dd className="font-medium">{children}</dd>
  </div>
);

/**
 * A block, so that it takes a line of its own under the value, with the normal weight that undoes
 * the cell's medium one.
 */
const Note = ({ children }: { children: ReactNode }) => (
  <span className="block text-xs font-normal text-secondary">{children}</span>
);

const Paid = ({ name, amount }: { name: string; amount: number }) => (
  <p>
    <span className="mr-1 text-secondary">{name}</span> {formatMoney(amount)}
  </p>
);
