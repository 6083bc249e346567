/** What arrived, with what it cost and when it expires. */
import { useState } from 'react';
import { formatMoney } from '@/common/money/money-display';
import { LONGEST_REFERENCE } from '@/common/rules/orders/message-limits';
import { cantidadVigenteDelRenglon } from '@/common/rules/purchase-orders/order-money';
import { countOf, formatCount } from '@/common/text/counts';
import { matchesSearch } from '@/common/text/search';
import { mergeClassNames } from '@/common/ui/class-names';
import { Alert } from '@/common/ui/feedback/alert';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { LabeledCheckbox } from '@/common/ui/fields/labeled-checkbox';
import { PartialDayInput } from '@/common/ui/fields/partial-day-input';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { AmountInput } from '@/features/inventory/products/public/amount-input';
import type { FilaDeRenglon } from '../records/order-rows';
import type { PurchaseOrderView } from '../records/order-view';
import { ArrivalTable } from './arrival-table';
import { leerPiezas, type ModoDeLlegada, precioParaRecibir } from './receipt-lines';
import type { Receipt } from './use-receipt';

/**
 * The order gives what was confirmed, and the receipt holds what is being captured along with the
 * totals worked out from it. The sections of this step share that one receipt, so a change in one
 * shows in the others.
 */
interface StepProps {
  pedido: PurchaseOrderView;
  receipt: Receipt;
}

/**
 * The changes beyond these are only counted, which keeps the list short for a large order.
 */
const SHOWN_COST_CHANGES = 4;
/**
 * A line with no pieces left in force needs no price, so it must not ask the user for one.
 */
const lacksPrice = (line: FilaDeRenglon) => precioParaRecibir(line) === null && cantidadVigenteDelRenglon(line) > 0;

/**
 * The sections depend on the order and on the answer to whether everything arrived. The table of
 * lines appears when there were differences, but also when all arrived and some line has no price,
 * since its cost must still be captured. A failure to read the products shows a warning with a
 * retry and leaves the rest of the step usable.
 */
export function ArrivalStep({ pedido, receipt }: StepProps) {
  const { captured, change, isBusy, products, outsideCatalogue } = receipt;
  // Taken from the order, not from what is typed, so a line stays in the table while its cost is
  // being entered.
  const unpriced = pedido.renglones.filter(lacksPrice);
  const confirmed = pedido.totales.piezasConfirmadas;
  return (
    <div className="flex flex-col gap-4">
      {!pedido.conCostos && unpriced.length > 0 && (
        <Alert kind="warning">
          {countOf(unpriced.length, 'producto llega', 'productos llegan')} sin precio: captura lo que costó cada pieza
          según la nota del proveedor. Los demás ya tienen precio.
        </Alert>
      )}
      {outsideCatalogue.length > 0 && (
        <Alert kind="warning">
          {outsideCatalogue.map(({ productName }) => `«${productName}»`).join(', ')}{' '}
          {outsideCatalogue.length === 1 ? 'ya no está' : 'ya no están'} en el catálogo: lo que llegó no entra al
          inventario, pero sí se debe.
        </Alert>
      )}
      <ArrivalQuestion
        mode={captured.mode}
        confirmed={confirmed}
        disabled={isBusy}
        onChoose={(mode) => change({ mode })}
      />
      {(captured.mode === 'diferencias' || unpriced.length > 0) && (
        <Arrived pedido={pedido} receipt={receipt} unpriced={unpriced} />
      )}
      {products.error && (
        <Alert
          kind="warning"
          title="No se pudieron leer los productos"
          action={<RetryButton onClick={() => void products.refetch()} />}
        >
          Sin ellos no se anotan caducidades ni cambian los costos del catálogo.
        </Alert>
      )}
      <ExpiryDates pedido={pedido} receipt={receipt} />
      <CatalogueCosts receipt={receipt} />
      <Shipping receipt={receipt} />
      <Field label="Factura o remisión" optional className="-mb-4 max-w-80">
        <Input
          value={captured.invoice}
          maxLength={LONGEST_REFERENCE}
          disabled={isBusy}
          onChange={({ target }) => change({ invoice: target.value })}
        />
      </Field>
      <TotalLine pedido={pedido} receipt={receipt} />
    </div>
  );
}

interface ArrivalQuestionProps {
  mode: ModoDeLlegada;
  confirmed: number;
  disabled: boolean;
  onChoose: (mode: ModoDeLlegada) => void;
}

/**
 * Two toggle buttons of which the one for the current mode is pressed. That one also takes the
 * focus when the question is first drawn; React applies autoFocus on mounting only, so a later
 * choice doesn't move it. The visible question is hidden from screen readers because the group
 * already carries the same words as its label.
 */
