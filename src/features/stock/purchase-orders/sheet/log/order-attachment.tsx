/** The files of one entry of an order's log. */
import { FileText, Image, LockKeyhole, Paperclip } from 'lucide-react';
import { useAction } from '@/common/async/use-action';
import { openExternal } from '@/common/links/outside-links';
import { datosOError } from '@/common/server/server-error';
import { Button } from '@/common/ui/controls/button';
import { toast } from '@/common/ui/feedback/toast';
import type { ArchivoDelPedido } from '../../records/order-rows';
import { pedidosRemoteService } from '../../records/orders-client';

/**
 * Partial, so that a kind without an entry reads as undefined and the button falls back to
 * 'Archivo'.
 */
const ETIQUETAS_DE_ADJUNTO: Partial<Record<string, string>> = {
  PHOTO: 'Foto',
  INVOICE: 'Factura',
  SHIPPING: 'Guía de envío',
  PAYMENT_RECEIPT: 'Comprobante',
};

const NOT_OPENED = 'No se pudo abrir el archivo';

/**
 * Asks for the download address at the moment of the click, not when the log is drawn. Failures
 * leave as errors, for the caller's onError to show.
 */
async function openAttachment(orderId: string, attachmentId: string) {
  const { url } = datosOError(await pedidosRemoteService.urlDeDescarga(orderId, attachmentId), NOT_OPENED);
  // An answer can succeed and still bring no address; throwing sends that case to the same toast
  // as a failed request.
  if (!url) throw new Error(NOT_OPENED);
  openExternal(url, 'Abrir el archivo');
}

interface AdjuntoDelPedidoProps {
  orderId: string;
  adjunto: ArchivoDelPedido;
}

/**
 * Each file has its own action, so opening one shows progress on its button alone.
 */
function AdjuntoDelPedido({ orderId, adjunto }: AdjuntoDelPedidoProps) {
  const opening = useAction(() => openAttachment(orderId, adjunto.id), {
    // An error with an empty message would give a blank toast, hence the fallback.
    onError: (error) => toast.error(error.message || NOT_OPENED),
  });
  // Whatever isn't a PDF gets the picture icon.
  const Icon = adjunto.mimeType === 'application/pdf' ? FileText : Image;
  // The lock on a payment receipt only announces the permission; the button stays clickable.
  return (
    <Button
      variant="neutral"
      size="small"
      outline
      rounded
      className="h-6 text-xs"
      icon={<Icon aria-hidden />}
      isLoading={opening.isPending}
      onClick={() => opening.mutate(undefined)}
    >
      {ETIQUETAS_DE_ADJUNTO[adjunto.kind] ?? 'Archivo'}
      {adjunto.kind === 'PAYMENT_RECEIPT' && <LockKeyhole role="img" aria-label="pide permiso de gastos" />}
    </Button>
  );
}

interface AdjuntosDelEventoProps {
  orderId: string;
  adjuntos: readonly ArchivoDelPedido[];
}

/**
 * The paperclip doesn't depend on the list, so an entry without files would show it alone: render
 * this only for entries that have some.
 */
export const AdjuntosDelEvento = ({ orderId, adjuntos }: AdjuntosDelEventoProps) => (
  <div className="mt-1 flex flex-wrap items-center gap-1.5">
    <Paperclip aria-hidden className="size-3.5 text-secondary" />
    {adjuntos.map((adjunto) => (
      <AdjuntoDelPedido key={adjunto.id} orderId={orderId} adjunto={adjunto} />
    ))}
  </div>
);
