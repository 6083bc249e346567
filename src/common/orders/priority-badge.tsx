/** An order's priority. It has no colour, so that it is not mistaken for the urgency beside it. */
import { ETIQUETAS_DE_PRIORIDAD, normalizarPrioridad, priorityWord } from '../rules/orders/priority';
import { mergeClassNames } from '../ui/class-names';
import { Badge } from '../ui/display/badge';

interface InsigniaDePrioridadProps {
  prioridad: string | null | undefined;
  /** Also names the normal priority, which otherwise shows nothing. */
  conNormal?: boolean;
  className?: string;
}

export function InsigniaDePrioridad({ prioridad, conNormal = false, className }: InsigniaDePrioridadProps) {
  const priority = normalizarPrioridad(prioridad);
  if (priority === 'NORMAL')
    return (
      conNormal && <span className={mergeClassNames('font-semibold', className)}>{ETIQUETAS_DE_PRIORIDAD.NORMAL}</span>
    );
  return (
    <Badge
      outline={priority === 'LOW'}
      className={mergeClassNames(
        'rounded-sm px-1.5 tracking-wide uppercase',
        priority === 'HIGH' && 'bg-main font-bold text-page',
        className,
      )}
    >
      Prioridad {priorityWord(priority)}
    </Badge>
  );
}
