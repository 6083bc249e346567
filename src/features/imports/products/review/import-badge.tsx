/** What came, or will come, of a row or of its picture. */
import { cloneElement, type ReactElement, type ReactNode } from 'react';
import { Badge, type BadgeColor } from '@/common/ui/display/badge';

type TonoDeImportacion = 'ok' | 'aviso' | 'peligro' | 'info' | 'neutro';

const COLORS: Record<Exclude<TonoDeImportacion, 'ok' | 'neutro'>, BadgeColor> = {
  aviso: 'yellow',
  peligro: 'red',
  info: 'blue',
};

interface InsigniaDeImportacionProps {
  tono: TonoDeImportacion;
  icono: ReactElement<{ className?: string; 'aria-hidden'?: boolean }>;
  /** The tooltip. */
  detalle?: string | undefined;
  children: ReactNode;
}

/** Only what needs attention is tinted. */
export function InsigniaDeImportacion({ tono, icono, detalle, children }: InsigniaDeImportacionProps) {
  const isQuiet = tono === 'ok' || tono === 'neutro';
  return (
    <Badge
      title={detalle}
      color={isQuiet ? 'default' : COLORS[tono]}
      className={isQuiet ? 'border-transparent bg-transparent px-0 font-normal' : undefined}
    >
      {cloneElement(icono, { 'aria-hidden': true, ...(tono === 'ok' && { className: 'text-success' }) })}
      {children}
    </Badge>
  );
}

/** "nueva", "generado": beside the value that it is about. */
export const Etiqueta = ({ children }: { children: string }) => (
  <span className="inline-flex h-4 shrink-0 items-center rounded-sm bg-tint px-1 text-xs font-medium text-accent-tone uppercase">
    {children}
  </span>
);
