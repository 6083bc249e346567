/** Writes to the supplier of an order, with photos or documents. */
import { X } from 'lucide-react';
import { MessageComposer } from '@/common/orders/message-composer';
import { MAX_ARCHIVOS_POR_MENSAJE } from '@/common/rules/purchase-orders/order-states';
import { Badge } from '@/common/ui/display/badge';
import { onFirstClick } from '@/common/ui/double-clicks';
import { subirAdjuntoDelPedido } from '../../records/order-attachments';
import { useComentarPedido } from '../../records/use-order-changes';

interface ComposerDelPedidoProps {
  orderId: string;
  /** Without a portal the supplier never sees the messages. */
  conPortal: boolean;
  /**
   * Opens the sentence shown below the composer when there is no portal.
   */
  proveedor: string;
}

/**
 * Ties the shared MessageComposer to one order. It keeps no draft of its own: upload stores a
 * single file under orderId, and send passes the text and the files on as a comment on that same
 * order.
 */
export function ComposerDelPedido({ orderId, conPortal, proveedor }: ComposerDelPedidoProps) {
  // Send uses its mutateAsync and returns the promise, which lets the composer learn whether the
  // message went through.
  const commenting = useComentarPedido();
  // Files are keyed by position because two may share a name, and remove takes the file itself, so
  // it doesn't depend on that position. When a badge goes, the next can slide under the pointer;
  // onFirstClick keeps the second half of a double click from removing that one too. Lacking a
  // portal doesn't block writing, it only adds the notice that the supplier won't get the message.
  return (
    <div className="flex flex-col gap-2">
      <MessageComposer
        label="Mensaje para el proveedor"
        placeholder="Escribe al proveedor…"
        attachLabel="Adjuntar fotos o PDF"
        accept="image/*,application/pdf"
        limit={MAX_ARCHIVOS_POR_MENSAJE}
        what="archivos"
        renderFiles={({ files, remove, disabled }) => (
          <ul className="flex flex-wrap gap-1.5">
            {files.map((file, index) => (
              <li key={index} className="min-w-0">
                <Badge className="max-w-full shrink pr-1">
                  <span className="truncate">{file.name}</span>
                  <button
                    type="button"
                    aria-label={`Quitar ${file.name}`}
                    disabled={disabled}
                    onClick={onFirstClick(() => remove(file))}
                    className="flex size-4 shrink-0 items-center justify-center rounded-full hover:bg-hovered hover:text-main disabled:opacity-50"
                  >
                    <X aria-hidden />
                  </button>
                </Badge>
              </li>
            ))}
          </ul>
        )}
        upload={(file) => subirAdjuntoDelPedido(orderId, file)}
        send={(texto, archivos) => commenting.mutateAsync({ id: orderId, texto, archivos })}
      />
      {!conPortal && (
        <p className="text-sm text-secondary">
          {proveedor} no usa el portal: tus mensajes quedan en la bitácora, pero no le llegan.
        </p>
      )}
    </div>
  );
}
