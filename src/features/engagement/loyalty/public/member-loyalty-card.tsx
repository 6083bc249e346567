/** On a member's page: the consecutive months, what the next renewal earns, and the level after that. */
import { useTodayDateString } from '@/common/clock/use-today';
import type { DayString } from '@/common/days/calendar-days';
import { formatDayLocale } from '@/common/days/date-texts';
import type { Pesos } from '@/common/money/cents';
import { useRecord } from '@/common/replica/use-rows';
import { streakOn } from '@/common/rules/discounts/loyalty-offers';
import {
  consecutiveMonthsText,
  loyaltyLadder,
  type LoyaltyLevel,
  type LoyaltySummary,
  loyaltyValueLabel,
  monthsText,
} from '@/common/rules/loyalty/loyalty-ladder';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { Status } from '@/common/ui/display/status';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import type { MemberRow } from '@main/powersync/tables/row-types';
import { useActiveLoyaltyConfigs, useLoyaltySettings } from './use-loyalty-config';

interface MemberLoyaltyRow extends Pick<
  MemberRow,
  | 'loyaltyMonths'
  | 'loyaltyRenewBy'
  | 'loyaltyComputedAt'
  | 'currentMembershipId'
  | 'preferredBranchId'
  | 'membershipStatus'
  | 'membershipExpirationDate'
> {
  /**
   * Null when the member has no current plan, because the join then finds no row.
   */
  planPrice: Pesos | null;
}

/**
 * The LEFT JOIN keeps a member without a plan. The unary plus stops SQLite from using an index for
 * the deleted_at test, so the lookup goes by id.
 */
const MEMBER_LOYALTY_SQL = `
  SELECT m.loyalty_months, m.loyalty_renew_by, m.loyalty_computed_at, m.current_membership_id, m.preferred_branch_id,
    m.membership_status, m.membership_expiration_date, p.price AS plan_price
  FROM members m LEFT JOIN "MEMBERSHIPS" p ON p.id = m.current_membership_id
  WHERE m.id = ? AND +m.deleted_at IS NULL LIMIT 1`;

/**
 * Builds what loyaltyLadder needs from the row. The membership counts as current when it is ACTIVE
 * or FROZEN and has no last day or one not yet past. Only the first ten characters are compared,
 * so a time after the date has no effect and the last day itself still counts.
 */
function ladderInputOf(member: MemberLoyaltyRow, today: DayString) {
  const { membershipStatus: status, membershipExpirationDate: lastDay } = member;
  // As the till counts: the server's zero for a lapsed streak may not have arrived yet.
  const { months, renewBy } = streakOn(today, { months: member.loyaltyMonths ?? 0, renewBy: member.loyaltyRenewBy });
  return {
    meses: months,
    renovarAMasTardar: renewBy,
    planId: member.currentMembershipId,
    branchId: member.preferredBranchId,
    precioPlan: member.planPrice,
    membresiaVigente: (status === 'ACTIVE' || status === 'FROZEN') && (!lastDay || lastDay.slice(0, 10) >= today),
  };
}

/** Nothing while the programme is off, or for a member whose months were never counted. */
export function MemberLoyaltyCard({ memberId }: { memberId: string }) {
  // All the hooks stand before the first early return, because React needs them to run in the same
  // order on each render.
  const today = useTodayDateString();
  const { enabled } = useLoyaltySettings();
  const tiers = useActiveLoyaltyConfigs();
  const read = useRecord<MemberLoyaltyRow>(['memberLoyalty', memberId], MEMBER_LOYALTY_SQL, [memberId]);
  const member = read.data;
  // Tested before the read's error, so a gym without the programme sees no failure notice for it.
  if (!enabled) return null;
  if (read.error)
    return (
      <Card>
        <FailedNotice what="los meses de lealtad" message={read.error.message} retry={read.refetch} />
      </Card>
    );
  // Waiting for the levels avoids a brief "Sin nivel todavía" for a member who has one. Zero
  // months is a valid count and still shows the card; only null hides it.
  if (!member?.loyaltyComputedAt || member.loyaltyMonths === null || tiers.isLoading) return null;

  // If the levels can't be read the ladder runs with none. The months and the renewal day still
  // show, and a notice takes the place of the levels.
  const summary = loyaltyLadder(ladderInputOf(member, today), tiers.data ?? [], today);
  const { meses, enRiesgo, renovarAMasTardar } = summary;
  return (
    <Card>
      <CardHeader className="items-center justify-between">
        <CardTitle>Meses de lealtad</CardTitle>
        {enRiesgo ? <Status tone="warning">Racha en riesgo</Status> : meses > 0 && <Status>Racha activa</Status>}
      </CardHeader>
      <CardContent className="gap-1 pt-2">
        <p className="font-display text-xl font-semibold tabular-nums">{consecutiveMonthsText(meses)}</p>
        {tiers.error ? (
          <FailedNotice what="los niveles" message={tiers.error.message} retry={tiers.refetch} className="p-2" />
        ) : (
          <Levels {...summary} />
        )}
        {renovarAMasTardar && (
          <p className={enRiesgo ? 'text-sm text-warning' : 'text-sm text-secondary'}>
            Conserva su racha si renueva a más tardar el{' '}
            {unbroken(formatDayLocale(renovarAMasTardar, { day: 'numeric', month: 'short' }))}
          </p>
        )}
      </CardContent>
    </Card>
  );
}

/** The card is narrow: a line must not end between a number and its unit or month. */
const unbroken = (text: string) => text.replaceAll(' ', '\u00a0');

/**
 * With an estimate it puts the pesos first and the level's terms in brackets, as in "Plata · −$54
 * (10 %)". Without one only the terms remain, as in "Oro · $100". The test is for null, so an
 * estimate of zero would still be shown.
 */
function benefitText(level: LoyaltyLevel): string {
  const value = unbroken(loyaltyValueLabel(level));
  return `${level.nombre} · ${level.descuentoEstimado === null ? value : `−$${level.descuentoEstimado} (${value})`}`;
}

/**
 * Either level may be missing. At 5 months, with levels at 3 and 6, the first is the benefit now
 * and the second is 1 month away. The closing sentence about the highest level needs a current
 * level and no next one, so it doesn't appear for a gym without levels.
 */
const Levels = ({ actual, siguiente }: LoyaltySummary) => (
  <>
    <Facts className="*:flex-col *:items-start *:gap-0 [&_dd]:text-left [&_dt]:text-sm">
      <Fact name="Su próxima renovación">
        {actual ? benefitText(actual) : <i className="text-secondary">Sin nivel todavía</i>}
      </Fact>
      {siguiente && (
        <Fact name="Siguiente nivel">
          {siguiente.nombre} ({unbroken(loyaltyValueLabel(siguiente))}) a los {siguiente.mesesMinimos} meses
          <span className="block text-xs text-secondary">
            {siguiente.mesesFaltantes === 1 ? 'falta' : 'faltan'} {monthsText(siguiente.mesesFaltantes)}
          </span>
        </Fact>
      )}
    </Facts>
    {actual && !siguiente && (
      <p className="text-sm text-secondary">
        Nivel más alto: lo conserva en cada renovación mientras no corte su racha.
      </p>
    )}
  </>
);
