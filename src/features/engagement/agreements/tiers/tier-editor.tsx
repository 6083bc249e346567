/** The tiers of an agreement, and what they would cost as they are typed. */
import { Plus } from 'lucide-react';
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { currentCorporateTier, parseAllowedMembershipIds } from '@/common/rules/agreements/agreement-tiers';
import { factOf } from '@/common/text/codes';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { GuardedEdits } from '@/common/ui/forms/unsaved-changes-guard';
import type { CorporateAgreement, CorporateAgreementTier } from '@main/powersync/tables/row-types';
import { type BenefitType, tierName } from '../agreement-texts';
import { HelpPopover } from '../help-popover';
import { ImpactSimulation } from './impact-simulation';
import { type CoveredPlan, nextTierRow, rangeCaption } from './tier-draft';
import { TierIssues, TierRow } from './tier-row';
import { useTierDraft } from './use-tier-draft';
import { validateTiers } from './validate-tiers';

/**
 * The parts of `agreement` read here are its benefit type, its list of covered plans, and whether
 * it applies to memberships.
 */
interface TierEditorProps {
  agreement: CorporateAgreement;
  tiers: CorporateAgreementTier[];
  /**
   * Feeds the simulation and the search for the tier in force; the check of the draft doesn't
   * depend on it.
   */
  memberCount: number;
  /**
   * Not yet narrowed to the agreement; the editor filters them by its covered ids.
   */
  activePlans: readonly CoveredPlan[];
  /**
   * The caller's permission. The editor can only narrow it further, never widen it.
   */
  canEdit: boolean;
}

/**
 * An agreement may hold a benefit type without an entry here, so it is read through `factOf` and
 * its result is checked for undefined.
 */
const TEXTS: Readonly<Record<BenefitType, { subtitle: string; cap: string }>> = {
  PERCENTAGE: {
    subtitle: 'Porcentaje sobre la membresía, por volumen de socios acreditados.',
    cap: '«Tope $» acota cuánto puede descontar el tramo en una venta. Es un importe en pesos, no un número de socios; déjalo vacío si no quieres límite.',
  },
  FIXED_PRICE: {
    subtitle: 'Precio de convenio por plan, por volumen de socios acreditados.',
    cap: 'En precio fijo no hay tope: el descuento ya queda determinado al teclear el precio de convenio.',
  },
};

/** The simulation prices a plan by the count alone. Null when the till does the same. */
function tillDifference({ agreement, tiers, memberCount }: TierEditorProps): string | null {
  // Comes before the tier is looked up, because without memberships no tier matters, not even one
  // fixed by hand.
  if (!agreement.appliesToMemberships) return 'Este convenio no aplica a membresías: la caja no hace este descuento.';
  const { tier, isManual } = currentCorporateTier(agreement, tiers, memberCount);
  if (!tier || !isManual) return null;
  return `La caja cobra con el tramo fijado a mano, ${tierName(tier)}. Esta simulación sigue sólo el conteo.`;
}

/**
 * One draft feeds everything: the rows from `useTierDraft` go to the check, the captions and the
 * simulation, so all of them follow each keystroke. Nothing is stored until the form is submitted
 * and `save` runs.
 */
