/** The terms of an agreement, and the tiers at which its sales were charged over time. */
import { formatDay } from '@/common/days/date-texts';
import { graceDaysOf, tierModelOf } from '@/common/rules/agreements/agreement-tiers';
import { verificationDaysOf } from '@/common/rules/agreements/verification-expiry';
import { labelOf } from '@/common/text/codes';
import { countOf } from '@/common/text/counts';
import { Card, CardContent, CardFooter, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import type { CorporateAgreement, CorporateAgreementTier } from '@main/powersync/tables/row-types';
import { AgreementActiveBadge, TierModelBadge } from '../agreement-badges';
import { BENEFIT_LABELS, INSCRIPTION_BENEFIT_LABELS, validityDays } from '../agreement-texts';
import { useTierChanges } from '../records/use-agreements';

interface AgreementFactsCardProps {
  agreement: CorporateAgreement;
  /** Undefined until they are read. */
  tiers: readonly CorporateAgreementTier[] | undefined;
}

/**
 * Shows what is already known and leaves "Modelo" blank until the tiers arrive; an empty list, by
 * contrast, does get a badge, with a count of 0. The days of verification and grace pass through
 * the rule functions and are not taken raw from the columns, so the card states what the rules
 * apply. Contacts that are null or empty get no row.
 */
export function AgreementFactsCard({ agreement, tiers }: AgreementFactsCardProps) {
  const { contactName, contactEmail, contactPhone } = agreement;
  // Either end may be absent. With only a start the text is that day followed by "→ —", and
  // "Abierta" appears only when both are missing.
  const { from, until } = validityDays(agreement);
  return (
    <Card aria-label="El convenio">
      <CardHeader>
        <CardTitle>El convenio</CardTitle>
      </CardHeader>
      <Facts className="px-4 py-1 wrap-anywhere">
        <Fact name="Código">{agreement.code}</Fact>
        <Fact name="Modelo">{tiers && <TierModelBadge model={tierModelOf(tiers)} tierCount={tiers.length} />}</Fact>
        <Fact name="Estado">
          <AgreementActiveBadge isActive={agreement.isActive} />
        </Fact>
        <Fact name="Beneficio">{labelOf(BENEFIT_LABELS, agreement.benefitType)}</Fact>
        {agreement.appliesToInscriptions && (
          <Fact name="Inscripción">{labelOf(INSCRIPTION_BENEFIT_LABELS, agreement.inscriptionBenefit)}</Fact>
        )}
        <Fact name="Vigencia">{from || until ? `${from ?? '—'} → ${until ?? '—'}` : 'Abierta'}</Fact>
        <Fact name="Verificación vale">
          {countOf(verificationDaysOf(agreement.verificationValidDays), 'día', 'días')}
        </Fact>
        <Fact name="Ventana de gracia">{countOf(graceDaysOf(agreement.countingGraceDays), 'día', 'días')}</Fact>
        {contactName && <Fact name="Contacto de RH">{contactName}</Fact>}
        {contactEmail && <Fact name="Correo">{contactEmail}</Fact>}
        {contactPhone && <Fact name="Teléfono">{contactPhone}</Fact>}
      </Facts>
    </Card>
  );
}

/**
 * Lists the jumps in the order in which `useTierChanges` delivers them. The index serves as key,
 * which is enough because the entries hold no state of their own; an entry with state would need a
 * stable one.
 */
export function TierJumpsCard({ agreementId }: { agreementId: string }) {
  const changes = useTierChanges(agreementId);
  // Has to come before the check for data: a failed read without data would otherwise return null
  // and look like an agreement that has had no jumps.
  if (changes.error) return <ReadFailureAlert read={changes} what="los saltos de tramo" />;
  // Covers both a read still under way and an empty list, so the card takes no room until there is
  // a jump to show.
  if (!changes.data?.length) return null;
  return (
    <Card aria-label="Saltos de tramo">
      <CardHeader>
        <CardTitle>Saltos de tramo</CardTitle>
      </CardHeader>
      <CardContent className="py-1">
        <ol className="divide-y divide-line">
          {changes.data.map(({ date, tierLabel, activeMemberCount }, index) => (
            <li key={index} className="flex h-9 items-center gap-3 tabular-nums">
              <span className="text-secondary">{formatDay(date)}</span>
              <span className="flex-1 truncate font-medium">{tierLabel ?? 'sin etiqueta'}</span>
              <span className="text-secondary">{countOf(activeMemberCount, 'socio', 'socios')}</span>
            </li>
          ))}
        </ol>
      </CardContent>
      <CardFooter className="text-xs">
        Derivados de las ventas ya cobradas: son los cambios que tuvieron efecto económico.
      </CardFooter>
    </Card>
  );
}
