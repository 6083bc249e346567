/** The drawer was opened on this computer, and the server may still refuse it. Nobody has to wait for that. */
import { CloudOff, LoaderCircle } from 'lucide-react';

interface UnconfirmedSessionNoticeProps {
  conectado: boolean;
  /** Only the fact, for when the room is needed. */
  isShort?: boolean;
}

export const UnconfirmedSessionNotice = ({ conectado, isShort = false }: UnconfirmedSessionNoticeProps) => (
  <p role="status" className="flex items-start gap-2 rounded-control bg-warning-soft px-3 py-1.5 text-sm">
    {conectado ? (
      <LoaderCircle aria-hidden className="mt-0.5 size-3.5 shrink-0 animate-spin text-warning" />
    ) : (
      <CloudOff aria-hidden className="mt-0.5 size-3.5 shrink-0 text-warning" />
    )}
    <span>
      <b className="font-medium">El servidor todavía no confirma este corte.</b>
      {!isShort && (
        <>
          {' '}
          {conectado
            ? 'Se abrió en esta terminal y está subiendo.'
            : 'Se abrió en esta terminal y subirá cuando vuelva el internet.'}{' '}
          Puedes cobrar: la venta se registra aunque el servidor no acepte el corte, pero en ese caso no quedará en
          ningún corte.
        </>
      )}
    </span>
  </p>
);
