/** The counts above the tabs. Each opens the list that it counts. */
import { mergeClassNames } from '@/common/ui/class-names';
import { perishableThresholdsNote } from '@/features/inventory/projections/public/projection-texts';
import type { RestockLevel } from '@/features/inventory/projections/public/restock';
import type { RestockProjection } from '@/features/inventory/projections/public/use-restock-projection';
import type { LevelFilter } from './restock-tab';

/**
 * These must match the keys of the page's tabs, which are checked against this type.
 */
export type ProjectionTab = 'reabastecimiento' | 'stock-muerto' | 'caducidades';

interface Tile {
  label: string;
  value: number;
  hint: string;
  /** Of the value, when there is anything to count. */
  tone?: string;
  /**
   * Decides both where a press leads and whether the tile is shown: it goes when its tab isn't
   * visible to the role.
   */
  tab: ProjectionTab;
  /**
   * Set only on the four restock tiles, which share one tab and differ by this filter.
   */
  level?: RestockLevel;
}

/**
 * The order here is the order on screen. The expiry tile adds up expired, past their last day of
 * sale and at risk, but not `vigilar`, which the tab's own count includes: with 1, 0, 2 and 3 lots
 * the tile says 3 and the tab 6.
 */
function tilesOf({ items, summary, deadStock, expiry, meta }: RestockProjection): Tile[] {
  // Goes into the two hints that quote a threshold in days, and is worked out once for both.
  const note = perishableThresholdsNote(items);
  const restock = { tab: 'reabastecimiento' } as const;
  return [
    {
      ...restock,
      label: 'Agotados',
      value: summary.agotado,
      hint: 'Sin existencias',
      tone: 'text-danger',
      level: 'agotado',
    },
    {
      ...restock,
      label: 'Urgentes',
      value: summary.urgente,
      hint: `Bajo mínimo o ≤${meta.criticalThreshold} días${note}`,
      tone: 'text-danger',
      level: 'urgente',
    },
    {
      ...restock,
      label: 'Pronto',
      value: summary.pronto,
      hint: `En su mínimo o ≤${meta.warningThreshold} días${note}`,
      tone: 'text-warning',
      level: 'pronto',
    },
    { ...restock, label: 'Por revisar', value: summary.revisar, hint: 'Sin ventas recientes', level: 'revisar' },
    {
      tab: 'stock-muerto',
      label: 'Stock muerto',
      value: deadStock.deadStockCount,
      hint: `Sin ventas en ${deadStock.thresholdDays}+ días`,
    },
    {
      tab: 'caducidades',
      label: 'Por caducar',
      value: expiry.summary.vencido + expiry.summary.fueraDePlazo + expiry.summary.enRiesgo,
      hint: 'Vencidos o en riesgo',
      tone: 'text-warning',
    },
  ];
}

interface SummaryTilesProps {
  projection: RestockProjection;
  visibleTabs: readonly ProjectionTab[];
  activeTab: string | null;
  level: LevelFilter;
  onChoose: (tab: ProjectionTab, level?: RestockLevel) => void;
}

/**
 * The incoming level is renamed to `chosen` because each tile has a `level` of its own. A count of
 * zero gets no tone, so colour appears only where there is something to attend to.
 */
export const SummaryTiles = ({ projection, visibleTabs, activeTab, level: chosen, onChoose }: SummaryTilesProps) => (
  <div className="grid shrink-0 grid-cols-2 gap-3 md:grid-cols-3 xl:grid-cols-6">
    {tilesOf(projection)
      .filter(({ tab }) => visibleTabs.includes(tab))
      .map(({ label, value, hint, tone, tab, level }) => {
        // A tile without a level is pressed whenever its tab is open; one with a level also needs
        // the filter to match. With the restock tab open on `pronto` only that tile is pressed,
        // and with a filter that is none of the four, none is.
        const isPressed = tab === activeTab && (!level || level === chosen);
        return (
          <button
            key={label}
            type="button"
            aria-pressed={isPressed}
            onClick={() => onChoose(tab, level)}
            className={mergeClassNames(
              'glass-card flex min-w-0 flex-col px-4 py-2 text-left hover:bg-hovered',
              isPressed && 'outline-2 -outline-offset-2 outline-accent',
            )}
          >
            <span className="text-secondary">{label}</span>
            <span className={mergeClassNames('font-display text-xl font-semibold tabular-nums', value > 0 && tone)}>
              {value}
            </span>
            <span title={hint} className="max-w-full truncate text-xs text-secondary">
              {hint}
            </span>
          </button>
        );
      })}
  </div>
);
