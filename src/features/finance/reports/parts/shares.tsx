/** Parts of a whole: as a percentage, as a thin bar, and as a row of a ranked list. */
import type { ReactNode } from 'react';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { type ChartColor, cssColor } from '@/common/ui/charts/chart-colors';

/** From 0 to 100; 0 of a whole that isn't above 0. */
export const shareOf = (part: number, whole: number): number => (whole > 0 ? (part / whole) * 100 : 0);

const oneDecimal = new Intl.NumberFormat('es-MX', {
  minimumFractionDigits: 1,
  maximumFractionDigits: 1,
  signDisplay: 'negative',
});

export const percentText = (share: number): string => `${oneDecimal.format(share)}%`;

/** Decoration: the share is written beside it. */
export const ShareBar = ({ share, color }: { share: number; color?: ChartColor }) => (
  <div aria-hidden className="h-1 overflow-hidden rounded-full bg-recessed">
    <div
      className="h-full rounded-full"
      style={{ width: `${Math.max(0, Math.min(100, share))}%`, background: cssColor(color) }}
    />
  </div>
);

interface ShareRowProps {
  /** Before the name: a rank, a badge. */
  lead?: ReactNode;
  name: string;
  /** After the name, in small type. */
  note?: ReactNode;
  amount: Pesos;
  /** The width of the bar. */
  share: number;
  /** After the amount; by default the share. */
  shareText?: string | null;
  color?: ChartColor;
}

export const ShareRow = ({ lead, name, note, amount, share, shareText = percentText(share), color }: ShareRowProps) => (
  <li className="flex flex-col gap-1.5">
    <div className="flex items-center gap-2 tabular-nums">
      {lead}{' '}
      <span className="truncate" title={name}>
        {name}
      </span>{' '}
      <span className="flex shrink-0 items-center gap-2 text-xs text-secondary">{note}</span>{' '}
      <span className="ml-auto font-medium">{formatMoney(amount)}</span>{' '}
      {shareText && <span className="w-13 shrink-0 text-right text-sm text-secondary">{shareText}</span>}
    </div>
    <ShareBar share={share} color={color} />
  </li>
);

export const ShareList = ({ children }: { children: ReactNode }) => <ol className="flex flex-col gap-3">{children}</ol>;

export const Rank = ({ place }: { place: number }) => (
  <span className="min-w-6 shrink-0 text-sm text-secondary">#{place}</span>
);
