/** A figure inside a card or a dialog, where a card of its own would be glass in glass. */
import type { ReactNode } from 'react';
import { formatCount } from '@/common/text/counts';
import { type ChartColor, cssColor } from '@/common/ui/charts/chart-colors';
import { Swatch } from '@/common/ui/charts/chart-tooltip';

interface StatTileProps {
  label: string;
  value: ReactNode;
  /** Of a dot before the label. */
  color?: ChartColor;
  /** Small lines under the value. */
  children?: ReactNode;
}

export const StatTile = ({ label, value, color, children }: StatTileProps) => (
  <div
    role="group"
    aria-label={label}
    className="flex min-w-0 flex-col gap-1 rounded-control border border-line px-3 py-2.5"
  >
    <p className="flex items-center gap-1.5 text-sm text-secondary">
      {color && <Swatch color={cssColor(color)} />}
      {label}
    </p>
    <p className="font-display text-xl font-semibold tabular-nums">
      {typeof value === 'number' ? formatCount(value) : value}
    </p>
    {children && <div className="flex flex-1 flex-col gap-1 text-sm text-secondary tabular-nums">{children}</div>}
  </div>
);

/** A name at the left and its amount at the right. */
export const AmountLine = ({ name, children }: { name: ReactNode; children: ReactNode }) => (
  <p className="flex items-baseline justify-between gap-3 tabular-nums">
    <span className="text-secondary">{name}</span> <span>{children}</span>
  </p>
);

/** Red when it is a loss. */
export const lossTone = (amount: number): string | undefined => (amount < 0 ? 'text-danger' : undefined);
