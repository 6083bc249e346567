/** Which lots won't sell before they expire, and what can be done with each. */
import { CalendarCheck } from 'lucide-react';
import { useState } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { formatMoney, hasAmountToShow, MASKED_AMOUNT, type MaybeMasked } from '@/common/money/money-display';
import { countOf } from '@/common/text/counts';
import { matchesSearch } from '@/common/text/search';
import { mergeClassNames } from '@/common/ui/class-names';
import { type BadgeColor, badgeVariants } from '@/common/ui/display/badge';
import { Status, type StatusTone } from '@/common/ui/display/status';
import { Notice } from '@/common/ui/feedback/notice';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { LongTable, type LongTableColumn, LongTableRow, TwoLines } from '@/common/ui/lists/long-table';
import { TableCell } from '@/common/ui/lists/table';
import {
  EXPIRY_LEVELS,
  type ExpiryLevel,
  isExpiryLevelActionable,
  type LotProjection,
} from '@/features/inventory/projections/public/expiry';
import {
  describeLotExpiry,
  EXPIRY_LEVEL_LABELS,
  EXPIRY_LEVEL_TONES,
  expiryActionAdvice,
  formatIsoDateDmy,
  formatRelativeDay,
  formatSalesRate,
} from '@/features/inventory/projections/public/projection-texts';
import type { RestockProjection } from '@/features/inventory/projections/public/use-restock-projection';
import { ACCESOS_DE_ALERTAS_PROYECCIONES } from '@/features/stock/purchase-orders/public/alert-access';
import {
  AccionesDeLote,
  type AccionesDeLoteProps,
  useRetiroDeLote,
} from '@/features/stock/purchase-orders/public/lot-actions';
import { SearchField, TabCard, Totals } from './tab-card';

/**
 * Lists the lots with an expiry date, judged by whether they will sell in time, and lets the user
 * act on each. The projection arrives already computed; this code filters it by status and product
 * name and turns its figures into text. The status can be set from the select or from the badges
 * with counts, which share one state. Access to costs decides whether the risk is printed, masked
 * or left out, in the total and in the rows alike. Withdrawing a lot goes from its row to one
 * dialog held by the tab.
 */
type StatusFilter = 'ALL' | 'ACTIONABLE' | ExpiryLevel;

/**
 * Two entries are wider than a level: 'ALL' skips the test, and 'ACTIONABLE' leaves the choice to
 * isExpiryLevelActionable. The others are compared with the lot's level as they stand, so their
 * values must equal the level names.
 */
const STATUS_FILTERS: readonly (readonly [StatusFilter, string])[] = [
  ['ACTIONABLE', 'Piden acción'],
  ['ALL', 'Todos los lotes'],
  ['vencido', 'Vencidos'],
  ['fuera-de-plazo', 'Fuera de plazo'],
  ['en-riesgo', 'En riesgo'],
  ['vigilar', 'Vigilar'],
  ['ok', 'A tiempo'],
];

/**
 * The order must match the cells of LotRow. The risk column is found by its header text when it
 * has to be hidden, so renaming 'En riesgo' here means changing that filter too.
 */
const COLUMNS: readonly LongTableColumn[] = [
  { header: 'Producto' },
  { header: 'Quedan', width: '62px' },
  { header: 'Caduca', width: '98px' },
  { header: 'Último día de venta', width: '128px' },
  { header: 'Vende', width: '108px' },
  { header: 'Sobrarían', width: '74px' },
  { header: 'Necesita', width: '88px' },
  { header: 'En riesgo', width: '86px' },
  { header: 'Estado', width: '112px' },
  { header: <span className="sr-only">Acciones</span>, width: '136px' },
];

/** Room for the two actions, one below the other. */
const ROW_HEIGHT = 80;

/**
 * The second step from a level to a badge colour: EXPIRY_LEVEL_TONES gives the tone of the level,
 * and this gives the colour of the tone. The Record type makes a new tone without a colour fail to
 * compile.
 */
const BADGES: Record<StatusTone, BadgeColor> = {
  danger: 'red',
  warning: 'orange',
  ok: 'green',
  accent: 'blue',
  off: 'default',
};

/**
 * Counts the lots of one level in the list it is given, and returns 0 when there are none.
 */
const countsBy = (lots: readonly LotProjection[], wanted: ExpiryLevel) =>
  lots.filter(({ level }) => level === wanted).length;

