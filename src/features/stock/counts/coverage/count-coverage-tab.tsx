/** How the catalogue is spread over the count classes, why each product is in its class, and what is being watched. */
import { CircleQuestionMark } from 'lucide-react';
import { useState } from 'react';
import type { FigureMode } from '@/common/access/effective-access';
import { formatMoney, isMaskedAmount, MASKED_AMOUNT } from '@/common/money/money-display';
import { compareSpanish } from '@/common/text/collation';
import { countOf, formatCount } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { ABC_CLASSES, type AbcClass } from '@main/powersync/tables/enums';
import type { ClassifiedProduct, CountClassReason } from '../plan/count-classes';
import type { CyclePlan } from '../plan/cycle-plan';

/**
 * The most rows shown for a class. Of 120 products, 50 are listed and the note below them says
 * that 70 more exist.
 */
const COVERAGE_LIST_LIMIT = 50;

const VALUES = 'resources.inventory.counts.coverage.values';

/**
 * Fixed texts: the frequencies named here aren't read from the plan, so a change to the rotation
 * has to be repeated in them.
 */
const CLASS_DESCRIPTIONS: Readonly<Record<AbcClass, string>> = {
  A: 'Alta rotación en dinero. Se cuenta cada semana.',
  B: 'Rotación media o mucho valor parado. Cada mes.',
  C: 'Poco movimiento. Cada trimestre.',
  Z: 'Ni se mueve ni hay existencias. Fuera de la rotación.',
};

/**
 * The Record type demands a text for each known reason, so adding one to CountClassReason without
 * a text here fails to compile.
 */
const CLASS_REASON_TEXTS: Readonly<Record<CountClassReason, string>> = {
  PARETO: 'Por su posición en el reparto de valor que mueve al mes',
  HELD_VALUE_FLOOR: 'Vale demasiado parado como para bajar de B',
  NEGATIVE_STOCK: 'El sistema dice que hay menos de cero',
  SMALL_CATALOG: 'Catálogo pequeño: se cuenta todo',
  COST_MISSING: 'Sin costo registrado: la clase es una estimación por rotación',
  NO_MOVEMENT: 'Ni se mueve ni hay existencias',
  INACTIVE_WITH_STOCK: 'Desactivado, pero todavía tiene existencias',
  SIN_CLASE_DEL_SERVIDOR: 'Producto nuevo: clase provisional por rotación hasta el próximo cálculo',
};

/**
 * The cast only satisfies the lookup. A reason without a text gives undefined there and is shown
 * as it came.
 */
const reasonText = (reason: string): string => CLASS_REASON_TEXTS[reason as CountClassReason] ?? reason;

/** Products whose value is hidden or unknown go by what they sell, so that their order tells nothing of the value. */
function compareByHeldValue(a: ClassifiedProduct, b: ClassifiedProduct): number {
  // Anything that isn't a number becomes -1 and so sorts after a product worth 0. When all values
  // are masked they all tie.
  const [valueA, valueB] = [a, b].map(({ heldValue }) => (typeof heldValue === 'number' ? heldValue : -1));
  // Highest first, and a difference of 0 passes on to the next criterion. Values of 300, none and
  // 0 come out as 300, 0, none; two without a value that sell 4 and 9 a day come out as 9, 4. The
  // name settles what is left.
  return valueB! - valueA! || b.unitsPerDay - a.unitsPerDay || compareSpanish(a.name, b.name);
}

interface CountCoverageTabProps extends Pick<CyclePlan, 'classified' | 'lines' | 'totalDue'> {
  /** What the viewer may see of the held values. */
  mode: FigureMode;
}

/**
 * One selected class drives both lists: it opens the products of that class and narrows the
 * watched ones. The class cards and their products come from `classified`, while the watched
 * products come from the plan's `lines`.
 */
