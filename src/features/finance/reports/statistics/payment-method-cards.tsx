/** Income, expenses and one type of sale, each by payment method. */
import { type ReactNode, useState } from 'react';
import { type Pesos, sumMoney } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { methodsOf, PAYMENT_METHOD_LABELS } from '@/common/money/payment-methods';
import { subtractMoney } from '@/common/rules/sales/drawer-cash';
import { factOf, labelOf } from '@/common/text/codes';
import { countOf } from '@/common/text/counts';
import type { ChartColor } from '@/common/ui/charts/chart-colors';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { NativeSelect } from '@/common/ui/fields/select-field';
import { type RangeSales, emptyPaymentMethodTotals } from '@/features/finance/cash-register/public/cash-range-summary';
import { TOPUP_COST_LABEL, TopupCostNote } from '@/features/finance/cash-register/public/topup-cost-note';
import { EXPENSE_PAYMENT_METHOD_LABELS } from '@/features/finance/expenses/public/expense-labels';
import type { ExpensesByMethod, ExpenseTally } from '@/features/finance/expenses/public/expense-statistics';
import type { CartItemType } from '@main/powersync/tables/enums';
import { ITEM_TYPE_STYLES } from '../parts/item-types';
import type { KeptIncome } from '../parts/kept-income';
import { ReportCard } from '../parts/report-card';
import { percentText, ShareBar, shareOf } from '../parts/shares';
import { AmountLine, StatTile } from '../parts/stat-tile';

/**
 * The methods of expenses, which include `UNSPECIFIED` for those without one. The two records
 * below are typed by it, so a method added there doesn't compile until it has a label and a
 * colour.
 */
type Method = keyof ExpensesByMethod;

/**
 * Later entries win: where both tables name a method, the wording of `PAYMENT_METHOD_LABELS`
 * replaces that of the expenses, and `UNSPECIFIED` is set last.
 */
const METHOD_LABELS: Record<Method, string> = {
  ...EXPENSE_PAYMENT_METHOD_LABELS,
  ...PAYMENT_METHOD_LABELS,
  UNSPECIFIED: 'Sin método',
};

/** In the order of the tiles. */
const METHOD_COLORS: Record<Method, ChartColor> = {
  CASH: 'chart-1',
  CARD: 'chart-2',
  TRANSFER: 'chart-3',
  CHECK: 'chart-4',
  UNSPECIFIED: 'neutral',
};

/** A method that only a newer version names has no colour of its own. */
const colorOf = (method: string) => factOf(METHOD_COLORS, method) ?? 'neutral';

/**
 * What the three cards of this module hand to a tile. The texts arrive formatted, because the
 * cards put different things in the same place.
 */
interface MethodTileProps {
  method: Method;
  /**
   * Money in the cards of income and expenses, a number of sales in the card by concept.
   */
  value: string;
  /** Beside the share. */
  detail: string;
  /**
   * The percentage and the bar are both drawn from this one value, so they can't disagree.
   */
  share: number;
  /**
   * Extra lines between the figure and the share; the commission on card payments uses them.
   */
  children?: ReactNode;
}

/**
 * `mt-auto` pushes the share towards the foot of the tile, below any extra lines.
 */
const MethodTile = ({ method, value, detail, share, children }: MethodTileProps) => (
  <StatTile label={labelOf(METHOD_LABELS, method)} color={colorOf(method)} value={value}>
    {children}
    <div className="mt-auto flex flex-col gap-1.5">
      <AmountLine name={detail}>{percentText(share)}</AmountLine>
      <ShareBar share={share} color={colorOf(method)} />
    </div>
  </StatTile>
);

/** In a row where the card is wide enough. */
const Tiles = ({ children }: { children: ReactNode }) => (
  <div className="@container">
    <div className="grid gap-3 @2xl:auto-cols-fr @2xl:grid-flow-col">{children}</div>
  </div>
);

/**
 * The tiles show what was charged by each method, before the commission. The cost of top-ups isn't
 * taken off any tile but told in the note at the foot.
 */
export function IncomePaymentMethodsCard({
  byPaymentMethod,
  topupCost,
}: Pick<KeptIncome, 'byPaymentMethod' | 'topupCost'>) {
  // Summed from the methods instead of taken from the page's total, so that the shares add up to
  // the whole. With 496.00 in cash and 600.40 by card the whole is 1,096.40, and the shares are
  // 45.2 % and 54.8 %.
  const whole = sumMoney(Object.values(byPaymentMethod).map(({ income }) => income));
  return (
    <ReportCard title="Métodos de Pago" description="Distribución de ingresos por forma de pago">
      <Tiles>
        {methodsOf(byPaymentMethod).map((method) => {
          // The net amount comes from the bucket and isn't worked out here. For a card income of
          // 600.40 with a commission of 35.00 the extra lines read -35.00 and 565.40; without a
          // commission they are left out.
          const { income, commission, netIncome, count } = byPaymentMethod[method];
          const detail = countOf(count, 'transacción', 'transacciones');
          return (
            <MethodTile
              key={method}
              method={method}
              value={formatMoney(income)}
              detail={detail}
              share={shareOf(income, whole)}
            >
              {method === 'CARD' && commission > 0 && (
                <>
                  <AmountLine name="Comisión TPV:">{formatMoney(0 - commission)}</AmountLine>
                  <AmountLine name="Neto:">{formatMoney(netIncome)}</AmountLine>
                </>
              )}
            </MethodTile>
          );
        })}
      </Tiles>
      <TopupCostNote cost={topupCost} className="border-t border-line pt-3" />
    </ReportCard>
  );
}

