/** Figure tiles in every state. */
import { formatMoney, MASKED_AMOUNT } from '@/common/money/money-display';
import { Sparkline } from '@/common/ui/charts/sparkline';
import { FigureTile } from '@/common/ui/display/figure-tile';
import { periodChange } from '@/common/ui/display/period-change';
import type { KitGroup } from '../section';

/**
 * The seven values add up to 111,250, the amount given to the «Ingreso bruto» tile that draws
 * them, so a change here needs the same change there.
 */
const WEEK = [12_400, 15_100, 9800, 17_300, 16_200, 21_000, 19_450];
const EARLIER = 'vs. 13 dic – 19 dic';

/**
 * A value of undefined means loading when it stands alone and failure when an error comes with it.
 * The third argument of periodChange says which direction is good: 8,420 against 6,100 is a rise,
 * yet for expenses falling is the good side. WEEK is reversed with toReversed, which returns a
 * copy; reverse would turn the shared array around for the income tile as well. The last two
 * sparklines cover a flat series and a single point.
 */
const Tiles = () => (
  <div className="col-span-full grid grid-cols-4 gap-3">
    <FigureTile label="Socios activos" value="6,316" note="Membresías vigentes" tone="success" />
    <FigureTile label="Cargando" value={undefined} note="Próximos 7 días" tone="warning" />
    <FigureTile label="Cifra oculta" value={MASKED_AMOUNT} note="26 días en el rango" />
    <FigureTile
      label="Total de gastos"
      value={undefined}
      error={{ message: 'La lectura local falló.' }}
      onRetry={() => {}}
    />
    <FigureTile
      label="Ingreso bruto"
      value={formatMoney(111_250)}
      change={periodChange(111_250, 98_900, 'subir-es-bueno')}
      changeLabel={EARLIER}
    >
      <Sparkline values={WEEK} color="success" />
    </FigureTile>
    <FigureTile
      label="Egresos"
      value={formatMoney(8420)}
      change={periodChange(8420, 6100, 'bajar-es-bueno')}
      changeLabel={EARLIER}
    >
      <Sparkline values={WEEK.toReversed()} color="danger" />
    </FigureTile>
    <FigureTile
      label="Comisiones de las terminales de todas las sucursales"
      value={formatMoney(1310)}
      change={periodChange(1310, 1350, 'neutro')}
      changeLabel={EARLIER}
    >
      <Sparkline values={[187, 187, 187]} />
    </FigureTile>
    <FigureTile
      label="Balance neto"
      value={<span className="text-danger">{formatMoney(-12_345_678.9)}</span>}
      note="Ingreso neto menos egresos"
    >
      <Sparkline values={[5]} />
    </FigureTile>
  </div>
);

export const group: KitGroup = { title: 'Cifras', sections: [Tiles] };
