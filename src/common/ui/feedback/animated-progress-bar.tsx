/** A labelled bar that grows to its share: "12 socios (40.0%)". */
import { useEffect, useState, type CSSProperties } from 'react';
import { formatCount } from '../../text/counts';
import { mergeClassNames } from '../class-names';

const HEIGHTS = { sm: 'h-1.5', md: 'h-3', lg: 'h-4' };

/** Halves go away from zero, as everywhere in the program; `toFixed` alone would follow the binary fraction. */
const oneDecimal = (value: number) => ((Math.sign(value) * Math.round(Math.abs(value) * 10)) / 10).toFixed(1);

export interface AnimatedProgressBarProps {
  label: string;
  value: number;
  /** The unit written after the value. */
  name: string;
  /** What the value is a part of; without it the value is a percentage. */
  total?: number;
  maxPercentage?: number;
  /** Background classes of the bar. */
  color?: string;
  /** Milliseconds to wait before growing, for bars that grow one after another. */
  delay?: number;
  height?: keyof typeof HEIGHTS;
}

export function AnimatedProgressBar({
  label,
  value,
  name,
  total,
  maxPercentage = 100,
  color = 'bg-accent',
  delay = 0,
  height = 'md',
}: AnimatedProgressBarProps) {
  const base = total ?? maxPercentage;
  const percentage = base > 0 ? Math.min(100, (value / base) * 100) : 0;
  const [grown, setGrown] = useState<number | null>(null);

  useEffect(() => {
    const timer = setTimeout(() => setGrown(percentage), 100 + delay);
    return () => {
      clearTimeout(timer);
      setGrown(null);
    };
  }, [percentage, delay]);

  return (
    <div className="group flex flex-col gap-1.5">
      <p className="flex justify-between gap-3 text-sm">
        <span>{label}</span>
        <span className="text-secondary tabular-nums">
          {formatCount(value)} {name} ({oneDecimal(percentage)}%)
        </span>
      </p>
      <div className={mergeClassNames('overflow-hidden rounded-full bg-recessed', HEIGHTS[height])}>
        <div
          style={{ width: `${Math.max(0, grown ?? 0)}%` } satisfies CSSProperties}
          className={mergeClassNames(
            'relative h-full overflow-hidden rounded-full group-hover:brightness-110',
            grown !== null && 'transition-[width] duration-1000 ease-out',
            color,
          )}
        >
          {grown !== null && grown > 0 && (
            <span className="absolute inset-0 animate-sweep bg-linear-to-r from-transparent via-white/30 to-transparent" />
          )}
        </div>
      </div>
    </div>
  );
}
