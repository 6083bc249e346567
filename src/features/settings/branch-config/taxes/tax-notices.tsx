/** What the tax card explains: where the current regime comes from, and what the chosen one means. */
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { formatMoney } from '@/common/money/money-display';
import { DEFAULT_VAT_RATE, taxRateText, type TaxRegime, taxRegimeLabel } from '@/common/rules/sales/tax-regime';
import { Button } from '@/common/ui/controls/button';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Alert } from '@/common/ui/feedback/alert';
import { Inset } from '@/features/settings/layout/public/settings-cards';
import { type ChosenTax, splitExample, TAX_EXAMPLE_AMOUNT, type taxChoiceOf } from './tax-choice';

/**
 * Also the key of the card's short reasons, so a new kind of block needs a text in both places.
 */
export type TaxBlock = 'cargando' | 'sin-conexion';

/**
 * The Record type makes the compiler ask for a text for each kind of block.
 */
const BLOCK_TEXTS: Record<TaxBlock, string> = {
  cargando:
    'Esta terminal todavía no termina de sincronizar. Aún no se sabe qué tiene guardado esta sucursal, así que lo que ves puede no ser lo real. «Guardar impuestos» se habilita cuando llegue la información.',
  'sin-conexion':
    'Sin conexión. El impuesto de la sucursal se guarda en línea porque tiene que aplicar igual en todas las cajas. Puedes seguir cobrando con normalidad; vuelve a esta pantalla cuando haya internet.',
};

interface RegimeNoticeProps {
  regimen: TaxRegime;
  bloqueo: TaxBlock | null;
  /** The gym's, for a branch that follows it. */
  followedRegime: TaxRegime | null;
  isSaving: boolean;
  /**
   * Saves the regime that is in force, not the card's draft, so edits in progress aren't sent with
   * it.
   */
  onConfirmSeeded: () => void;
}

/**
 * Shows one notice at most, and the order decides which. A block comes first, because until the
 * data has arrived the regime's origin may not be the real one. An unchosen or seeded regime then
 * asks the user for something, and following the gym is only information.
 */
export function RegimeNotice({ regimen, bloqueo, followedRegime, isSaving, onConfirmSeeded }: RegimeNoticeProps) {
  if (bloqueo) return <Alert kind="warning">{BLOCK_TEXTS[bloqueo]}</Alert>;
  if (regimen.origen === 'sin-configurar')
    return (
      <Alert kind="warning">
        Nadie ha elegido el impuesto de esta sucursal todavía. Mientras tanto se cobra {taxRateText(DEFAULT_VAT_RATE)},
        que es el valor por omisión del sistema. Elige una opción y guarda para que deje de depender de él.
      </Alert>
    );
  // Confirming sends the same values again; what changes is the origin, from the installation to a
  // person. The button has its own permission guard because it saves without going through the
  // card's main button or its dialog.
  if (regimen.origen === 'sembrado')
    return (
      <Alert
        kind="warning"
        action={
          <PermissionGuard access="settings.branch_config.save">
            <Button variant="neutral" size="small" disabled={isSaving} onClick={onConfirmSeeded}>
              Sí, es el correcto
            </Button>
          </PermissionGuard>
        }
      >
        Este {taxRateText(regimen.rate)} lo puso la instalación del sistema, no una persona. Es lo que ya se venía
        cobrando. Confírmalo si es el correcto, o elige otro.
      </Alert>
    );
  // A null followedRegime renders nothing, which is the case for a regime already chosen for this
  // branch or for the gym's card.
  return (
    followedRegime && (
      <Alert>
        Esta sucursal sigue lo que tiene puesto el gimnasio:{' '}
        <strong>{taxRegimeLabel(followedRegime.rate, followedRegime.factor)}</strong>. Al guardar aquí, esta sucursal
        deja de seguir al gimnasio y manda lo que tú digas.
      </Alert>
    )
  );
}

/**
 * Takes the choice worked out from the draft, not the radio clicked, so typing 8 as another rate
 * brings up the same warning. Other choices, and no choice at all, show nothing.
 */
export function ChoiceNotice({ choice, rate }: { choice: ReturnType<typeof taxChoiceOf>; rate: number }) {
  if (choice === 'iva8')
    return (
      <Alert kind="warning">
        El 8 % no se elige, se acredita. Aplica solo si esta sucursal está en un municipio de la región fronteriza Y el
        gimnasio está inscrito en el padrón del estímulo ante el SAT. Si no lo está, la tasa correcta es 16 %.
      </Alert>
    );
  // The rate is the one kept underneath, so after typing 12.5 and then hiding the tax, the notice
  // names 12.5 %.
  return (
    choice === 'sin-impuestos' && (
      <Alert kind="warning">
        <p>
          Los tickets de esta sucursal dejarán de mostrar impuestos. No aparecerá la palabra IVA en ninguna pantalla ni
          en ningún ticket. El sistema sigue guardando la venta completa por dentro, así que el día que empieces a
          facturar no tienes que volver a capturar nada: solo vuelves aquí y eliges el IVA que te toque. Esto no te
          exenta de declarar.
        </p>
        <p className="mt-1">Por dentro se conserva la tasa de {taxRateText(rate)} para ese día.</p>
      </Alert>
    )
  );
}

/**
 * Follows the draft, so it changes as the user picks or types, before anything is saved. At 16 %
 * the 100 paid splits into 86.21 and 13.79.
 */
export function TaxExample({ rate, factorType }: ChosenTax) {
  const { base, vat } = splitExample(rate);
  const paid = formatMoney(TAX_EXAMPLE_AMOUNT);
  return (
    <Inset>
      <p className="text-sm font-medium">Así se reparte un cobro de {paid} en esta sucursal:</p>
      <Facts className="*:min-h-8">
        <Fact name="Lo que paga el socio">{paid}</Fact>
        {factorType !== 'SIN_DESGLOSE' && (
          <>
            <Fact name="Base sin impuesto">{formatMoney(base)}</Fact>
            <Fact name={`IVA ${taxRateText(rate)}`}>{formatMoney(vat)}</Fact>
          </>
        )}
      </Facts>
      <p className="text-xs text-secondary">
        El precio que cobras NO cambia. El socio paga lo mismo; lo que cambia es cómo se reparte en el ticket y en tus
        reportes.
      </p>
    </Inset>
  );
}
