/** Writes to the supplier of an order, with photos or documents. */
import { Paperclip, SendHorizontal, X } from 'lucide-react';
import { useState } from 'react';
import { useAction } from '@/common/async/use-action';
import { useFileChooser } from '@/common/files/use-file-chooser';
import { MAX_ARCHIVOS_POR_MENSAJE } from '@/common/rules/purchase-orders/order-states';
import { mensajeDeError } from '@/common/server/server-error';
import { useOnlineOnlyAction } from '@/common/server/use-online-only-action';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { toast } from '@/common/ui/feedback/toast';
import { Textarea } from '@/common/ui/fields/textarea';
import { useFocusWhenBack } from '@/common/ui/hooks/use-focus-when-back';
import { subirAdjuntoDelPedido } from '../../records/order-attachments';
import type { AdjuntoSubido } from '../../records/orders-client';
import { useComentarPedido } from '../../records/use-order-changes';

interface ComposerDelPedidoProps {
  orderId: string;
  /** Without a portal the supplier never sees the messages. */
  conPortal: boolean;
  proveedor: string;
}

export function ComposerDelPedido({ orderId, conPortal, proveedor }: ComposerDelPedidoProps) {
  const { blocked, reason } = useOnlineOnlyAction();
  const commenting = useComentarPedido();
  const [text, setText] = useState('');
  const [files, setFiles] = useState<readonly File[]>([]);

  const sending = useAction(
    async () => {
      const archivos: AdjuntoSubido[] = [];
      for (const file of files) archivos.push(await subirAdjuntoDelPedido(orderId, file));
      await commenting.mutateAsync({ id: orderId, texto: text, archivos });
    },
    {
      onSuccess: () => {
        setText('');
        setFiles([]);
      },
      onError: (error) =>
        toast.error(mensajeDeError(error, 'el mensaje sí se haya enviado', 'No se pudo enviar el mensaje')),
    },
  );
  const isSending = sending.isPending;
  const isClosed = blocked || isSending;
  const isEmpty = text.trim() === '' && files.length === 0;
  const send = () => {
    if (!isEmpty && !isClosed) sending.mutate(undefined);
  };

  const chooser = useFileChooser({
    accept: 'image/*,application/pdf',
    multiple: true,
    onFiles: (chosen) => {
      const all = [...files, ...chosen];
      if (all.length > MAX_ARCHIVOS_POR_MENSAJE) toast.info(`Máximo ${MAX_ARCHIVOS_POR_MENSAJE} archivos por mensaje.`);
      setFiles(all.slice(0, MAX_ARCHIVOS_POR_MENSAJE));
    },
  });
  const field = useFocusWhenBack<HTMLTextAreaElement>(isSending);

  return (
    <div className="flex flex-col gap-2">
      {files.length > 0 && (
        <ul className="flex flex-wrap gap-1.5">
          {files.map((file, index) => (
            <li key={index} className="min-w-0">
              <Badge className="max-w-full shrink pr-1">
                <span className="truncate">{file.name}</span>
                <button
                  type="button"
                  aria-label={`Quitar ${file.name}`}
                  disabled={isSending}
                  onClick={() => setFiles(files.filter((other) => other !== file))}
                  className="flex size-4 shrink-0 items-center justify-center rounded-full hover:bg-hovered hover:text-main disabled:opacity-50"
                >
                  <X aria-hidden />
                </button>
              </Badge>
            </li>
          ))}
        </ul>
      )}
      <div className="flex items-end gap-2">
        <Textarea
          ref={field}
          rows={2}
          maxLength={2000}
          aria-label="Mensaje para el proveedor"
          placeholder={blocked ? 'Sin conexión: el mensaje se envía con internet' : 'Escribe al proveedor…'}
          disabled={isClosed}
          value={text}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || !(event.ctrlKey || event.metaKey)) return;
            event.preventDefault();
            send();
          }}
        />
        {chooser.input}
        <Button
          variant="neutral"
          outline
          className="w-9 px-0"
          icon={<Paperclip aria-hidden />}
          aria-label="Adjuntar fotos o PDF"
          title={reason ? undefined : 'Adjuntar fotos o PDF'}
          disabledReason={reason}
          disabled={isSending}
          onClick={chooser.open}
        />
        <Button
          variant="neutral"
          className="w-9 px-0"
          icon={<SendHorizontal aria-hidden />}
          aria-label="Enviar"
          title={reason ? undefined : 'Enviar (Ctrl+Enter)'}
          isLoading={isSending}
          disabledReason={reason}
          disabled={isEmpty}
          onClick={send}
        />
      </div>
      {!conPortal && (
        <p className="text-sm text-secondary">
          {proveedor} no usa el portal: tus mensajes quedan en la bitácora, pero no le llegan.
        </p>
      )}
    </div>
  );
}
