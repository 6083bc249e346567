/** The choice of the VAT that a branch, or the whole gym, charges. It saves nothing itself. */
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { GYM_REGIME_KEY, taxPercentText, type TaxRegime } from '@/common/rules/sales/tax-regime';
import { Button } from '@/common/ui/controls/button';
import { Disclosure } from '@/common/ui/controls/disclosure';
import { Badge } from '@/common/ui/display/badge';
import { Field } from '@/common/ui/fields/field';
import { Input } from '@/common/ui/fields/input';
import { RadioGroup, RadioItem } from '@/common/ui/fields/radio-group';
import { useDraft } from '@/common/ui/hooks/use-draft';
import { SettingsCard } from '@/features/settings/layout/public/settings-cards';
import { NOTHING_TO_SAVE, UnsavedSettingsGuard } from '@/features/settings/layout/public/settings-form';
import {
  chargesTax,
  type ChosenTax,
  isOwnRegime,
  rateOfText,
  rateTextError,
  TAX_CHOICES,
  taxChoiceOf,
} from './tax-choice';
import { TaxConfirmDialog } from './tax-confirm-dialog';
import { ChoiceNotice, RegimeNotice, type TaxBlock, TaxExample } from './tax-notices';

interface BranchTaxCardProps {
  /** Or `GYM_REGIME_KEY`. */
  branchId: string;
  branchName: string;
  esSucursalPropia: boolean;
  regimen: TaxRegime;
  /** Null on the card of the gym itself. */
  regimenGimnasio: TaxRegime | null;
  /**
   * Null when the regime may be changed; otherwise the choices, the rate and the save button are
   * all disabled.
   */
  bloqueo: TaxBlock | null;
  guardando: boolean;
  esperandoReplica?: boolean;
  guardado: boolean;
  /**
   * Gets the regime as it stands when a seeded one is confirmed, and the edited one when the
   * dialog is accepted.
   */
  onGuardar: (chosen: ChosenTax) => void;
}

/**
 * Short forms of the block's reasons for the save button; RegimeNotice gives the long ones.
 */
const BLOCK_REASONS = { cargando: 'Esta terminal todavía no termina de sincronizar', 'sin-conexion': 'Sin conexión' };