function ArrivalQuestion({ mode, confirmed, disabled, onChoose }: ArrivalQuestionProps) {
  // Each entry is the mode, the title and the help text. The first help repeats the confirmed
  // pieces so that the user can compare them with the delivery before answering.
  const answers: readonly [ModoDeLlegada, string, string][] = [
    ['todo', 'Sí, todo llegó', `${formatCount(confirmed)} piezas, como las confirmó`],
    ['diferencias', 'Hubo diferencias', 'Faltó algo o llegó dañado'],
  ];
  return (
    <div role="group" aria-label="¿Llegó lo que confirmó?" className="flex flex-col gap-1.5">
      <p aria-hidden className="text-sm font-medium">
        ¿Llegó lo que confirmó?
      </p>
      <div className="grid gap-2 sm:grid-cols-2">
        {answers.map(([key, title, help]) => (
          <button
            key={key}
            type="button"
            aria-pressed={mode === key}
            disabled={disabled}
            autoFocus={mode === key}
            onClick={() => onChoose(key)}
            className={mergeClassNames(
              'rounded-control border border-line-strong px-3 py-2 text-left not-disabled:hover:bg-hovered',
              'aria-pressed:border-accent-tone aria-pressed:bg-accent-soft disabled:opacity-50',
            )}
          >
            <span className="block font-medium">{title}</span>
            <span className="block text-sm text-secondary">{help}</span>
          </button>
        ))}
      </div>
    </div>
  );
}

/**
 * Serves two cases with one table. With differences it offers the whole order and a search;
 * otherwise it lists just the lines without a price, and the search is neither drawn nor applied.
 */
function Arrived({ pedido, receipt, unpriced }: StepProps & { unpriced: readonly FilaDeRenglon[] }) {
  const { captured, values, errors, isBusy, totals, products } = receipt;
  const [search, setSearch] = useState('');
  /** A product may have got its codes after it was ordered. */
  const isFound = ({ productName, productSku, productBarcode, productId }: FilaDeRenglon) => {
    // Until the products are loaded this is undefined, and the search works with the name and
    // codes kept on the line alone.
    const product = products.data?.get(productId);
    return matchesSearch([productName, productSku, productBarcode, product?.sku, product?.barcode], search);
  };
  // The table's rows are memoized, and a new function on each render would draw them all again for
  // each typed digit.
  const changeLine = useStableCallback(receipt.changeLine);
  const hasDifferences = captured.mode === 'diferencias';
  // The search narrows only what is drawn. A line that doesn't match keeps its captured values.
  const shown = hasDifferences ? pedido.renglones.filter(isFound) : unpriced;
  // Counted over the whole order, not over the lines shown, so searching doesn't alter the summary
  // below. It compares the number read from the text with the confirmed one, and it needs an entry
  // in values for each line of the order.
  const changed = pedido.renglones.filter(
    (line) => leerPiezas(values.get(line.id)!.llego) !== cantidadVigenteDelRenglon(line),
  );
  // Compared with the received pieces for the closing line. With 10 confirmed and 8 received, 2
  // are missing; with 12 received the difference of -2 is shown as 0. The count of different
  // products still tells that something changed.
  const confirmed = pedido.totales.piezasConfirmadas;
  return (
    <section aria-label="Lo que llegó" className="flex flex-col gap-2">
      <h3 className="text-sm font-medium">Lo que llegó</h3>
      {hasDifferences ? (
        <Input
          type="search"
          aria-label="Busca el producto que llegó distinto"
          placeholder="Busca el producto que llegó distinto"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      ) : (
        <p className="text-sm text-secondary">Estos llegaron sin precio: captura cuánto costó cada pieza.</p>
      )}
      <ArrivalTable
        lines={shown}
        values={values}
        mode={captured.mode}
        errors={errors}
        disabled={isBusy}
        onChange={changeLine}
      />
      {hasDifferences && (
        <p className="text-sm text-secondary">
          {changed.length === 0
            ? 'Todo coincide con lo confirmado.'
            : `Faltan ${formatCount(Math.max(0, confirmed - totals.piezas))} de ${formatCount(confirmed)} piezas · ${countOf(changed.length, 'producto distinto', 'productos distintos')}.`}
        </p>
      )}
    </section>
  );
}

/**
 * Asks for a date per perishable line that has pieces arriving, and finds each field's error by
 * line and field name. Dates before the receipt's today are below the field's minimum.
 */
