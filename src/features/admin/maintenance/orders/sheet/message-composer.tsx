/** Writes to the technician of an order, with photos. */
import { MessageComposer } from '@/common/orders/message-composer';
import { MAX_FOTOS_POR_ENVIO } from '@/common/rules/orders/message-limits';
import { useComentarOrden } from '../../maintenance-portal';
import { subirFotoDeOrden } from '../photos/order-photos';
import { PhotoList } from '../photos/photo-picker';
import { AYUDA_DE_TEXTO_LIBRE } from '../records/order-texts';

/**
 * Binds the shared composer to one order: photos are uploaded under its id through
 * `subirFotoDeOrden`, and the message goes out with the photos the composer hands to `send`.
 */
export function RedactorDeMensaje({ orderId, onSend }: { orderId: string; onSend: () => void }) {
  const commenting = useComentarOrden();
  return (
    <div className="flex flex-col gap-2">
      <MessageComposer
        label="Mensaje para el técnico"
        placeholder="Escríbele al técnico…"
        attachLabel="Agregar fotos"
        accept="image/*"
        limit={MAX_FOTOS_POR_ENVIO}
        what="fotos"
        renderFiles={({ files, remove, disabled }) => (
          <PhotoList photos={files} onRemove={remove} disabled={disabled} />
        )}
        upload={(file) => subirFotoDeOrden(orderId, file)}
        send={(body, fotos) => {
          // Called before the request starts, so the parent hears of the attempt even if it then
          // fails.
          onSend();
          // The promise is returned so that the composer can follow how the sending ends.
          return commenting.mutateAsync({ id: orderId, body, fotos });
        }}
      />
      <p className="text-xs text-secondary">{AYUDA_DE_TEXTO_LIBRE}</p>
    </div>
  );
}
