/** The sessions of a period, a page at a time. */
import { useRef, useState } from 'react';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { PaginadorDeLista } from '@/common/ui/lists/list-paginator';
import { usePaginadorDeLista } from '@/common/ui/lists/use-list-paginator';
import type {
  CashSessionRangeRow,
  CashSessionsRangeSummary,
} from '@/features/finance/cash-register/public/cash-range-summary';
import { ReportCard } from '../parts/report-card';
import { CashSessionCard } from './cash-session-card';
import { CashSessionDetailDialog } from './cash-session-detail-dialog';

/**
 * The first entry is also the initial page size, so reordering the list changes what is shown at
 * the start.
 */
const PAGE_SIZES = [5, 10, 20, 50] as const;

/**
 * Holds the pager and a single detail dialog for the whole list. The row is handed to the dialog
 * as it was when clicked, so a later summary doesn't alter a dialog that is already open.
 */
export function SessionHistoryCard({ summary }: { summary: CashSessionsRangeSummary }) {
  const card = useRef<HTMLElement>(null);
  const { visibles, irAPagina, cambiarTamano, reiniciar, ...pages } = usePaginadorDeLista(summary.sessionsList, {
    tamanoInicial: PAGE_SIZES[0],
    // Brings the top of the card back into view, as the pager sits below the list and the new page
    // would otherwise be met from its end.
    alCambiarDePagina: () => card.current?.scrollIntoView({ behavior: 'smooth', block: 'start' }),
  });
  // The session stays while the dialog fades out.
  const [detail, setDetail] = useState<{ open: boolean; session: CashSessionRangeRow | null }>({
    open: false,
    session: null,
  });

  // Identifies the period by its dates, so fresh data for the same days leaves the reader on the
  // current page.
  const period = `${summary.dateFrom} ${summary.dateTo}`;
  const [pagedPeriod, setPagedPeriod] = useState(period);
  // Setting state during render makes React run the component again before it draws the children,
  // so the old page isn't shown with the new period's sessions, as it could be with an effect. The
  // comparison is what stops the loop: on the next run both texts are equal.
  if (pagedPeriod !== period) {
    setPagedPeriod(period);
    reiniciar();
  }

  return (
    <ReportCard
      ref={card}
      title="Historial de Sesiones"
      description="Resumen de cortes de caja en el periodo seleccionado"
    >
      {pages.total === 0 ? (
        <EmptyNotice
          title="No hay sesiones"
          description="No se encontraron cortes de caja en el periodo seleccionado"
        />
      ) : (
        <ul className="flex flex-col gap-2">
          {visibles.map((session) => (
            <CashSessionCard
              key={session.id}
              session={session}
              onViewDetails={() => setDetail({ open: true, session })}
            />
          ))}
        </ul>
      )}
      <PaginadorDeLista
        {...pages}
        opcionesDeTamano={PAGE_SIZES}
        onPagina={irAPagina}
        onTamano={cambiarTamano}
        sustantivo={{ singular: 'sesión', plural: 'sesiones' }}
      />
      <CashSessionDetailDialog {...detail} onOpenChange={(open) => setDetail({ ...detail, open })} />
    </ReportCard>
  );
}
