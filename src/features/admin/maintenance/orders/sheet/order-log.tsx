/*
 * Connects the admin's events and photos to the shared `OrderLog`, supplying the functions that
 * word an event and name its author, and the grid for its photos. It keeps no state and passes
 * both lists on as received.
 */
import { OrderLog } from '@/common/orders/order-log';
import type { MaintenanceEventView, OrderPhoto } from '../../public/orders';
import { FotosDeOrden } from '../photos/stored-photos';
import { nombreDelActor, presentarEvento } from '../records/order-event-texts';

interface BitacoraDeOrdenProps {
  eventos: readonly MaintenanceEventView[];
  fotos: readonly OrderPhoto[];
}

export const BitacoraDeOrden = ({ eventos, fotos }: BitacoraDeOrdenProps) => (
  <OrderLog
    label="Bitácora de la orden"
    empty="Aún no hay movimientos en esta orden."
    events={eventos}
    textOf={presentarEvento}
    authorOf={nombreDelActor}
    files={fotos}
    renderFiles={(photos) => <FotosDeOrden r2Keys={photos.map(({ r2Key }) => r2Key)} className="mt-1 grid-cols-3" />}
  />
);
