/** The regime of the gym and of each of its branches, with the button that takes one of them to the card. */
import type { ReactNode } from 'react';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { formatShortDateTime } from '@/common/days/date-texts';
import {
  DEFAULT_VAT_RATE,
  GYM_REGIME_KEY,
  LOADING_TAX_REGIME,
  regimeForBranch,
  taxRateText,
  type TaxRegime,
  taxRegimeLabel,
  type TaxRegimes,
} from '@/common/rules/sales/tax-regime';
import { Button } from '@/common/ui/controls/button';
import { Badge } from '@/common/ui/display/badge';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import type { Branch } from '@main/powersync/tables/row-types';

interface RegimesTableProps {
  branches: readonly Branch[];
  regimes: TaxRegimes;
  /**
   * False makes every row read as loading, whatever the regimes say.
   */
  hasSynced: boolean;
  ownBranchId: string;
  selectedKey: string;
  onSelect: (key: string) => void;
}

/**
 * Names the default rate because that is what is charged while nobody has chosen.
 */
const UNCHOSEN = <Badge color="orange">Sin elegir: cobra {taxRateText(DEFAULT_VAT_RATE)}</Badge>;

const isUnchosen = ({ origen }: TaxRegime) => origen === 'sin-configurar';
const verbFor = (regime: TaxRegime) => (isUnchosen(regime) ? 'Elegir' : 'Editar');
/**
 * A regime that is still loading has a rate too, but it isn't known to be the real one, so a dash
 * stands in for it.
 */
const labelOf = ({ origen, rate, factor }: TaxRegime) => (origen === 'cargando' ? '—' : taxRegimeLabel(rate, factor));

export function RegimesTable({ branches, regimes, hasSynced, ownBranchId, selectedKey, onSelect }: RegimesTableProps) {
  const zone = useGymTimeZone();
  // Before the first sync, a missing rate doesn't mean that nobody chose one.
  const regimeOf = (key: string) => (hasSynced ? regimeForBranch(regimes, key) : LOADING_TAX_REGIME);
  // Without a date the regime has no recorded change to show.
  const changedAt = ({ actualizadoEn }: TaxRegime) =>
    actualizadoEn ? formatShortDateTime(actualizadoEn, zone) : 'Sin cambios';

  // A branch that follows the gym has no change of its own, and a date here would be read as the
  // branch's. Only a regime with the branch as its origin shows its date; seeded, unchosen and
  // loading ones say "Sin cambios".
  function branchChange(regime: TaxRegime) {
    if (regime.origen === 'gimnasio') return 'Hereda del gimnasio';
    return regime.origen === 'sucursal' ? changedAt(regime) : 'Sin cambios';
  }

  // A plain function that returns a row, shared by the gym and the branches so that both get the
  // same columns and button. The visible verb repeats from row to row, so actionName tells a
  // screen reader which regime the button opens.
  const row = (key: string, cells: Record<'name' | 'tax' | 'change', ReactNode>, actionName: string) => (
    <TableRow key={key} data-state={key === selectedKey ? 'selected' : undefined} className="h-11">
      <TableCell>
        <div className="flex items-center gap-2 font-medium">{cells.name}</div>
      </TableCell>
      <TableCell>{cells.tax}</TableCell>
      <TableCell className="text-secondary">{cells.change}</TableCell>
      <TableCell className="text-right">
        <Button
          variant={isUnchosen(regimeOf(key)) ? 'primary' : 'neutral'}
          size="small"
          aria-label={actionName}
          onClick={() => onSelect(key)}
        >
          {verbFor(regimeOf(key))}
        </Button>
      </TableCell>
    </TableRow>
  );

  // The gym goes through the same lookup under its own key, so it also shows as loading before the
  // first sync.
  const gym = regimeOf(GYM_REGIME_KEY);
  const gymName = (
    <>
      Todo el gimnasio <Badge outline>Donde no hay sucursal</Badge>
    </>
  );

  return (
    <Table>
      <TableHeader>
        <TableRow>
          <TableHead>Sucursal</TableHead>
          <TableHead>Impuesto que cobra</TableHead>
          <TableHead>Última modificación</TableHead>
          <TableHead className="text-right">Acción</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {row(
          GYM_REGIME_KEY,
          { name: gymName, tax: isUnchosen(gym) ? UNCHOSEN : labelOf(gym), change: changedAt(gym) },
          'Configurar el impuesto de todo el gimnasio',
        )}
        {branches.map((branch) => {
          // Worked out once for the name, the label, the date and the button's accessible name, so
          // they agree within the row.
          const regime = regimeOf(branch.id);
          // The unchosen badge sits beside the branch's name, and the tax column still gives the
          // label. In the gym's row the badge takes the place of that label.
          const name = (
            <>
              {branch.name} {branch.id === ownBranchId && <Badge color="blue">Trabajas aquí</Badge>}
              {isUnchosen(regime) && UNCHOSEN}
            </>
          );
          const cells = { name, tax: labelOf(regime), change: branchChange(regime) };
          // The accessible name starts with the same verb as the visible text, "Elegir" or
          // "Editar".
          return row(branch.id, cells, `${verbFor(regime)} el impuesto de ${branch.name}`);
        })}
      </TableBody>
    </Table>
  );
}