export function BranchTaxCard(props: BranchTaxCardProps) {
  const { branchId, branchName, esSucursalPropia, regimen, bloqueo, guardando, onGuardar } = props;
  // The regime in force, renamed to the shape of a choice so that both can go through the same
  // comparisons and the same callback.
  const current = { rate: regimen.rate, factorType: regimen.factor };
  // The draft holds the rate as typed text, so half-written input can stay in the field. The
  // other-rate section starts open when the current regime matches none of the offered choices,
  // such as 12.5 %.
  const [draft, change] = useDraft({
    branchId,
    factorType: current.factorType,
    rateText: taxPercentText(current.rate),
    showsOtherRate: taxChoiceOf(current) === undefined,
    isTouched: false,
  });
  const [isConfirming, setConfirming] = useState(false);

  const rateError = rateTextError(draft.rateText);
  const chosen = { rate: rateError ? current.rate : rateOfText(draft.rateText), factorType: draft.factorType };
  // A regime that nobody chose, or that is still loading, carries a rate that isn't a decision, so
  // no radio is marked until the user picks or types. A seeded one is marked, since it only needs
  // confirming.
  const isUndecided = !draft.isTouched && (regimen.origen === 'sin-configurar' || regimen.origen === 'cargando');
  const choice = isUndecided ? undefined : taxChoiceOf(chosen);
  // Equal values aren't enough. A branch that follows a gym at 16 % can still save 16 %, which
  // gives it a regime of its own.
  const isUnchanged = chargesTax(regimen, chosen) && isOwnRegime(branchId, regimen);
  // Between a save and its arrival in the replica the draft still differs from the regime shown.
  // These three states keep the unsaved-changes guard quiet during that gap.
  const isSaved = guardando || props.guardado || props.esperandoReplica;
  const isGym = branchId === GYM_REGIME_KEY;
  // Null for the gym's own card and for a branch whose regime has another origin. It drives both
  // the notice about following the gym and the dialog's extra warning.
  const followedRegime = !isGym && regimen.origen === 'gimnasio' ? props.regimenGimnasio : null;

  // The keys come from the radios built out of TAX_CHOICES, so the search finds one. "Sin
  // impuestos" has a null rate and leaves the typed text alone: after 12.5 it is saved as 0.125
  // with SIN_DESGLOSE.
  function pick(key: string) {
    const { factor, rate } = TAX_CHOICES.find((known) => known.key === key)!;
    change({ isTouched: true, factorType: factor, ...(rate !== null && { rateText: taxPercentText(rate) }) });
  }

  // A typed rate means that tax is broken down, so SIN_DESGLOSE turns into TASA; EXENTO is kept.
  // Typing 8 therefore marks the 8 % radio as well.
  const typeRate = (rateText: string) =>
    change({ isTouched: true, rateText, factorType: draft.factorType === 'EXENTO' ? 'EXENTO' : 'TASA' });

  return (
    <SettingsCard
      title={`Impuesto de ${branchName}`}
      actions={esSucursalPropia ? <Badge color="blue">Trabajas aquí</Badge> : !isGym && <Badge>Otra sucursal</Badge>}
    >
      <RegimeNotice
        regimen={regimen}
        bloqueo={bloqueo}
        followedRegime={followedRegime}
        isSaving={guardando}
        onConfirmSeeded={() => onGuardar(current)}
      />
      <div className="grid items-start gap-x-6 gap-y-3 lg:grid-cols-[2fr_1fr]">
        <div className="flex flex-col gap-2">
          <p className="text-sm font-medium">¿Qué impuesto cobra esta sucursal?</p>
          <RadioGroup
            aria-label={`Impuesto que cobra ${branchName}`}
            value={choice ?? ''}
            onValueChange={pick}
            disabled={bloqueo !== null}
            className="grid sm:grid-cols-3"
          >
            {TAX_CHOICES.map(({ key, title, caption }) => (
              <RadioItem key={key} card value={key} description={caption}>
                {title}
              </RadioItem>
            ))}
          </RadioGroup>
          <ChoiceNotice choice={choice} rate={chosen.rate} />
          <Disclosure
            title="Necesito otra tasa"
            open={draft.showsOtherRate}
            onOpenChange={(showsOtherRate) => change({ showsOtherRate })}
          >
            <p className="mb-2">
              Captura la tasa en porcentaje: escribe 12.50, no 0.125. Se guarda como tasa normal, igual que el 16 % y el
              8 %.
            </p>
            <Field label="Tasa (%)" error={rateError} className="px-0.5">
              <Input
                inputMode="decimal"
                autoComplete="off"
                disabled={bloqueo !== null}
                value={draft.rateText}
                onChange={({ target }) => typeRate(target.value)}
                className="w-32"
              />
            </Field>
          </Disclosure>
        </div>
        <TaxExample {...chosen} />
      </div>
      <PermissionGuard access="settings.branch_config.save">
        <div className="flex items-center gap-3">
          <Button
            isLoading={guardando}
            disabledReason={bloqueo ? BLOCK_REASONS[bloqueo] : (rateError ?? (isUnchanged && NOTHING_TO_SAVE))}
            onClick={() => setConfirming(true)}
          >
            {guardando ? 'Guardando…' : 'Guardar impuestos'}
          </Button>
          <p role="status" className="text-sm text-secondary">
            <SaveProgress {...props} />
          </p>
        </div>
      </PermissionGuard>
      <UnsavedSettingsGuard when={draft.isTouched && !isUnchanged && !isSaved} />
      <TaxConfirmDialog
        open={isConfirming}
        onOpenChange={setConfirming}
        branchName={branchName}
        chosen={chosen}
        leavesGymRegime={followedRegime !== null}
        onConfirm={() => onGuardar(chosen)}
      />
    </SettingsCard>
  );
}

/**
 * The order decides which text wins: a save under way hides the result of an earlier one, and a
 * confirmed save hides the wait for the replica. With none of the three, nothing is shown.
 */
function SaveProgress({ guardando, esperandoReplica, guardado }: BranchTaxCardProps) {
  if (guardando) return 'Esperando a que esta sucursal confirme el cambio…';
  if (guardado) return <span className="font-medium text-success">Guardado</span>;
  return (
    esperandoReplica && (
      <span className="text-warning">
        El cambio quedó guardado, pero esta terminal aún no lo recibe de vuelta. Ya aplica en las cajas; aquí se verá en
        cuanto sincronice.
      </span>
    )
  );
}
