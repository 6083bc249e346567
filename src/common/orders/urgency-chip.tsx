/** How urgent an open purchase or maintenance order is. */
import type { UrgenciaDeOrden } from '../rules/orders/urgency';
import { type ContextoDeUrgencia, textoDeUrgencia } from '../rules/orders/urgency-texts';
import { mergeClassNames } from '../ui/class-names';
import { Badge, type BadgeColor } from '../ui/display/badge';

/**
 * One entry for each level that shows: `fill` is the badge's colour and `dot` the class of the
 * small mark in it. The level "none" has no entry.
 */
export const TONOS_DE_URGENCIA = {
  ok: { fill: 'green', dot: 'bg-success' },
  warning: { fill: 'orange', dot: 'bg-warning' },
  critical: { fill: 'red', dot: 'bg-danger' },
  waiting: { fill: 'default', dot: 'bg-secondary/50' },
} satisfies Record<string, { fill: BadgeColor; dot: string }>;

interface ChipDeUrgenciaProps extends ContextoDeUrgencia {
  urgencia: UrgenciaDeOrden;
  className?: string;
}

/**
 * Whatever is not `urgencia` or `className` is the context from which the text is worded.
 */
export function ChipDeUrgencia({ urgencia, className, ...contexto }: ChipDeUrgenciaProps) {
  const text = textoDeUrgencia(urgencia, contexto);
  // Nothing shows for "none" or without a text. This must come before the lookup below, which has
  // no tone for "none".
  if (urgencia.nivel === 'none' || !text) return null;
  const { fill, dot } = TONOS_DE_URGENCIA[urgencia.nivel];
  return (
    <Badge color={fill} data-urgencia={urgencia.nivel} className={mergeClassNames('font-semibold', className)}>
      <span aria-hidden className={mergeClassNames('size-1.5 rounded-full', dot)} />
      {text}
    </Badge>
  );
}