export function ExpiryTab({ projection: { expiry, meta } }: { projection: RestockProjection }) {
  // 'hide' removes the risk column and the total, 'mask' keeps them with masked amounts, and
  // 'show' prints them.
  const mode = useFigure('resources.inventory.projections.expiry.cost');
  const [search, setSearch] = useState('');
  // Opens on the lots that ask for action, so an empty table at first doesn't mean that there are
  // no lots; NoLots tells the two cases apart.
  const [status, setStatus] = useState<StatusFilter>('ACTIONABLE');
  // The hook gives the function that starts a withdrawal and the dialog that goes with it. The
  // dialog is drawn once in the toolbar, outside the long list, and the rows receive just the
  // function.
  const { retirar, dialogoDeRetiro } = useRetiroDeLote();
  const { lots, summary } = expiry;
  // Both tests must pass. With 'en-riesgo' chosen and a search typed, a lot needs exactly that
  // level and a matching product name; with 'ALL', the name alone decides. The order of the
  // projection is kept.
  const rows = lots.filter(
    ({ level, productName }) =>
      (status === 'ALL' || (status === 'ACTIONABLE' ? isExpiryLevelActionable(level) : level === status)) &&
      matchesSearch(productName, search),
  );
  // Covers all the lots of the projection, whatever the filters, because it comes from the summary
  // and not from the rows.
  const valueAtRisk = mode === 'show' ? summary.valueAtRisk : MASKED_AMOUNT;

  return (
    <TabCard
      toolbar={
        <>
          {dialogoDeRetiro}
          <p className="w-full rounded-control bg-recessed px-3.5 py-2 text-sm text-secondary">
            Lo que le queda a cada lote se estima con la existencia actual, suponiendo que se vende primero lo que
            caduca antes. Su último día de venta es la caducidad menos los{' '}
            <strong className="font-semibold text-main">días para consumirlo</strong> del producto (o el margen general
            de {countOf(meta.expiryMarginDays, 'día', 'días')}). Si un lote ya no tiene piezas, ciérralo con «Ya no
            quedan».
          </p>
          <SearchField placeholder="Buscar producto…" value={search} onChange={setSearch} />
          <SelectField
            aria-label="Filtrar por estado"
            value={status}
            onValueChange={(next) => setStatus(next as StatusFilter)}
            className="h-9 w-40"
          >
            {STATUS_FILTERS.map(([value, label]) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectField>
          <div className="flex gap-1.5">
            {EXPIRY_LEVELS.map((level) => {
              // Counted over all the lots, not the filtered rows: with 3 expired lots, the badge
              // says 3 while another level is chosen or a search is typed. A level with none is
              // dimmed but can still be pressed.
              const count = countsBy(lots, level);
              return (
                <button
                  key={level}
                  type="button"
                  aria-pressed={status === level}
                  onClick={() => setStatus(level)}
                  className={badgeVariants({
                    color: BADGES[EXPIRY_LEVEL_TONES[level]],
                    className: mergeClassNames(
                      'tabular-nums',
                      count === 0 && 'opacity-60',
                      status === level && 'ring-1 ring-current',
                    ),
                  })}
                >
                  {EXPIRY_LEVEL_LABELS[level]} {count}
                </button>
              );
            })}
          </div>
          <Totals>
            {mode !== 'hide' && hasAmountToShow(valueAtRisk) && (
              <span title="Costo de lo vencido, fuera de plazo y lo que sobraría al ritmo actual">
                {formatMoney(valueAtRisk)} en riesgo
                {summary.withoutCost > 0 && ` · ${summary.withoutCost} sin costo`}
              </span>
            )}
            <span>
              {rows.length} de {lots.length} lotes
            </span>
          </Totals>
        </>
      }
    >
      {(scroller) =>
        rows.length === 0 ? (
          <NoLots hasLots={lots.length > 0} isActionable={status === 'ACTIONABLE' && search === ''} />
        ) : (
          <LongTable
            label="Caducidades"
            className="min-w-[1070px]"
            columns={COLUMNS.filter(({ header }) => mode !== 'hide' || header !== 'En riesgo')}
            rows={rows}
            rowHeight={ROW_HEIGHT}
            scroller={scroller}
            emptyText=""
          >
            {(lot) => (
              <LotRow
                key={lot.id}
                lot={lot}
                onRetirar={retirar}
                risk={
                  mode === 'hide'
                    ? undefined
                    : mode === 'mask' && lot.valueAtRisk !== null
                      ? MASKED_AMOUNT
                      : lot.valueAtRisk
                }
              />
            )}
          </LongTable>
        )
      }
    </TabCard>
  );
}

/**
 * Chooses the message for a table without rows. The good news is kept for the default status with
 * no search, since only then does an empty result speak for all the lots.
 */
function NoLots({ hasLots, isActionable }: { hasLots: boolean; isActionable: boolean }) {
  // With 12 lots, the default status and no search, no rows means that all sell in time. Add a
  // search and the same emptiness just means that nothing matched. With 0 lots, the first message
  // wins whatever the filters.
  const [title, description] = !hasLots
    ? [
        'Sin lotes con caducidad por vender',
        'Registra la fecha de caducidad al dar de alta o comprar un producto que caduca.',
      ]
    : isActionable
      ? ['Todo se vende a tiempo', 'Ningún lote está vencido, fuera de plazo ni en riesgo de caducar.']
      : ['Ningún lote coincide', 'Prueba con otro estado o búsqueda.'];
  return (
    <Notice icon={<CalendarCheck aria-hidden className="text-success!" />} title={title} description={description} />
  );
}

/**
 * Tells a missing cost from an amount not worth printing: null reads 'sin costo', and a value that
 * hasAmountToShow turns down becomes a dash.
 */
function riskText(value: MaybeMasked | null): string {
  if (value === null) return 'sin costo';
  return hasAmountToShow(value) ? formatMoney(value) : '—';
}

/**
 * The risk has three forms: undefined leaves the cell out, null says that the lot has no cost, and
 * the rest is an amount or its mask. ExpiryTab doesn't mask a null, so a viewer of masked amounts
 * still sees which lots lack a cost.
 */
interface LotRowProps extends Pick<AccionesDeLoteProps, 'onRetirar'> {
  lot: LotProjection;
  /** Undefined where the column is hidden. */
  risk: MaybeMasked | null | undefined;
}

/**
 * Draws one lot. The cell of the risk must vanish exactly when its header does, which holds
 * because ExpiryTab derives both from the same mode.
 */
function LotRow({ lot, risk, onRetirar }: LotRowProps) {
  // A leftover above 0 is marked as danger and brings the needed rate with it: 5 pieces left over
  // show '5' and the required sales rate, while 0 shows a dash in both cells. The measured rate is
  // added under the projected one just when the projected one is lower, say 1 a day against 2.
  const { projectedDailyRate, dailyRate, projectedLeftover: leftover, requiredDailyRate, level, marginDays } = lot;
  // The full text for the tooltip, since the cell cuts both lines short. Empty parts are dropped
  // first, so a lot without advice gets no trailing dash.
  const about = [describeLotExpiry(lot), expiryActionAdvice(lot)].filter(Boolean).join(' — ');
  return (
    <LongTableRow>
      <TableCell className="whitespace-normal">
        <p title={lot.productName} className="line-clamp-2 leading-tight font-medium">
          {lot.productName}
        </p>
        <div title={about} className="text-xs leading-tight text-secondary">
          <p className="line-clamp-2">{describeLotExpiry(lot)}</p>
          <p className="truncate text-main">{expiryActionAdvice(lot)}</p>
        </div>
      </TableCell>
      <TableCell>
        <TwoLines first={`~${lot.remainingQty}`} second={`de ${lot.receivedQty}`} />
      </TableCell>
      <TableCell>
        <TwoLines first={formatIsoDateDmy(lot.expirationDate)} second={formatRelativeDay(lot.daysToExpiry)} />
      </TableCell>
      <TableCell>
        <TwoLines
          first={formatIsoDateDmy(lot.sellByDate)}
          second={lot.marginFromProduct ? `se consume en ${marginDays} d` : `margen ${marginDays} d`}
        />
      </TableCell>
      <TableCell className="whitespace-normal">
        {formatSalesRate(projectedDailyRate)}
        {projectedDailyRate < dailyRate && (
          <p className="text-xs leading-tight text-secondary">mitad de {formatSalesRate(dailyRate)} (pocas ventas)</p>
        )}
      </TableCell>
      <TableCell className={leftover > 0 ? 'font-medium text-danger' : undefined}>
        {leftover > 0 ? leftover : '—'}
      </TableCell>
      <TableCell className="whitespace-normal">
        {requiredDailyRate !== null && leftover > 0 ? formatSalesRate(requiredDailyRate) : '—'}
      </TableCell>
      {risk !== undefined && <TableCell>{riskText(risk)}</TableCell>}
      <TableCell>
        <Status tone={EXPIRY_LEVEL_TONES[level]}>{EXPIRY_LEVEL_LABELS[level]}</Status>
      </TableCell>
      <TableCell className="*:flex-col *:items-stretch">
        <AccionesDeLote lot={lot} access={ACCESOS_DE_ALERTAS_PROYECCIONES.lotes} onRetirar={onRetirar} />
      </TableCell>
    </LongTableRow>
  );
}
