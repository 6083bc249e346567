/** The count is signed. Until the server has it, no stock was corrected. */
import { CircleCheck, Clock } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { ROUTES } from '@/common/routing/routes';
import { useAuthStore } from '@/common/session/session';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { useInventoryCount } from '../records/count-records';

interface SuccessStepProps {
  /**
   * The record is looked up by this id, and its status and number of lines decide what the card
   * says.
   */
  countId: string;
  /** How many products were signed. */
  signedCount: number;
}

export function SuccessStep({ countId, signedCount }: SuccessStepProps) {
  // A live view of the record matters here, as the card changes from saved to sent when the status
  // does.
  const { data: count } = useInventoryCount(countId);
  // May be missing or empty, in which case the text says "ti" instead of a name.
  const name = useAuthStore((state) => state.user?.name);
  // The card has a tabIndex of -1, without which focus() would do nothing on it.
  const card = useRef<HTMLElement>(null);
  // The button that had the focus is gone.
  useEffect(() => card.current?.focus(), []);
  // Falsy while the record is still loading, so the card starts with the cautious text about a
  // pending count. With a record, SUBMITTED means still waiting, and any other status counts as
  // handled.
  const isApplied = count && count.status !== 'SUBMITTED';
  // The note about several counts compares this one record with what was signed: with 300 products
  // signed and a linesTotal of 200 it appears, with 200 and 200 it doesn't.
  return (
    <Card
      ref={card}
      tabIndex={-1}
      role="status"
      className="m-auto max-w-md items-center gap-2 p-8 text-center outline-none"
    >
      {isApplied ? (
        <>
          <CircleCheck aria-hidden className="size-8 text-success" />
          <h2 className="text-xl font-semibold">Conteo enviado</h2>
          <p className="text-secondary">
            Firmado por {name || 'ti'}. El stock ya quedó corregido en los productos dentro de tolerancia.
          </p>
        </>
      ) : (
        <>
          <Clock aria-hidden className="size-8 text-warning" />
          <h2 className="text-xl font-semibold">Conteo guardado</h2>
          <Badge color="orange">Pendiente de enviar</Badge>
          <p className="text-secondary">
            Está en la fila de envío y se sincroniza solo. <b className="text-main">Aún no se ajusta el stock.</b>
          </p>
        </>
      )}
      {count && count.linesTotal < signedCount && (
        <p className="text-secondary">Son muchos productos: en la bitácora aparecen como varios conteos.</p>
      )}
      <div className="mt-4 flex gap-2">
        <Button linkTo={ROUTES.INVENTORY.COUNTS.LIST}>Ver la bitácora</Button>
        <Button variant="neutral" linkTo={ROUTES.INVENTORY.LIST}>
          Volver a inventario
        </Button>
      </div>
    </Card>
  );
}
