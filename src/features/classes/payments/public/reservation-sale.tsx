/** What the till has of one class place or appointment, for whoever confirms or cancels it. */
import type { Read } from '@/common/async/read';
import { useReport } from '@/common/replica/use-report';
import { Alert } from '@/common/ui/feedback/alert';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import { paidReservations, reservationsOnSales } from '@/features/sales/cart/public/sold-reservations';
import { saleDetailsPublic, salesPublic } from '@main/powersync/tables/replica-only.tables';
import { saleDetails, sales } from '@main/powersync/tables/sales.tables';

interface ReservationSale {
  /** Also on one that nobody has paid yet. */
  isOnSale: boolean;
  /** At least in part. */
  isPaid: boolean;
}

async function readReservationSale(id: string): Promise<ReservationSale> {
  const [onSales, paid] = await Promise.all([reservationsOnSales([id]), paidReservations([id])]);
  return { isOnSale: onSales.length > 0, isPaid: paid.length > 0 };
}

export const useReservationSale = (id: string, { enabled = true } = {}): Read<ReservationSale> =>
  useReport(['sales', 'reservation', id], () => readReservationSale(id), {
    tables: [sales, saleDetails, salesPublic, saleDetailsPublic],
    enabled,
  });

/** For the question before it is cancelled: the sale stands, and its money stays in the drawer. */
export function PaidNotice({ read }: { read: Read<ReservationSale> }) {
  if (read.error) return <ReadFailureAlert read={read} what="los pagos" />;
  if (!read.data?.isPaid) return null;
  return (
    <Alert kind="warning" title="Ya tiene un pago en caja">
      Cancelarla no devuelve el dinero: para eso se anula su venta o, si su corte ya cerró, se registra un gasto.
    </Alert>
  );
}