/**
 * The notice depends on `totalExpense`, which is also the base of the shares, so no share is
 * worked out over a total of zero.
 */
export function ExpensePaymentMethodsCard(props: { byPaymentMethod: ExpensesByMethod; totalExpense: Pesos }) {
  const { byPaymentMethod, totalExpense } = props;
  // The keys of `METHOD_COLORS` set the order of the tiles, so reordering that record moves them.
  // Each of its methods must have an entry in `byPaymentMethod`, even one of zero, because `total`
  // is read without a check. Methods with a total of zero get no tile.
  const used = (Object.keys(METHOD_COLORS) as Method[]).filter((method) => byPaymentMethod[method].total !== 0);
  return (
    <ReportCard title="Egresos por Método de Pago" description="Distribución de gastos por forma de pago">
      {totalExpense === 0 ? (
        <EmptyNotice title="No hay datos de egresos en el período" />
      ) : (
        <Tiles>
          {used.map((method) => {
            const { total, count } = byPaymentMethod[method];
            // Six transfers that add up to 600 and four expenses without a method that add up to
            // 100 give 85.7 % and 14.3 % of 700.
            const [detail, share] = [countOf(count, 'gasto', 'gastos'), shareOf(total, totalExpense)];
            return <MethodTile key={method} method={method} value={formatMoney(total)} detail={detail} share={share} />;
          })}
        </Tiles>
      )}
    </ReportCard>
  );
}

const salesText = (count: number) => countOf(count, 'venta', 'ventas');

/**
 * Takes a whole bucket by spread, so the sales without a tile of their own are written just like
 * the total.
 */
const SoldLine = ({ name, count, total }: ExpenseTally & { name: string }) => (
  <AmountLine name={name}>
    {salesText(count)} · {formatMoney(total)}
  </AmountLine>
);

/**
 * The prop already holds the buckets of the concepts, so choosing another one only picks from it
 * and reads nothing.
 */
export function PaymentMethodByConceptCard({ byConcept }: { byConcept: RangeSales['paymentMethodsByConcept'] }) {
  // The options of the select are the keys of `ITEM_TYPE_STYLES`, which is what makes the cast in
  // `onChange` and the lookup below hold.
  const [concept, setConcept] = useState<CartItemType>('MEMBERSHIP');
  const { plural } = ITEM_TYPE_STYLES[concept];
  // A concept may have no entry in the period. The empty totals let the same sums run and come to
  // a count of zero, which shows the notice.
  const buckets = byConcept[concept] ?? emptyPaymentMethodTotals();
  // Neither of these two is a single method, so they leave the tiles and become lines of text
  // below. `buckets` still holds them, and so do the count and the total.
  const { MIXED, UNPAID, ...tiles } = buckets;
  const all = Object.values(buckets);
  // The shares of this card are of the number of sales, not of money. With ten sales, six in cash,
  // two by card and two mixed, the tiles show 60 % and 20 %; the mixed ones are in the base but
  // have no tile.
  const count = all.reduce((sum, bucket) => sum + bucket.count, 0);
  const total = sumMoney(all.map((bucket) => bucket.total));
  // A bucket without a cost counts as zero, and when the sum is zero the lines of cost and profit
  // are left out. Top-ups sold for 100.00 at a cost of 96.40 show a profit of 3.60.
  const cost = sumMoney(all.map((bucket) => bucket.cost ?? 0));
  return (
    <ReportCard
      title="Método de Pago por Concepto"
      description="Lo vendido en el periodo, según cómo se cobró su venta"
      aside={
        <NativeSelect
          aria-label="Concepto"
          value={concept}
          onChange={({ target }) => setConcept(target.value as CartItemType)}
        >
          {Object.entries(ITEM_TYPE_STYLES).map(([type, style]) => (
            <option key={type} value={type}>
              {style.plural}
            </option>
          ))}
        </NativeSelect>
      }
    >
      {count === 0 ? (
        <EmptyNotice title={`No se vendió nada de «${plural}» en este periodo.`} />
      ) : (
        <>
          <Tiles>
            {methodsOf(tiles).map((method) => (
              <MethodTile
                key={method}
                method={method}
                value={salesText(tiles[method].count)}
                detail={formatMoney(tiles[method].total)}
                share={shareOf(tiles[method].count, count)}
              />
            ))}
          </Tiles>
          <div className="flex flex-col gap-2">
            {MIXED.count > 0 && <SoldLine name="Cobradas con dos o más métodos" {...MIXED} />}
            {UNPAID.count > 0 && <SoldLine name="Sin cobro registrado" {...UNPAID} />}
            <SoldLine name={`Total de ${plural}`} count={count} total={total} />
            {cost > 0 && (
              <>
                <AmountLine name={TOPUP_COST_LABEL}>{formatMoney(0 - cost)}</AmountLine>
                <AmountLine name="Ganancia">{formatMoney(subtractMoney(total, cost))}</AmountLine>
              </>
            )}
          </div>
          <p className="text-xs text-secondary">
            Importes vendidos, igual que en «Desglose de Ingresos». Una venta a crédito cuenta en el método de sus
            abonos.
          </p>
        </>
      )}
    </ReportCard>
  );
}
