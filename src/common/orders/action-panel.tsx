/** A box at the top of an order's sheet: what needs attention, and what can be done about it. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../ui/class-names';

interface PanelDeAccionProps {
  /**
   * Picks both the background gradient and the icon's colour.
   */
  tono: 'brand' | 'warning';
  icono: ReactNode;
  /**
   * Rendered inside a paragraph, so it should hold text or inline elements, not blocks.
   */
  titulo: ReactNode;
  children?: ReactNode;
  /** Buttons. */
  acciones?: ReactNode;
}

/**
 * The text takes the free width, and the buttons wrap below it when less than `min-w-64` would
 * remain. The body's `pl-6` equals the icon's width plus the gap, which lines it up with the
 * title. Without `children` or `acciones` their wrappers are left out, so they add no empty gap.
 */
export const PanelDeAccion = ({ tono, icono, titulo, children, acciones }: PanelDeAccionProps) => (
  <div
    data-testid="panel-de-accion"
    className={mergeClassNames(
      'flex flex-wrap items-center gap-x-4 gap-y-2 rounded-control bg-card bg-linear-to-r px-3.5 py-2.5',
      tono === 'brand' ? 'from-accent-soft to-accent-soft' : 'from-warning-soft to-warning-soft',
    )}
  >
    <div className="min-w-64 flex-1">
      <p
        className={mergeClassNames(
          'flex items-start gap-2 font-medium [&_svg]:mt-0.5 [&_svg]:size-4 [&_svg]:shrink-0',
          tono === 'brand' ? '[&_svg]:text-accent-tone' : '[&_svg]:text-warning',
        )}
      >
        {icono}
        {titulo}
      </p>
      {children && <div className="pl-6 text-sm wrap-anywhere whitespace-pre-line text-main/85">{children}</div>}
    </div>
    {acciones && <div className="flex flex-wrap gap-2">{acciones}</div>}
  </div>
);
