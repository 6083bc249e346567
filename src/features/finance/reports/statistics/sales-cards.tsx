/** The period's sales by how far they are paid, and the products of which most units were sold. */
import { Package } from 'lucide-react';
import { formatMoney } from '@/common/money/money-display';
import { countOf, formatCount } from '@/common/text/counts';
import { Badge } from '@/common/ui/display/badge';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import type { RangeSales } from '@/features/finance/cash-register/public/cash-range-summary';
import { Columns, ReportCard } from '../parts/report-card';
import { SalesStateRing } from '../parts/sales-state-ring';
import { Rank, ShareList, shareOf, ShareRow } from '../parts/shares';
import { StatTile } from '../parts/stat-tile';

/**
 * The tiles and the ring are fed from the same `stats`, so the three states can't differ between
 * them. Nothing is summed here: the average and the totals come with the read.
 */
export function SalesStatsCard({ stats }: { stats: RangeSales['salesStats'] }) {
  // `partial` is the one state whose tile shows two amounts, what has been paid and what was sold:
  // 300 paid of 500 reads as 300/500. The `wbr` after the slash lets that text break there when
  // the tile is narrow, instead of widening it.
  const { totalSalesAmount, totalSalesCount, avgTicket, completed, partial, pending } = stats;
  return (
    <ReportCard title="Estadísticas de Ventas" description="Resumen de ventas del período seleccionado">
      <Columns className="gap-8">
        <div className="grid gap-3">
          <div className="grid grid-cols-2 gap-3">
            <StatTile label="Total Ventas" value={formatMoney(totalSalesAmount)}>
              {formatCount(totalSalesCount)} transacciones
            </StatTile>
            <StatTile label="Ticket Promedio" value={formatMoney(avgTicket)}>
              por transacción
            </StatTile>
          </div>
          {/* In a narrow window each is as wide as its label needs. */}
          <div className="grid grid-cols-[repeat(3,auto)] gap-2 *:min-w-min xl:grid-cols-3 xl:gap-3">
            <StatTile label="Completadas" color="chart-1" value={completed.count}>
              {formatMoney(completed.total)}
            </StatTile>
            <StatTile label="Parciales" color="warning" value={partial.count}>
              <p>
                {formatMoney(partial.paidAmount)}/<wbr />
                {formatMoney(partial.total)}
              </p>
            </StatTile>
            <StatTile label="Pendientes" color="danger" value={pending.count}>
              {formatMoney(pending.total)}
            </StatTile>
          </div>
        </div>
        <SalesStateRing title="Distribución por Estado" stats={stats} withCounts />
      </Columns>
    </ReportCard>
  );
}

/**
 * The places follow the order of `topProducts`: the list is neither sorted nor cut here, so its
 * order and length are up to the read. Each bar is measured against the first product's total, not
 * against all sales: if the first sold for 400, one that sold for 100 has a bar of a quarter. For
 * that reason no percentage text is passed. The `!` on the first product holds because this branch
 * is reached only with a list that isn't empty.
 */
export const TopProductsCard = ({ topProducts }: Pick<RangeSales, 'topProducts'>) => (
  <ReportCard
    title="Productos Más Vendidos"
    mark={<Badge>Top 10</Badge>}
    description="Productos con mayor venta en el período"
  >
    {topProducts.length === 0 ? (
      <EmptyNotice icon={<Package aria-hidden />} title="No hay ventas de productos en el período" />
    ) : (
      <ShareList>
        {topProducts.map(({ productId, productName, quantity, total }, index) => (
          <ShareRow
            key={productId}
            lead={<Rank place={index + 1} />}
            name={productName}
            note={`(${countOf(quantity, 'unidad', 'unidades')})`}
            amount={total}
            share={shareOf(total, topProducts[0]!.total)}
            shareText={null}
          />
        ))}
      </ShareList>
    )}
  </ReportCard>
);
