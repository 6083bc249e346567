/** The movements of a window along its time: what left hangs below the line, what came in stands above it. */
import { formatCount } from '@/common/text/counts';
import type { AnchoredWindow } from './analysis-window';
import { movementMarks, shortDay } from './movement-marks';
import type { KardexMovement } from './reconcile-difference';

/** In pixels. */
const HIGHEST = 42;
/**
 * Keeps small movements visible: beside one of 100 units, a single unit would be only 0.42 pixels
 * high.
 */
const LOWEST = 3;

interface MovementStripProps {
  window: AnchoredWindow;
  movements: readonly KardexMovement[];
  /** The gym's. */
  zone: string;
}

/**
 * Draws the marks that movementMarks has placed. Offsets become percentages of the width, and
 * heights are relative to the largest mark of this window, so strips of two windows can't be
 * compared by height.
 */
export function MovementStrip({ window, movements, zone }: MovementStripProps) {
  const marks = movementMarks(window, movements, zone);
  // Happens when the window has no length, or when it has no movement that can be dated.
  if (marks.length === 0) return null;
  // At least 1, so that marks of zero units, such as a day whose movements cancel out, don't
  // divide by zero. It also keeps fractions low: if the largest is half a unit, it gets 21 pixels
  // and not the full 42.
  const largest = Math.max(1, ...marks.map(({ units }) => Math.abs(units)));
  return (
    <div className="flex min-w-0 flex-col">
      <div role="img" aria-label="Movimientos de la ventana" className="relative mx-1.5 h-24">
        <span className="absolute inset-x-0 top-1/2 h-px bg-line-strong" />
        {['left-0', 'left-full'].map((side) => (
          <span key={side} className={`absolute top-1/2 size-2 -translate-1/2 rounded-full bg-secondary ${side}`} />
        ))}
        {marks.map(({ offset, units, title }, at) => (
          <span
            key={at}
            title={title}
            style={{ left: `${offset * 100}%`, height: Math.max(LOWEST, (Math.abs(units) / largest) * HIGHEST) }}
            className={`absolute w-1.5 -translate-x-1/2 rounded-full opacity-50 hover:opacity-100 ${
              units < 0 ? 'top-1/2 bg-danger' : 'bottom-1/2 bg-success'
            }`}
          />
        ))}
      </div>
      <div className="flex justify-between text-sm text-secondary">
        <span>{shortDay(window.startsAt, zone)}</span>
        <span>{shortDay(window.endsAt, zone)}</span>
      </div>
      <p className="mt-2 text-sm text-secondary">
        Cada marca es un movimiento registrado: hacia abajo salidas, hacia arriba entradas. La altura es su tamaño.
        {marks.length < movements.length &&
          ` Hay ${formatCount(movements.length)} movimientos en la ventana, así que se agrupan por día.`}
      </p>
    </div>
  );
}
