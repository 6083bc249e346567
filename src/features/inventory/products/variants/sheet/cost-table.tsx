/** The section "Precios": what each variant costs and leaves, and the tax of them all. */
import { memo } from 'react';
import { useWatch } from 'react-hook-form';
import { addCents, fromCents, toCents, type Pesos } from '@/common/money/cents';
import { formatMoney, formatMoneyChange, isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { taxRateText } from '@/common/rules/sales/tax-regime';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import { Field } from '@/common/ui/fields/field';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import { AmountInput } from '../../public/amount-input';
import { SeccionDePrecios } from '../../public/price-section';
import type { ProductFormControl } from '../../public/product-form-control';
import {
  margenSobreCosto,
  type ProductTaxMode,
  resolverImpuestoDelProducto,
  tasaEfectiva,
} from '../../public/product-tax';
import { CeldaDeTexto } from '../../public/table-cell-input';
import { costoDeFila, precioDeFila, type ValidacionDeLaHoja } from './sheet-rows';
import type { FilaDeLaHoja } from './sheet-values';
import type { FilasDeLaHoja } from './use-sheet-rows';
import { type AxisWords, rowLabelOf } from './variants-table';

interface PreciosDeLaHojaProps {
  control: ProductFormControl;
  sheet: FilasDeLaHoja;
  validation: ValidacionDeLaHoja;
  axis: AxisWords;
  seesCosts: boolean;
  /** By product id. */
  costs: ReadonlyMap<string, MaybeMasked | null>;
  /**
   * Decides whether a row gets a cost input, and is handed to `setCost` along with the shared
   * cost.
   */
  isCostOffered: (row: FilaDeLaHoja) => boolean;
  /**
   * Concerns the tax section at the bottom; the cost inputs do not depend on it.
   */
  isTaxEditable: boolean;
  branchRate: number;
  /** Whether the branch shows the VAT. */
  showsTax: boolean;
}

/**
 * The tax rate is worked out once here and given to each row, which computes its own margin from
 * its price and cost. Edits in a row go back through `sheet.change`, so the sheet holds the values
 * and the table keeps none itself.
 */
export function PreciosDeLaHoja(props: PreciosDeLaHojaProps) {
  const { control, sheet, validation, axis, seesCosts, costs, isCostOffered, isTaxEditable, branchRate, showsTax } =
    props;
  // The rows are memoised. A new function on each render would make them all render again whenever
  // one cell is typed into.
  const change = useStableCallback(sheet.change);
  // Watching just these three fields makes the margins follow a tax that is being edited. The cast
  // relies on their order, so the names and the tuple have to change together.
  const [taxMode, taxCustom, taxCustomRate] = useWatch({
    control,
    name: ['taxMode', 'taxCustom', 'taxCustomRate'],
  }) as [ProductTaxMode['taxMode'], ProductTaxMode['taxCustom'], ProductTaxMode['taxCustomRate']];
  // A branch that does not show the VAT counts with 0, whatever tax the product has. What is left
  // is then the plain difference, as the note under the table tells the user.
  const rate = showsTax ? tasaEfectiva(resolverImpuestoDelProducto(taxMode, taxCustom, taxCustomRate), branchRate) : 0;
  return (
    <div className="flex flex-col gap-3">
      <p className="text-sm text-secondary">
        El precio de cada {axis.word} va en la tabla de Variantes. Aquí, lo que te cuesta y lo que te deja.
      </p>
      {seesCosts && (
        <Field label="Mismo costo" className="w-40">
          <AmountInput
            aria-label="Mismo costo para todas"
            value={sheet.cost}
            onChange={({ target }) => sheet.setCost(target.value, isCostOffered)}
          />
        </Field>
      )}
      <Table>
        <TableHeader>
          <tr>
            <TableHead>{axis.title}</TableHead>
            <TableHead className="text-right">Precio</TableHead>
            <TableHead className="w-32 text-right">Costo</TableHead>
            <TableHead className="text-right">Te deja</TableHead>
          </tr>
        </TableHeader>
        <TableBody>
          {sheet.rows.map((row, place) => (
            <FilaDeCostoDeVariante
              key={row.clave}
              change={change}
              row={row}
              place={place}
              axis={axis}
              rate={rate}
              error={validation.porFila.get(row.clave)?.cost}
              isOffered={isCostOffered(row)}
              isStoredMasked={row.productId !== null && isMaskedAmount(costs.get(row.productId))}
            />
          ))}
        </TableBody>
      </Table>
      <p className="text-xs text-secondary">
        {showsTax
          ? '«Te deja» ya descuenta el IVA: de la diferencia entre precio y costo (los dos con IVA), el SAT se lleva el IVA y el de tu compra se acredita. El margen es qué parte del precio te queda; no es un impuesto.'
          : 'Tu sucursal no cobra IVA: «Te deja» es el precio menos el costo. El margen es qué parte del precio te queda.'}
      </p>
      <SeccionDePrecios control={control} importes={false} precioEditable={isTaxEditable} />
    </div>
  );
}

interface FilaDeCostoProps {
  change: FilasDeLaHoja['change'];
  row: FilaDeLaHoja;
  place: number;
  axis: AxisWords;
  /**
   * A fraction, such as 0.16, and not a percentage.
   */
  rate: number;
  /**
   * Undefined when the validation has nothing to say about this row's cost.
   */
  error: string | undefined;
  isOffered: boolean;
  /**
   * True when the stored cost arrived masked. A new row has no product id and so is never masked.
   */
  isStoredMasked: boolean;
}

/**
 * Memoised, so typing in one row need not render the others. That works only while the props stay
 * the same between renders, which is why the parent passes plain values and a stable `change`.
 */
const FilaDeCostoDeVariante = memo(function FilaDeCostoDeVariante(props: FilaDeCostoProps) {
  const { change, row, place, axis, rate, error, isOffered, isStoredMasked } = props;
  const label = rowLabelOf(row, place, axis);
  // Null when the row has no usable price. A price of 0 is shown as a dash too.
  const price = precioDeFila(row);
  // The cost cell has three states: an input where a cost may be entered, the masked figure where
  // one is stored but hidden, and a dash otherwise. An offered row gets the input even if its
  // stored cost is masked. Where the cost is masked the margin is too, since price and margin
  // together would give the cost away.
  const isMasked = !isOffered && isStoredMasked;
  return (
    <TableRow>
      <TableCell className="max-w-48 truncate font-medium">{label}</TableCell>
      <TableCell className="text-right">{price !== null && price > 0 ? formatMoney(price) : '—'}</TableCell>
      <TableCell className="text-right whitespace-normal">
        {isOffered ? (
          <CeldaDeTexto
            label={`Costo de ${label}`}
            error={error}
            inputProps={{
              inputMode: 'decimal',
              placeholder: '0.00',
              className: 'text-right tabular-nums',
              value: row.cost,
              // Addressed by the row's key and not by its place, which changes when rows are
              // moved.
              onChange: ({ target }) => change(row.clave, { cost: target.value }),
            }}
          />
        ) : isMasked ? (
          <MaskedFigure />
        ) : (
          '—'
        )}
      </TableCell>
      <TableCell className="text-right">
        {isMasked ? <MaskedFigure /> : <Leaves price={price} cost={costoDeFila(row)} rate={rate} />}
      </TableCell>
    </TableRow>
  );
});

/** "$50.00", "−$8.00" */
const signedMoney = (amount: Pesos): string => (amount < 0 ? formatMoneyChange(amount) : formatMoney(amount));

/**
 * What a sale leaves after cost and VAT, with the margin beside it. A loss is shown in the warning
 * colour, and the VAT is explained in the tooltip only when there is some.
 */
function Leaves({ price, cost, rate }: { price: Pesos | null; cost: Pesos | null; rate: number }) {
  const figures = margenSobreCosto(price, cost, rate);
  // No figures can be worked out for this price and cost, so the cell shows a dash.
  if (!figures) return '—';
  const { importe, margen, ivaAlSat } = figures;
  // Price minus cost is put together again from its two parts, in whole cents so that no fraction
  // creeps in. With a price of 116, a cost of 58 and a rate of 0.16, 50 is left and 8 is VAT: the
  // tooltip speaks of a difference of 58, and 8 is 16 % of the 50.
  const difference = fromCents(addCents(toCents(importe), toCents(ivaAlSat)));
  return (
    <span
      title={
        ivaAlSat === 0
          ? undefined
          : `De la diferencia de ${signedMoney(difference)}, ${signedMoney(ivaAlSat)} son IVA para el SAT (el ${taxRateText(rate)} de lo que te queda)`
      }
      className={importe < 0 ? 'text-warning' : undefined}
    >
      {signedMoney(importe)}
      <span className="ml-1.5 text-xs text-secondary">margen {margen.toLocaleString('es-MX')} %</span>
    </span>
  );
}
