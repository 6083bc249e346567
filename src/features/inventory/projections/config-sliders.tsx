/** The sliders of the alert settings, each with a worked example of the value that is being chosen. */
import { CircleHelp } from 'lucide-react';
import { PROJECTION_CONFIG_BOUNDS } from '@/common/rules/stock/projection-settings';
import { countOf } from '@/common/text/counts';
import { Label } from '@/common/ui/fields/label';
import { Slider } from '@/common/ui/fields/slider';
import { Tooltip, TooltipContent, TooltipTrigger } from '@/common/ui/overlays/tooltip';
import { type ConfigDraft, warningFloor } from './config-draft';
import { CONFIG_EXAMPLES } from './config-examples';

interface Setting {
  /**
   * Ties the label, the output, the slider and the hint (`id` plus `-hint`) together, and is the
   * React key too, so it must be unique on the page.
   */
  id: string;
  /**
   * The same key looks up the value in the draft, the range in `PROJECTION_CONFIG_BOUNDS` and the
   * worked example in `CONFIG_EXAMPLES`, so a new setting needs an entry in each of them.
   */
  setting: keyof ConfigDraft;
  label: string;
  hint: string;
  /**
   * `SettingSlider` takes 1 when this is left out.
   */
  step?: number;
  /** The value is the most that still counts. */
  isLimit?: boolean;
  /**
   * Meant for a single entry, since only one control can hold the focus.
   */
  autoFocus?: boolean;
}

interface SettingsSection {
  title: string;
  subtitle: string;
  settings: readonly Setting[];
}

/**
 * Sections and sliders are drawn in this order. The hints are fixed text: a number quoted in one,
 * such as the 14 days in that of the coverage, doesn't follow the rule it describes and has to be
 * edited along with it.
 */
const SECTIONS: readonly SettingsSection[] = [
  {
    title: 'Cuándo avisar',
    subtitle: 'Qué sale en Recepción y qué llega marcado a la lista de compras.',
    settings: [
      {
        id: 'cfg-critical',
        setting: 'criticalThreshold',
        label: 'Urgente si alcanza para',
        isLimit: true,
        autoFocus: true,
        hint: 'O si ya está debajo de su mínimo. Llega marcado a la lista de compras.',
      },
      {
        id: 'cfg-warning',
        setting: 'warningThreshold',
        label: 'Pronto si alcanza para',
        isLimit: true,
        hint: 'O si llegó justo a su mínimo. Sale en Recepción; en la lista espera a que alguien lo marque.',
      },
      {
        id: 'cfg-dead',
        setting: 'deadStockThresholdDays',
        label: 'Sin ventas para «stock muerto»',
        step: 10,
        hint: 'También decide «Por revisar» (en su mínimo pero sin ventas) y los agotados que no se marcan solos. Un producto nuevo no cuenta hasta cumplir estos días.',
      },
      {
        id: 'cfg-expiry-margin',
        setting: 'expiryMarginDays',
        label: 'Margen general antes de caducar',
        hint: 'Para productos sin «Días para consumirlo» en su ficha. Un lote debe venderse a más tardar estos días antes de caducar; si al ritmo de venta no se alcanza, se avisa desde ya.',
      },
    ],
  },
  {
    title: 'Cuánto pedir',
    subtitle: 'Cómo se calcula la venta diaria y la cantidad sugerida.',
    settings: [
      {
        id: 'cfg-history',
        setting: 'historicalDays',
        label: 'Ventas a considerar',
        step: 15,
        hint: 'Ventana para calcular la venta diaria. Sólo cuentan los días en que hubo existencias.',
      },
      {
        id: 'cfg-buffer',
        setting: 'safetyBufferDays',
        label: 'Días de anticipación',
        hint: 'Lo que tarda en llegar un pedido más un margen: adelanta «Pedir antes del» y suma a la compra lo que se vende mientras llega.',
      },
      {
        id: 'cfg-coverage',
        setting: 'reorderCoverageDays',
        label: 'Cobertura de la compra',
        step: 5,
        hint: 'Días de venta que cubre la cantidad sugerida (con pocas ventas registradas, 14 como máximo). Alcanza para salir de «Pronto», pero nunca más de lo que se vende antes de caducar.',
      },
    ],
  },
];