function ExpiryDates({ pedido, receipt }: StepProps) {
  const { products, values, errors, isBusy, changeLine, today } = receipt;
  // A product counts as perishable when it has a number of days to be consumed, and 0 is such a
  // number; null, or a product that isn't loaded, leaves the line out. The pieces are read from
  // the typed text: "3" shows the date field, while "", "0" and text that isn't a number hide it.
  const perishable = pedido.renglones.filter(({ id, productId }) => {
    const days = products.data?.get(productId)?.consumptionDays ?? null;
    return days !== null && Number(values.get(id)!.llego) > 0;
  });
  // Leaves out the heading as well, so an order without perishables shows no empty section.
  if (perishable.length === 0) return null;
  return (
    <section aria-label="Caducidad de lo perecedero" className="flex flex-col gap-2">
      <h3 className="text-sm font-medium">Caducidad de lo perecedero</h3>
      <p className="-mt-1.5 text-sm text-secondary">
        Sólo los productos con «días para consumirlo»; cada uno nace como lote. Sin fecha, no se avisa cuándo caduca.
      </p>
      <div className="grid gap-x-4 sm:grid-cols-2">
        {perishable.map(({ id, productName }) => (
          <Field
            key={id}
            label={`Caducidad de ${productName}`}
            error={errors.find(({ lineId, campo }) => lineId === id && campo === 'caducidad')?.mensaje}
          >
            <PartialDayInput
              data-own-partial-error
              min={today}
              value={values.get(id)!.caducidad}
              disabled={isBusy}
              onChange={(caducidad) => changeLine(id, { caducidad })}
            />
          </Field>
        ))}
      </div>
    </section>
  );
}

/**
 * Offers to carry the supplier's costs over to the catalogue and lists what would change, with the
 * old cost beside the new one. A product that had none reads "sin costo" instead of an amount.
 */
function CatalogueCosts({ receipt }: Pick<StepProps, 'receipt'>) {
  const { options, captured, change, catalogueChanges, isBusy } = receipt;
  if (!options.catalogo) return null;
  // With 6 changes, 4 are listed and 2 counted. With 3 the result is -1, and the closing item is
  // left out, as it is with exactly 4.
  const hidden = catalogueChanges.length - SHOWN_COST_CHANGES;
  return (
    <div>
      <LabeledCheckbox
        label="Actualizar el costo del catálogo"
        checked={captured.updatesCatalogue}
        disabled={isBusy}
        onCheckedChange={(updatesCatalogue) => change({ updatesCatalogue })}
      />
      <ul className="pl-6 text-sm text-secondary">
        {catalogueChanges.slice(0, SHOWN_COST_CHANGES).map(({ nombre, antes, despues }, at) => (
          <li key={at}>
            {nombre}: {antes === null ? 'sin costo' : formatMoney(antes)} → {formatMoney(despues)}, como lo cobró el
            proveedor
          </li>
        ))}
        {hidden > 0 && <li>y {hidden} más</li>}
      </ul>
    </div>
  );
}

/**
 * With an agreed shipping cost the amount field is there from the start; without one it appears
 * only once the user ticks that shipping was charged. An empty field shows no error of its own, so
 * the user isn't corrected before typing anything.
 */
function Shipping({ receipt }: Pick<StepProps, 'receipt'>) {
  const { options, captured, change, agreed, shipping, isBusy } = receipt;
  if (!options.envio) return null;
  // Null means that the user hasn't touched the field, which then shows the agreed amount: 50
  // appears as "50.00". An emptied field is "" and stays empty, because ?? replaces only null and
  // undefined; with || the agreed amount would jump back in while the user is correcting it.
  const text = captured.shippingText ?? (agreed > 0 ? agreed.toFixed(2) : '');
  return (
    <div>
      {agreed <= 0 && (
        <LabeledCheckbox
          label="Cobró envío"
          checked={captured.chargedShipping}
          disabled={isBusy}
          onCheckedChange={(chargedShipping) => change({ chargedShipping })}
        />
      )}
      {(agreed > 0 || captured.chargedShipping) && (
        <Field
          label="Envío que cobró"
          mark="required"
          className="max-w-80"
          error={text.trim() !== '' && shipping.falta}
          hint={
            agreed > 0
              ? `Se acordaron ${formatMoney(agreed)}. Si cobró otra cantidad, corrígela aquí (0 si no cobró).`
              : 'Lo que cobró por llevarlo, aparte de los productos.'
          }
        >
          <AmountInput
            placeholder="50.00"
            value={text}
            disabled={isBusy}
            onChange={({ target }) => change({ shippingText: target.value })}
          />
        </Field>
      )}
    </div>
  );
}

/**
 * Adds up the step in one line. An order without costs gets the pieces alone, with no amounts.
 * Shipping and what is left to pay are mentioned only when they are above zero.
 */
function TotalLine({ pedido, receipt }: StepProps) {
  // The same totals that the summary of differences uses, so both speak of the same number of
  // pieces.
  const { piezas, recibido, envio, resumen } = receipt.totals;
  const pieces = <b className="font-semibold text-main">{formatCount(piezas)}</b>;
  return (
    <p className="rounded-control bg-recessed px-3 py-2 text-secondary tabular-nums">
      {pedido.conCostos ? (
        <>
          Llegan {pieces} piezas por <b className="font-semibold text-main">{formatMoney(recibido)}</b>
          {envio > 0 && ` + envío ${formatMoney(envio)}`}
          {resumen.falta > 0 && ` · falta pagar ${formatMoney(resumen.falta)}`}
        </>
      ) : (
        <>Llegan {pieces} piezas. Lo que se debe lo dice «Registrar pago», en la hoja del pedido.</>
      )}
    </p>
  );
}
