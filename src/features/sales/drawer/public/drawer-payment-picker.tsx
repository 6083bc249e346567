/** The choice of how to pay, with what the drawer holds under its cash option. */
import { LoaderCircle } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import type { Pesos } from '@/common/money/cents';
import { formatMoney } from '@/common/money/money-display';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import type { EstadoDelEfectivo } from './drawer-sufficiency';

/**
 * `Forma` is the screen's own union of codes: `opciones` needs a title and a help for each of
 * them, even for one that `formas` leaves out.
 */
interface FormaDePagoDelCajonProps<Forma extends string> {
  leyenda?: string;
  /** In display order. */
  formas: readonly Forma[];
  opciones: Readonly<Record<Forma, { titulo: string; ayuda: string }>>;
  /** The one that pays from the drawer. Too little cash doesn't disable it: the screen decides whether to confirm. */
  formaEfectivo: Forma;
  /**
   * Null while nothing is chosen: no option then shows its details, so neither the drawer's line
   * nor `detalle` appears.
   */
  valor: Forma | null;
  onCambio: (forma: Forma) => void;
  efectivo: EstadoDelEfectivo;
  /** Null when the viewer may not see it. */
  importe: Pesos | null;
  /** `deOtraPersona` of the drawer. */
  duenoDelCajon?: string | null;
  disabled?: boolean;
  /** Disables the cash option, and is shown as its help. */
  motivoSinEfectivo?: string | null;
  /** Shown under the chosen option: a reference field, a note. */
  detalle?: (forma: Forma, titleId: string) => ReactNode;
}

const NO_OPEN_DRAWER = 'Abre tu turno de caja para pagar en efectivo.';

export function FormaDePagoDelCajon<Forma extends string>(props: FormaDePagoDelCajonProps<Forma>) {
  const { leyenda = '¿Cómo se paga?', formas, opciones, formaEfectivo, valor, efectivo, duenoDelCajon } = props;
  // Called before the early return, because React needs the same hooks in the same order at every
  // render.
  const id = useId();
  if (formas.length === 0) return null;
  // A reason given by the screen wins over the missing session. While the drawer is still being
  // read, or holds too little, this is false and cash can be chosen.
  const whyNoCash = props.motivoSinEfectivo || (efectivo.estado === 'sin-turno' && NO_OPEN_DRAWER);
  const otherForms = formas.filter((forma) => forma !== formaEfectivo);
  // Why cash is disabled goes before whose drawer pays. With neither, the value is falsy and the
  // option keeps its own `ayuda`.
  const cashHelp =
    whyNoCash || (duenoDelCajon && `Sale ahora del cajón del turno de ${duenoDelCajon} y aparece en su corte.`);

  return (
    <div className="flex flex-col gap-1">
      <p id={id} className="text-sm font-medium">
        {leyenda}
      </p>
      <RadioGroup
        aria-labelledby={id}
        value={valor ?? ''}
        onValueChange={(chosen) => props.onCambio(chosen as Forma)}
        disabled={props.disabled}
        className="gap-1.5"
      >
        {formas.map((forma) => {
          const isCash = forma === formaEfectivo;
          const titleId = `${id}-${forma}`;
          return (
            <RadioItem
              key={forma}
              card
              value={forma}
              disabled={isCash && Boolean(whyNoCash)}
              description={(isCash && cashHelp) || opciones[forma].ayuda}
              className="py-2"
              details={
                forma === valor && (
                  <>
                    {isCash && <LineaDelCajon efectivo={efectivo} importe={props.importe} otherForms={otherForms} />}
                    {props.detalle?.(forma, titleId)}
                  </>
                )
              }
            >
              <span id={titleId} className="font-medium">
                {opciones[forma].titulo}
              </span>
            </RadioItem>
          );
        })}
      </RadioGroup>
    </div>
  );
}

interface LineaDelCajonProps {
  efectivo: EstadoDelEfectivo;
  importe: Pesos | null;
  otherForms: readonly string[];
}

/**
 * Each return narrows `efectivo` for the lines after it. With 500 in the drawer, a payment of 800
 * gets the warning, and one of 300 gets "En el cajón" 500 and the 200 that remain.
 */
function LineaDelCajon({ efectivo, importe, otherForms }: LineaDelCajonProps) {
  const showsCash = useFigure('sales.day_sales.expected_cash') === 'show';
  if (efectivo.estado === 'consultando')
    return (
      <p className="flex items-center gap-1.5 text-sm text-secondary">
        <LoaderCircle aria-hidden className="size-3.5 animate-spin" />
        Consultando el efectivo del cajón…
      </p>
    );
  // Ends 'sin-turno', for which the cash option is disabled with its reason as help, and leaves
  // the three states that carry `enCaja`.
  if (!('enCaja' in efectivo)) return null;
  const enCaja = formatMoney(efectivo.enCaja);
  // The two amounts are hidden independently: `showsCash` rules the drawer's, a null `importe` the
  // payment's, and words take their place. The advice follows what else is offered: approval if
  // 'PENDING' is among the other forms, another form if there is one, else nothing.
  if (efectivo.estado === 'no-alcanza')
    return (
      <p role="alert" className="text-sm text-warning">
        {showsCash ? `En el cajón hay ${enCaja}: no alcanza para ` : 'No alcanza el efectivo del cajón para '}
        {importe === null ? 'este pago' : formatMoney(importe)}
        {otherForms.includes('PENDING')
          ? '. Déjalo pendiente de aprobación, o registra primero una entrada de efectivo.'
          : otherForms.length > 0
            ? '. Elige otra forma de pago.'
            : '.'}
      </p>
    );
  const isEnough = efectivo.estado === 'alcanza';
  // Without the right to the figure, the viewer learns just that the cash suffices. For
  // 'sin-importe' this returns false, which React draws as nothing.
  if (!showsCash) return isEnough && <p className="text-sm text-secondary">Alcanza el efectivo del cajón.</p>;
  return (
    <p className="text-sm text-secondary tabular-nums">
      En el cajón {enCaja}
      {/* What remains would give a hidden amount away. */}
      {isEnough && importe !== null && (
        <>
          {' '}
          · quedan <b className="font-semibold text-main">{formatMoney(efectivo.quedan)}</b>
        </>
      )}
    </p>
  );
}