const EXAMPLE_DELAY_MS = 150;

/**
 * Also passed by itself as the slider's `endTextOf`, so the texts for the ends carry no «≤», even
 * where the chosen value does.
 */
const daysText = (days: number) => countOf(days, 'día', 'días');

interface SettingSliderProps extends Setting {
  draft: ConfigDraft;
  onChange: (changes: Partial<ConfigDraft>) => void;
}

/**
 * Keeps no state of its own: the value comes from `draft`, and a move leaves through `onChange` as
 * an object with just the changed key. The parent has to merge that into its draft, or the other
 * settings would be lost and the slider wouldn't follow.
 */
function SettingSlider(props: SettingSliderProps) {
  const { id, setting, label, hint, step = 1, isLimit, autoFocus, draft, onChange } = props;
  // `min` isn't used for `warningThreshold`: its slider starts at `warningFloor` of the critical
  // threshold in the draft, so its lower end shifts when the other slider moves.
  const { min, max } = PROJECTION_CONFIG_BOUNDS[setting];
  const value = draft[setting];
  // A limit of 7 reads «≤ 7 días», and a plain setting of 10 reads «10 días». The visible output
  // and the slider's `valueText` share this text, so what is seen and what is announced agree.
  const textOf = (days: number) => (isLimit ? `≤ ${daysText(days)}` : daysText(days));
  return (
    <div>
      <div className="flex items-center gap-1">
        <Label htmlFor={id}>{label}</Label>
        <Tooltip>
          <TooltipTrigger
            delay={EXAMPLE_DELAY_MS}
            aria-label={`Ejemplo: ${label}`}
            className="rounded-full p-1 text-secondary hover:text-main"
          >
            <CircleHelp aria-hidden className="size-3.5" />
          </TooltipTrigger>
          <TooltipContent side="top" className="flex max-w-80 flex-col gap-1.5 p-3">
            <span className="font-semibold">Ejemplo</span>
            {CONFIG_EXAMPLES[setting](draft).map((line) => (
              <span key={line}>{line}</span>
            ))}
          </TooltipContent>
        </Tooltip>
        <output htmlFor={id} className="ml-auto font-display font-semibold tabular-nums">
          {textOf(value)}
        </output>
      </div>
      <Slider
        id={id}
        autoFocus={autoFocus}
        min={setting === 'warningThreshold' ? warningFloor(draft.criticalThreshold) : min}
        max={max}
        step={step}
        value={value}
        valueText={textOf(value)}
        endTextOf={daysText}
        aria-describedby={`${id}-hint`}
        onValueChange={(next) => onChange({ [setting]: next })}
      />
      <p id={`${id}-hint`} className="mt-0.5 text-xs text-secondary">
        {hint}
      </p>
    </div>
  );
}

/**
 * Every slider gets the whole draft, not just its own value, because the range of one setting and
 * the examples may depend on others. The result is an array of sections without a wrapper, so the
 * layout around them belongs to the caller.
 */
export const ConfigSliders = ({ draft, onChange }: Pick<SettingSliderProps, 'draft' | 'onChange'>) =>
  SECTIONS.map(({ title, subtitle, settings }) => (
    <section key={title} className="flex min-w-0 flex-col gap-3.5">
      <header>
        <h3 className="font-semibold">{title}</h3>
        <p className="text-sm text-secondary">{subtitle}</p>
      </header>
      {settings.map((setting) => (
        <SettingSlider key={setting.id} {...setting} draft={draft} onChange={onChange} />
      ))}
    </section>
  ));