export function CountCoverageTab({ classified, lines, totalDue, mode }: CountCoverageTabProps) {
  // Null means no class is chosen: the product list is closed and all watched products are shown.
  const [selected, setSelected] = useState<AbcClass | null>(null);
  const productsOf = (abcClass: AbcClass) => classified.filter((product) => product.abcClass === abcClass);
  // The filter applies to the number in the card's header too, since it counts this list.
  const watched = lines.filter((line) => line.isWatched && (selected === null || line.abcClass === selected));
  return (
    <div className="flex flex-col gap-3">
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
        {ABC_CLASSES.map((abcClass) => {
          // A class without products has its button disabled, so an empty list can't be opened
          // from it. Pressing the selected class again clears the selection, as does the button in
          // the list's own header.
          const count = productsOf(abcClass).length;
          return (
            <button
              key={abcClass}
              type="button"
              disabled={count === 0}
              aria-pressed={selected === abcClass}
              onClick={() => setSelected(selected === abcClass ? null : abcClass)}
              className="glass-card flex flex-col px-4 py-2.5 text-left not-disabled:hover:bg-hovered disabled:cursor-not-allowed aria-pressed:outline-2 aria-pressed:-outline-offset-2 aria-pressed:outline-accent-tone"
            >
              <span className="text-secondary">Clase {abcClass}</span>
              <span className="font-display text-xl font-semibold tabular-nums">{formatCount(count)}</span>
              <span className="text-xs text-secondary">{CLASS_DESCRIPTIONS[abcClass]}</span>
            </button>
          );
        })}
      </div>
      {selected && (
        <ClassProducts
          abcClass={selected}
          products={productsOf(selected)}
          mode={mode}
          onClear={() => setSelected(null)}
        />
      )}
      <Card>
        <CardHeader className="pb-3">
          <CardTitle>En vigilancia</CardTitle>
          {selected && <CardDescription>(sólo clase {selected})</CardDescription>}
          <span className="ml-auto text-secondary tabular-nums">{watched.length}</span>
        </CardHeader>
        {watched.length === 0 ? (
          <p className="px-4 pb-4 text-secondary">
            {selected
              ? `Ningún producto de clase ${selected} está en vigilancia.`
              : 'Ningún producto está en vigilancia. Un producto entra aquí cuando pierde piezas sin explicación, y sale tras varios conteos limpios.'}
          </p>
        ) : (
          <ul className="divide-y divide-line border-t border-line">
            {watched.map(({ id, name, watchExplanation }) => (
              <li key={id} className="px-4 py-2">
                <p className="font-medium">{name}</p>
                <p className="text-sm text-secondary">{watchExplanation}</p>
              </li>
            ))}
          </ul>
        )}
      </Card>
      <p className="flex gap-2 px-1 text-sm text-secondary">
        <CircleQuestionMark aria-hidden className="mt-0.5 size-4 shrink-0" />
        <span>
          La clase la calcula el sistema cada noche (y al resolver un conteo) a partir del valor que cada producto mueve
          al mes y de lo que tiene parado en el anaquel. Hoy hay {countOf(totalDue, 'producto', 'productos')} que ya
          cumplieron su frecuencia. Pulsa una clase para ver sus productos y por qué están ahí.
        </span>
      </p>
    </div>
  );
}

interface ClassProductsProps {
  abcClass: AbcClass;
  /**
   * The whole class in any order; sorting and cutting happen inside, and the full length is needed
   * to tell how many are left out.
   */
  products: readonly ClassifiedProduct[];
  /**
   * 'show' prints the values, 'hide' leaves them out of the row, and any other mode puts a masked
   * figure in their place.
   */
  mode: FigureMode;
  onClear: () => void;
}

function ClassProducts({ abcClass, products, mode, onClear }: ClassProductsProps) {
  // Masking has to come before the sort. If the real values still ordered the rows, their sequence
  // would reveal which products are worth more. Missing costs are masked too, so the figure
  // doesn't tell them apart from hidden ones.
  const seen = mode === 'show' ? products : products.map((product) => ({ ...product, heldValue: MASKED_AMOUNT }));
  // `toSorted` copies, so the array from the props keeps its order. The cut comes after the sort,
  // or the rows kept would be arbitrary ones.
  const listed = seen.toSorted(compareByHeldValue).slice(0, COVERAGE_LIST_LIMIT);
  // Must agree with the order used above: one numeric value is enough for the list to lead with
  // the most valuable, and without any it goes by units sold per day.
  const which = seen.some(({ heldValue }) => typeof heldValue === 'number') ? 'de mayor valor' : 'que más se mueven';
  return (
    <Card>
      <CardHeader className="pb-3">
        <CardTitle>Productos de clase {abcClass}</CardTitle>
        <Button variant="neutral" text size="small" className="ml-auto" onClick={onClear}>
          Quitar filtro
        </Button>
      </CardHeader>
      <ul className="divide-y divide-line border-t border-line">
        {listed.map((product) => (
          <li key={product.id} className="flex items-center gap-4 px-4 py-2">
            <div className="min-w-0 flex-1">
              <p className="truncate font-medium" title={product.name}>
                {product.name}
              </p>
              <p className="text-sm text-secondary">{reasonText(product.classReason)}</p>
            </div>
            <p className="shrink-0 text-secondary tabular-nums">
              {product.currentStock} en anaquel
              {mode !== 'hide' && <HeldValue value={product.heldValue} />}
            </p>
          </li>
        ))}
      </ul>
      {products.length > COVERAGE_LIST_LIMIT && (
        <p className="border-t border-line px-4 py-2 text-sm text-secondary">
          Se muestran los {COVERAGE_LIST_LIMIT} {which}. Hay {formatCount(products.length - COVERAGE_LIST_LIMIT)} más en
          esta clase.
        </p>
      )}
    </Card>
  );
}

/**
 * Follows the stock count on the same line, so each result starts with its own separator.
 */
function HeldValue({ value }: { value: ClassifiedProduct['heldValue'] }) {
  // Null is a product without a cost and must be told apart from 0, which is printed as an amount.
  // Once it is ruled out, the value is either masked or a number that can be formatted.
  if (value === null) return ' · sin costo';
  return (
    <>
      {' · '}
      {isMaskedAmount(value) ? <MaskedFigure figure={VALUES} /> : formatMoney(value)} parados
    </>
  );
}
