/** What arrived of each product, against what the supplier had confirmed. */
import { memo } from 'react';
import { formatMoney, isMaskedAmount, MASKED_AMOUNT_TEXT } from '@/common/money/money-display';
import { cantidadVigenteDelRenglon } from '@/common/rules/purchase-orders/order-money';
import { Input } from '@/common/ui/fields/input';
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '@/common/ui/lists/table';
import type { FilaDeRenglon } from '../records/order-rows';
import {
  costoEditable,
  type ErrorDeRecepcion,
  leerPiezas,
  type ModoDeLlegada,
  precioParaRecibir,
  type ValoresDelRenglon,
  type ValoresDeRecepcion,
} from './receipt-lines';

/**
 * Takes the line's id so that one function can serve all the rows, and only the fields that
 * changed, so that typing a quantity leaves the cost and the expiry alone.
 */
type ChangeLine = (lineId: string, changes: Partial<ValoresDelRenglon>) => void;

interface ArrivalTableProps {
  /**
   * Each of these needs an entry in values under its id, since the table reads it without a check.
   */
  lines: readonly FilaDeRenglon[];
  values: ValoresDeRecepcion;
  mode: ModoDeLlegada;
  errors: readonly ErrorDeRecepcion[];
  disabled: boolean;
  /** Keeps its identity, so that a typed quantity draws one row. */
  onChange: ChangeLine;
}

/**
 * Hands each row its own values and errors as separate props instead of the whole map and list. A
 * row's props then change only when something about that row does, or when the mode or the
 * disabled state changes for all.
 */
export function ArrivalTable({ lines, values, mode, errors, disabled, onChange }: ArrivalTableProps) {
  // Gives the first message for that line and field, or undefined. Being plain text, it compares
  // equal between renders even when the list of errors is built anew.
  const errorOf = (lineId: string, campo: keyof ValoresDelRenglon) =>
    errors.find((error) => error.lineId === lineId && error.campo === campo)?.mensaje;
  return (
    <Table
      aria-label="Lo que llegó de cada producto"
      className="table-fixed"
      containerClassName="max-h-[40vh] overflow-y-auto"
    >
      <colgroup>
        <col />
        <col className="w-22" />
        <col className="w-32" />
        <col className="w-36" />
      </colgroup>
      <TableHeader className="sticky top-0 z-1">
        <tr>
          <TableHead>Producto</TableHead>
          <TableHead className="text-right">Confirmó</TableHead>
          <TableHead className="text-right">Llegó</TableHead>
          <TableHead className="text-right">Costo c/u</TableHead>
        </tr>
      </TableHeader>
      <TableBody>
        {lines.map((line) => (
          <ArrivalRow
            key={line.id}
            line={line}
            {...values.get(line.id)!}
            mode={mode}
            piecesError={errorOf(line.id, 'llego')}
            costError={errorOf(line.id, 'costo')}
            disabled={disabled}
            onChange={onChange}
          />
        ))}
      </TableBody>
    </Table>
  );
}

/**
 * The captured values are spread into the props one by one, which lets memo compare them as plain
 * values.
 */
interface ArrivalRowProps extends ValoresDelRenglon {
  line: FilaDeRenglon;
  mode: ModoDeLlegada;
  piecesError: string | undefined;
  costError: string | undefined;
  disabled: boolean;
  onChange: ChangeLine;
}

const FIELD = 'h-8 px-2 text-right tabular-nums';
const KNOWN = 'text-right tabular-nums';
/** Room for the error under the field. */
const EDITED = 'whitespace-normal';

/**
 * Drawn again only when one of its props differs in a shallow comparison. That works as long as
 * onChange and the line object keep their identity between renders; a new function each time would
 * draw all the rows for every digit typed in one.
 */
const ArrivalRow = memo(function ArrivalRow(props: ArrivalRowProps) {
  const { line, llego, costo, mode, piecesError, costError, disabled, onChange } = props;
  const { id, productName } = line;
  // The quantity in force is both the number shown under "Confirmó" and the one that the arrived
  // pieces are compared with. A row where they differ is marked as selected: "8" against 10 is,
  // "10" is not.
  const confirmed = cantidadVigenteDelRenglon(line);
  // Null when the line has no price, which the editable field says in its placeholder.
  const price = precioParaRecibir(line);
  // Depends on the mode as well as on the line, so the same line can be a field in one mode and
  // plain text in the other. As text, a masked amount is tested for first, and shows its
  // substitute instead of going through formatMoney.
  const isCostEditable = costoEditable(line, mode);
  return (
    <TableRow data-state={leerPiezas(llego) === confirmed ? undefined : 'selected'} className="[&>td]:py-1">
      <TableCell className="font-medium whitespace-normal">{productName}</TableCell>
      <TableCell className="text-right tabular-nums">{confirmed}</TableCell>
      <TableCell className={mode === 'diferencias' ? EDITED : KNOWN}>
        {mode === 'diferencias' ? (
          <Input
            aria-label={`Llegó de ${productName}`}
            inputMode="numeric"
            value={llego}
            disabled={disabled}
            error={piecesError}
            onChange={({ target }) => onChange(id, { llego: target.value })}
            className={FIELD}
          />
        ) : (
          llego
        )}
      </TableCell>
      <TableCell className={isCostEditable ? EDITED : KNOWN}>
        {isCostEditable ? (
          <Input
            aria-label={`Costo de ${productName}`}
            inputMode="decimal"
            placeholder={price === null ? 'Sin precio' : undefined}
            value={costo}
            disabled={disabled}
            error={costError}
            onChange={({ target }) => onChange(id, { costo: target.value })}
            className={FIELD}
          />
        ) : isMaskedAmount(price) ? (
          MASKED_AMOUNT_TEXT
        ) : (
          formatMoney(price)
        )}
      </TableCell>
    </TableRow>
  );
});
