/** The values of the active point, and the colour mark that names a series. */
import type { CSSProperties } from 'react';

export const Swatch = ({ color, dashed }: { color: string; dashed?: boolean }) => (
  <span
    aria-hidden
    className={
      dashed
        ? 'w-2.5 shrink-0 border-t-2 border-dotted border-current'
        : 'mx-px size-2 shrink-0 rounded-full bg-current'
    }
    style={{ color }}
  />
);

export interface TooltipContent {
  title: string;
  rows: { name: string; color: string; dashed?: boolean; text: string }[];
  position: CSSProperties;
}

/** Stays mounted while empty: screen readers announce only changes to a live region that already exists. */
export const ChartTooltip = ({ content }: { content: TooltipContent | null }) => (
  <div aria-live="polite" aria-atomic>
    {content && (
      <div
        role="tooltip"
        className="glass-float pointer-events-none absolute z-10 w-max max-w-64 px-2.5 py-1.5 text-sm"
        style={content.position}
      >
        <p className="text-xs text-secondary">{content.title}</p>
        {content.rows.map(({ name, color, dashed, text }, index) => (
          <p key={index} className="flex items-center gap-1.5">
            <Swatch color={color} dashed={dashed} />
            <span className="min-w-0 flex-1 truncate">{name}</span>{' '}
            <span className="pl-2 font-semibold whitespace-nowrap tabular-nums">{text}</span>
          </p>
        ))}
      </div>
    )}
  </div>
);