export function TierEditor(props: TierEditorProps) {
  const { agreement, tiers, memberCount, activePlans } = props;
  const { benefitType } = agreement;
  // When this is undefined, the fields are disabled, the issues and the footer's buttons
  // disappear, and no simulation is shown.
  const texts = factOf(TEXTS, benefitType);
  // Of a benefit that is unknown here the tiers can't all be shown, and saving would empty what is missing.
  const canEdit = props.canEdit && texts !== undefined;
  // `rows` are the saved tiers until something is typed. `setRows` does nothing while a save is
  // running.
  const { rows, setRows, edits, isSaving, save } = useTierDraft(agreement, tiers);
  const coveredMembershipIds = parseAllowedMembershipIds(agreement);
  // An empty list covers every plan. Without the length test, an agreement that lists none would
  // show no plans at all.
  const plans = activePlans.filter(({ id }) => coveredMembershipIds.length === 0 || coveredMembershipIds.includes(id));
  const { issues, canSave } = validateTiers(rows, { benefitType, coveredMembershipIds, plans });
  // An index picks the issues of that row, and null those of the whole draft, such as a missing
  // first tier.
  const issuesOf = (index: number | null) => (texts ? issues : []).filter(({ rowIndex }) => rowIndex === index);

  const list = useRef<HTMLDivElement>(null);
  /** The button that was pressed is gone, or far from the row that needs typing. */
  function showRows(next: typeof rows, focusedIndex: number) {
    // React would otherwise render later, and the next line would look for a row that isn't in the
    // list yet.
    flushSync(() => setRows(next));
    // Adding to two rows asks for index 2 of three and gets the new one. Removing the last of
    // three also asks for 2, but `next` has two rows, so the minimum gives 1, the new last row.
    // The rows must stay the first children of the list, since they are found by position.
    list.current?.children[Math.min(focusedIndex, next.length - 1)]?.querySelector('input')?.focus();
  }

  return (
    <div className="flex flex-col gap-3">
      <Card aria-label="Tramos">
        <CardHeader className="items-center gap-x-1">
          <CardTitle>Tramos</CardTitle>
          <TiersHelp cap={texts?.cap} />
          <CardDescription>
            {texts?.subtitle ??
              `Esta versión de Nubo Desk no conoce el beneficio «${benefitType}»: sus tramos sólo se pueden ver, y la caja no lo descuenta.`}
          </CardDescription>
        </CardHeader>
        <form
          noValidate
          onSubmit={(event) => {
            // The browser would otherwise send the form itself and load a page.
            event.preventDefault();
            // Enter in a field can submit a form too, so the conditions of the button are checked
            // again here.
            if (canEdit && canSave) void save();
          }}
        >
          <GuardedEdits edits={edits}>
            <CardContent ref={list} className="gap-2 pt-3">
              {rows.map((row, index) => (
                <TierRow
                  // By position, so that a row keeps the focus when it is saved and gets its id.
                  key={index}
                  {...{ row, benefitType, plans }}
                  number={index + 1}
                  caption={rangeCaption(row, rows)}
                  issues={issuesOf(index)}
                  disabled={!canEdit}
                  onChange={(changes) => setRows(rows.with(index, { ...row, ...changes }))}
                  onRemove={canEdit && rows.length > 1 ? () => showRows(rows.toSpliced(index, 1), index) : undefined}
                />
              ))}
              <TierIssues issues={issuesOf(null)} />
            </CardContent>
            {canEdit && (
              <CardFooter className="justify-between py-3">
                <Button
                  variant="neutral"
                  icon={<Plus aria-hidden />}
                  disabled={isSaving}
                  onClick={() => showRows([...rows, nextTierRow(rows)], rows.length)}
                >
                  Añadir tramo
                </Button>
                <Button
                  type="submit"
                  isLoading={isSaving}
                  disabledReason={!canSave && 'Corrige los tramos marcados en rojo'}
                >
                  Guardar tramos
                </Button>
              </CardFooter>
            )}
          </GuardedEdits>
        </form>
      </Card>
      {texts && <ImpactSimulation {...{ rows, benefitType, memberCount, plans }} warning={tillDifference(props)} />}
    </div>
  );
}

/**
 * `cap` is undefined for an unknown benefit type, and then its paragraph is left out.
 */
const TiersHelp = ({ cap }: { cap: string | undefined }) => (
  <HelpPopover title="Cómo funcionan los tramos">
    <p>
      Cada tramo es un umbral «<strong>o más</strong>», no un intervalo: sólo se escribe desde cuántos socios aplica, y
      el «hasta» lo marca el tramo siguiente.
    </p>
    <p>
      Por eso no puede haber huecos ni solapes, y el último tramo queda abierto hacia arriba — «20 o más» sigue
      aplicando con 47.
    </p>
    {cap && <p>{cap}</p>}
  </HelpPopover>
);
