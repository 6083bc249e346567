/** How many products and lots would be reported today under settings that aren't saved yet. */
import { memo } from 'react';
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge } from '@/common/ui/display/badge';
import { LoadingSpinner } from '@/common/ui/feedback/loading-spinner';
import type { ProjectionConfig } from './public/projection-config';
import { type RestockCounts, useRestockSummary } from './public/use-restock-projection';

/**
 * Each entry holds a key of `RestockCounts`, its label and the text colour for a count above zero;
 * an empty colour leaves the inherited one. `satisfies` makes a misspelled key fail to compile,
 * while `as const` keeps the keys literal, so `counts[name]` below is typed. The tiles appear in
 * this order.
 */
const TILES = [
  ['agotado', 'Agotados', 'text-danger'],
  ['urgente', 'Urgentes', 'text-danger'],
  ['pronto', 'Pronto', 'text-warning'],
  ['revisar', 'Por revisar', ''],
  ['deadStock', 'Stock muerto', ''],
  ['porCaducar', 'Por caducar', 'text-warning'],
] as const satisfies readonly (readonly [keyof RestockCounts, string, string])[];

/** `config` must stay the same object while nothing in it changes. */
export const ConfigPreview = memo(function ConfigPreview({ config }: { config: ProjectionConfig }) {
  // The error hides the spinner but not the tiles, so counts that are still held stay on screen
  // beneath the message.
  const { data: counts, error } = useRestockSummary(config);
  // Without an argument the hook gives the counts to compare with. Its error isn't read: until it
  // has data the tiles simply carry no badge. With 4 here and 6 in `counts`, a tile shows 6 and
  // «antes 4»; with equal numbers, just the number.
  const { data: stored } = useRestockSummary();
  return (
    <section aria-labelledby="cfg-preview" className="flex flex-col gap-2 rounded-card bg-recessed px-4 py-3">
      <h3 id="cfg-preview" className="font-semibold">
        Así quedaría hoy
      </h3>
      {error && <p className="text-sm text-danger">{error.message}</p>}
      {!error && !counts && <LoadingSpinner className="h-12" />}
      {counts && (
        <dl className="grid grid-cols-3 gap-x-4 gap-y-2 md:grid-cols-6">
          {TILES.map(([name, label, tone]) => (
            <div key={name} className="flex min-w-0 flex-col-reverse">
              <dt className="flex flex-wrap items-center gap-1 text-xs text-secondary">
                {label}
                {stored && stored[name] !== counts[name] && <Badge>antes {stored[name]}</Badge>}
              </dt>
              <dd
                className={mergeClassNames(
                  'font-display text-xl font-semibold tabular-nums',
                  counts[name] > 0 ? tone : 'text-secondary',
                )}
              >
                {counts[name]}
              </dd>
            </div>
          ))}
        </dl>
      )}
    </section>
  );
});
