/** A ring that fills clockwise from the top, with room for a figure in its middle. */
import type { ReactNode } from 'react';
import { mergeClassNames } from '../class-names';

export interface ProgressRingProps {
  /** Percent. */
  value: number;
  /**
   * Side of the square in pixels, with the stroke inside it.
   */
  size?: number;
  strokeWidth?: number;
  /**
   * Must set a stroke colour, as the circles have no fill.
   */
  indicatorClassName?: string;
  trackClassName?: string;
  className?: string;
  children?: ReactNode;
}

export function ProgressRing({
  value,
  size = 72,
  strokeWidth = 6,
  indicatorClassName = 'stroke-accent',
  trackClassName = 'stroke-recessed',
  className,
  children,
}: ProgressRingProps) {
  // Held between 0 and 1: 150 gives 1 and -5 gives 0. NaN and both infinities give 0, so a
  // division by zero shows an empty ring.
  const share = Number.isFinite(value) ? Math.min(100, Math.max(0, value)) / 100 : 0;
  // A stroke lies half on each side of its path. With 72 and 6 the radius is 33, and the outer
  // edge falls at 36, just inside the box.
  const radius = (size - strokeWidth) / 2;
  // One dash as long as the circle, pushed back by the part not reached: at 25 percent, about
  // 155.5 of 207.3. At 0 the arc is made transparent, because its round cap could still leave a
  // dot.
  const length = 2 * Math.PI * radius;
  const circle = { cx: size / 2, cy: size / 2, r: radius, strokeWidth, fill: 'none' };
  return (
    <div
      className={mergeClassNames('relative inline-flex items-center justify-center', className)}
      style={{ width: size, height: size }}
    >
      <svg aria-hidden width={size} height={size} className="absolute -rotate-90">
        <circle {...circle} className={trackClassName} />
        <circle
          {...circle}
          strokeLinecap="round"
          strokeDasharray={length}
          strokeDashoffset={length - share * length}
          className={mergeClassNames(
            'transition-[stroke-dashoffset] duration-700 ease-out',
            share === 0 && 'opacity-0',
            indicatorClassName,
          )}
        />
      </svg>
      <div className="relative">{children}</div>
    </div>
  );
}
