/** How many members count today, and the tier at which the till charges them. */
import { TriangleAlert } from 'lucide-react';
import type { Read } from '@/common/async/read';
import { currentCorporateTier, graceDaysOf } from '@/common/rules/agreements/agreement-tiers';
import { countOf, formatCount } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { Badge } from '@/common/ui/display/badge';
import { Card } from '@/common/ui/display/card';
import { DataView } from '@/common/ui/feedback/data-view';
import type { CorporateAgreement, CorporateAgreementTier } from '@main/powersync/tables/row-types';
import { tierName, tierRate } from '../agreement-texts';
import { HelpExample, HelpPopover } from '../help-popover';
import { TierPinEditor } from './tier-pin-editor';

/**
 * Both come from one combined read, so the count is not set against tiers that have yet to arrive.
 */
interface Counted {
  tiers: readonly CorporateAgreementTier[];
  memberCount: number;
}

interface CountedMembersCardProps {
  agreement: CorporateAgreement;
  read: Read<Counted>;
  canEdit: boolean;
}

export const CountedMembersCard = ({ read, ...rest }: CountedMembersCardProps) => (
  <Card aria-label="Socios que cuentan" className="p-4">
    <DataView read={read} what="los socios que cuentan" empty={null}>
      {(counted) => <CountAndTier {...counted} {...rest} />}
    </DataView>
  </Card>
);

/**
 * Meant for a count below the first tier. With active tiers at 5 and 20, one member gives 5 - 1 =
 * 4, "Faltan 4 socios"; four members give 1, and both verb and noun turn singular.
 */
function noTierText(tiers: readonly CorporateAgreementTier[], memberCount: number): string {
  if (tiers.length === 0) return 'Este convenio no tiene tramos configurados, así que no da beneficio.';
  // Takes the minimum because the order of the list is not relied on. The check above is needed
  // first: `Math.min()` of nothing is Infinity.
  const first = Math.min(...tiers.map(({ minMembers }) => minMembers));
  const missing = first - memberCount;
  return `${missing === 1 ? 'Falta' : 'Faltan'} ${countOf(missing, 'socio', 'socios')} para el primer tramo (${first}).`;
}

/**
 * Passes the same active tiers to the calculation, the missing-members text and the pin editor, so
 * the three cannot disagree. Without an active tier the pin editor is left out, as there would be
 * nothing to choose.
 */
function CountAndTier({ agreement, tiers, memberCount, canEdit }: Omit<CountedMembersCardProps, 'read'> & Counted) {
  // The till knows no inactive tier: none is waited for here, and none can be pinned.
  const activeTiers = tiers.filter(({ isActive }) => isActive);
  // `isManual` is true only for a pin that is in force, not for any stored `manualTierId`: a pin
  // on an inactive tier shows neither badge nor reason. The `tier!` further down relies on a
  // manual result having a tier.
  const { tier, isManual } = currentCorporateTier(agreement, activeTiers, memberCount);
  return (
    <>
      <p
        className={mergeClassNames(
          'font-display text-3xl font-semibold tabular-nums',
          tier ? 'text-accent-tone' : 'text-warning',
        )}
      >
        {formatCount(memberCount)}
      </p>
      <div className="flex items-center gap-1 text-secondary">
        {memberCount === 1 ? 'socio que cuenta' : 'socios que cuentan'}
        <CountHelp graceDays={graceDaysOf(agreement.countingGraceDays)} />
      </div>
      <div className="mt-3 flex items-center gap-1 border-t border-line pt-2 text-secondary">
        Tramo vigente <TierHelp />
      </div>
      {tier ? (
        <p className="flex flex-wrap items-center gap-2 text-lg font-semibold">
          {tierName(tier)}
          <span className="text-accent-tone empty:hidden">{tierRate(tier, agreement.benefitType)}</span>
          {isManual && <Badge color="orange">Manual</Badge>}
        </p>
      ) : (
        <p className="flex items-start gap-1.5 text-warning">
          <TriangleAlert aria-hidden className="mt-0.5 size-3.5 shrink-0" />
          {noTierText(activeTiers, memberCount)}
        </p>
      )}
      {isManual && agreement.manualTierReason && (
        <p className="mt-1 text-sm wrap-anywhere text-secondary italic">{agreement.manualTierReason}</p>
      )}
      {canEdit && activeTiers.length > 0 && (
        <TierPinEditor agreement={agreement} tiers={activeTiers} pinnedId={isManual ? tier!.id : null} />
      )}
    </>
  );
}

/**
 * The days come from the agreement through `graceDaysOf`, so the list and the example name the
 * same window, which is also the one on the facts card.
 */
const CountHelp = ({ graceDays }: { graceDays: number }) => (
  <HelpPopover title="Qué socios cuentan">
    <p>Sólo los acreditados que hoy sostienen el convenio:</p>
    <ul className="list-disc pl-4">
      <li>Acreditación activa.</li>
      <li>Verificación sin vencer.</li>
      <li>Membresía vigente — o acreditado dentro de la ventana de gracia ({graceDays} días).</li>
    </ul>
    <HelpExample>
      acreditas a 5 hoy y cuentan los 5, aunque ninguno haya comprado todavía. El que no compre deja de contar en{' '}
      {graceDays} días.
    </HelpExample>
  </HelpPopover>
);

/**
 * The example is fixed text and not taken from the agreement: 12 reaches 5 but not 20, so the tier
 * at 5 applies. A change to the rule in `currentCorporateTier` has to be carried over here by
 * hand.
 */
const TierHelp = () => (
  <HelpPopover title="De dónde sale el tramo">
    <p>El tramo más alto que alcanza el conteo.</p>
    <HelpExample>con 12 socios y tramos en 5 y 20, manda el de 5.</HelpExample>
    <p>
      <strong>Nada es retroactivo.</strong> El tramo se congela al cobrar: quien ya pagó recibe el nuevo en su próxima
      renovación, y a nadie se le sube el precio a media membresía.
    </p>
  </HelpPopover>
);
