/** How many modules the role sees. */
import type { AccessGrants } from '@/common/access/effective-access';
import { ProgressRing } from '@/common/ui/feedback/progress-ring';
import { grantCoverage } from '../model/grant-views';

function remark(seen: number, partial: number, total: number): string {
  if (seen === 0) return 'Todavía no ve nada';
  if (partial > 0) return `${partial} a medias`;
  return seen === total ? 'Todos completos' : 'Los que ve, completos';
}

/**
 * A partial module counts as seen too, so 5 of 8 fills the ring to 62.5 whether or not some are
 * partial. `modules` must not be empty, as its length is the divisor.
 */
export function RoleSummary({ grants, modules }: { grants: AccessGrants; modules: readonly string[] }) {
  const coverages = modules.map((key) => grantCoverage(grants, key));
  const seen = coverages.filter((coverage) => coverage !== 'none').length;
  const partial = coverages.filter((coverage) => coverage === 'some').length;
  return (
    <div className="flex items-center gap-3 px-1">
      <ProgressRing value={(seen / modules.length) * 100} size={40} strokeWidth={4}>
        <span className="text-sm font-semibold tabular-nums">{seen}</span>
      </ProgressRing>
      <div>
        <p className="font-medium">
          Ve {seen} de {modules.length} módulos
        </p>
        <p className={`text-sm ${partial > 0 ? 'text-warning' : 'text-secondary'}`}>
          {remark(seen, partial, modules.length)}
        </p>
      </div>
    </div>
  );
}
