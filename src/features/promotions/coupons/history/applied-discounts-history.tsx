/** The audit trail of discounts. People always see the amounts of those that they applied themselves. */
import { memo } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { formatMoment, parseDateTime } from '@/common/days/date-texts';
import { formatMoney, isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { useAuthStore } from '@/common/session/session';
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge } from '@/common/ui/display/badge';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { APPLIED_DISCOUNT_TYPE_LABELS } from '../discount-labels';
import { type AppliedDiscountRow, useAppliedDiscountHistory } from './use-applied-discount-history';

/**
 * Lists the applied discounts in a table and decides, line by line, whether the amounts may be
 * read. The component at the end gathers the rows, the reader's right to this figure and the
 * reader's own id, and passes each line a yes or no. The line then formats its three amounts or
 * masks them. A number appears only if both tests pass: the reader may see it, and the row really
 * carries it rather than a masked value. The same key serves to ask for the right and to label the
 * masked cells.
 */
const AMOUNTS = 'promotions.discounts.applied_amounts';

/**
 * Text that can't be parsed as a date and time is shown just as it was stored, so one odd row
 * still displays something.
 */
const appliedAtText = (stored: string): string => (parseDateTime(stored) ? formatMoment(stored) : stored);

/**
 * Missing values fall back in different ways: an unknown type shows its raw code, an empty or null
 * discount name becomes a dash, and a folio or applier's name becomes a dash only when null. The
 * cells must keep the order of the header row below, and the original amount is hidden on narrow
 * screens in both places.
 */
function HistoryLine({ line, showsAmounts }: { line: AppliedDiscountRow; showsAmounts: boolean }) {
  // The sign is text put before the formatted amount and does not change the number. A masked
  // amount stays masked even when showsAmounts is true, because there is then no figure to format.
  const amountCell = (amount: MaybeMasked | null, sign = '', className = '') => (
    <TableCell className={mergeClassNames('text-right', className)}>
      {showsAmounts && !isMaskedAmount(amount) ? sign + formatMoney(amount) : <MaskedFigure figure={AMOUNTS} />}
    </TableCell>
  );
  return (
    <TableRow>
      <TableCell>{appliedAtText(line.appliedAt)}</TableCell>
      <TableCell>
        <Badge>{APPLIED_DISCOUNT_TYPE_LABELS[line.discountType] ?? line.discountType}</Badge>
      </TableCell>
      <TableCell minWidth="8rem" className="w-full font-medium">
        <span title={line.discountName ?? undefined}>{line.discountName || '—'}</span>
        {line.couponCode && (
          <p className="-mt-0.5 truncate text-xs font-normal text-secondary">Cupón: {line.couponCode}</p>
        )}
      </TableCell>
      <TableCell>{line.saleFolio ?? '—'}</TableCell>
      {amountCell(line.originalAmount, '', 'max-xl:hidden')}
      {amountCell(line.discountAmount, '−')}
      {amountCell(line.finalAmount)}
      <TableCell minWidth="6rem" title={line.appliedByName ?? undefined}>
        {line.appliedByName ?? '—'}
      </TableCell>
    </TableRow>
  );
}

/**
 * It takes no props, so memo keeps a parent's render from drawing the whole table again; only its
 * own three hooks can do that.
 */
export const AppliedDiscountsHistory = memo(function AppliedDiscountsHistory() {
  const history = useAppliedDiscountHistory();
  // Any answer other than 'show' counts as no general right, which leaves only the reader's own
  // lines open.
  const showsAll = useFigure(AMOUNTS) === 'show';
  // Without a user this is undefined. The strict comparison with appliedById then fails for a null
  // applier too, so a line that nobody is named on isn't taken for the reader's own.
  const userId = useAuthStore((state) => state.user?.id);
  return (
    <Card className="overflow-hidden">
      <CardHeader className="pb-3">
        <CardTitle>Historial de Descuentos Aplicados</CardTitle>
        <CardDescription>Rastro de auditoría: cada venta con descuento queda registrada aquí.</CardDescription>
      </CardHeader>
      <DataView
        read={history}
        what="los descuentos aplicados"
        loading={<SkeletonRows rows={5} />}
        empty={{ title: 'Aún no hay descuentos aplicados.' }}
      >
        {(lines) => (
          <Table aria-label="Descuentos aplicados">
            <TableHeader>
              <TableRow>
                <TableHead>Fecha</TableHead>
                <TableHead>Tipo</TableHead>
                <TableHead>Descuento</TableHead>
                <TableHead>Venta</TableHead>
                <TableHead className="text-right max-xl:hidden">Original</TableHead>
                <TableHead className="text-right">Descuento</TableHead>
                <TableHead className="text-right">Final</TableHead>
                <TableHead>Aplicó</TableHead>
              </TableRow>
            </TableHeader>
            <TableBody>
              {lines.map((line) => (
                <HistoryLine key={line.id} line={line} showsAmounts={showsAll || line.appliedById === userId} />
              ))}
            </TableBody>
          </Table>
        )}
      </DataView>
    </Card>
  );
});
