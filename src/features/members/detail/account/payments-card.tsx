/** The member's joining fee and annual maintenance, where their branch charges them. */
import type { ReactNode } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { parseDay, toDayString } from '@/common/days/calendar-days';
import { formatMoney, isMaskedAmount, type MaybeMasked } from '@/common/money/money-display';
import { isMaintenanceDue, maintenanceDeadline, withFeeDays } from '@/common/rules/membership/annual-maintenance';
import { useAuthStore } from '@/common/session/session';
import { useGymContext } from '@/common/session/use-gym-context';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { MaskedFigure } from '@/common/ui/display/masked-figure';
import type { MemberRecord } from '@/features/members/records/public/member-record';
import { useBranchFeeConfigQuery } from '@/features/settings/branches/public/branches';
import { longDay } from '../member-texts';
import { type StateInfo, StateRow } from './state-row';

/**
 * The fees come from the member's preferred branch, and from the branch in use only if they have
 * none. While that query has no data both amounts count as 0, so the card stays out of the page
 * until the configuration arrives.
 */
export function PaymentsCard({ member }: { member: MemberRecord }) {
  const zone = useGymTimeZone();
  const { branchId } = useGymContext();
  const fees = useBranchFeeConfigQuery(member.preferredBranchId ?? branchId).data;
  // A missing amount and an amount of 0 both mean that the branch does not charge this fee.
  const chargesInscription = (fees?.inscriptionAmount ?? 0) > 0;
  const chargesMaintenance = (fees?.annualMaintenanceAmount ?? 0) > 0;
  // Keep this return below the hooks above, which must run on every render.
  if (!chargesInscription && !chargesMaintenance) return null;

  // Fee moments become days in the gym's time zone before anything compares or prints them. A
  // payment at 03:00 UTC on 6 March belongs to the evening of 5 March at the gym. Both fee blocks
  // need this converted member, not the raw one.
  const paid = withFeeDays(member, zone);
  return (
    <Card>
      <CardHeader>
        <CardTitle>Pagos</CardTitle>
      </CardHeader>
      <CardContent className="grid gap-x-8 gap-y-4 xl:auto-cols-fr xl:grid-flow-col">
        {chargesInscription && <Inscription member={paid} />}
        {chargesMaintenance && <Maintenance member={paid} />}
      </CardContent>
    </Card>
  );
}

interface FeeProps extends StateInfo {
  name: string;
  note?: string;
  children?: ReactNode;
}

/**
 * Facts and note are optional, and the wrapper with its spacing is rendered only when there is
 * something to put in it.
 */
const Fee = ({ note, children, ...state }: FeeProps) => (
  <div>
    <StateRow {...state} />
    {children && <Facts className="pt-1">{children}</Facts>}
    {note && <p className="pt-3 text-sm text-secondary">{note}</p>}
  </div>
);

function Inscription({ member }: { member: MemberRecord }) {
  const fee = { name: 'Inscripción', description: 'Cuota única de registro' };
  if (!member.inscriptionPaidAt)
    return <Fee {...fee} badge="Pendiente" tone="warning" note="Esta inscripción aún no ha sido pagada" />;
  return (
    <Fee {...fee} badge="Pagada" tone="ok">
      <Fact name="Fecha de pago">{longDay(member.inscriptionPaidAt)}</Fact>
      <Fact name="Monto">
        <FeeAmountCell monto={member.inscriptionAmount} cobradaPor={member.inscriptionOwnerUserId} />
      </Fact>
    </Fee>
  );
}

/**
 * The order of the checks matters. Without a paid inscription nothing applies; then a due payment
 * is reported before any earlier payment is looked at, so last year's payment cannot hide this
 * year's debt. Only after that does a missing payment mean that the first year is still running.
 * With an inscription on 5 March 2024, 3 March 2025 reads as not required and 4 March as pending.
 */
function Maintenance({ member }: { member: MemberRecord }) {
  const today = useTodayDateString();
  const fee = { name: 'Mantenimiento Anual', description: 'Cuota anual de renovación' };
  const deadline = maintenanceDeadline(member);
  const dueDay = longDay(deadline && toDayString(deadline));
  if (!member.inscriptionPaidAt)
    return <Fee {...fee} badge="No aplica" tone="off" note="El mantenimiento aplica después de pagar la inscripción" />;
  if (isMaintenanceDue(member, parseDay(today)))
    return (
      <Fee {...fee} badge="Pendiente" tone="warning" note="El mantenimiento anual está pendiente de pago">
        <Fact name="Fecha límite">{dueDay}</Fact>
      </Fee>
    );
  if (!member.lastMaintenancePaidAt)
    return (
      <Fee {...fee} badge="No requerido" tone="off" note="El mantenimiento se cobrará después de un año de actividad" />
    );
  return (
    <Fee {...fee} badge="Pagado" tone="ok">
      <Fact name="Último pago">{longDay(member.lastMaintenancePaidAt)}</Fact>
      <Fact name="Monto">
        <FeeAmountCell monto={member.lastMaintenanceAmount} cobradaPor={member.lastMaintenanceOwnerUserId} />
      </Fact>
      <Fact name="Próximo pago">{dueDay}</Fact>
    </Fee>
  );
}

const FIGURE = 'members.detail.account.payments';

/** Whoever charged a fee may always see it. */
function FeeAmountCell({ monto, cobradaPor }: { monto?: MaybeMasked | null; cobradaPor?: string | null }) {
  const isShown = useFigure(FIGURE) === 'show';
  // A session without a user owns no fee, so it never matches, not even a fee without a recorded
  // owner.
  const isOwn = useAuthStore(({ user }) => user !== null && user.id === cobradaPor);
  // Permission alone is not enough: an amount that arrives already masked has no number to format,
  // so it stays masked even for whoever charged it.
  if ((!isShown && !isOwn) || isMaskedAmount(monto))
    return (
      <span title="Sin permiso para ver el monto">
        <MaskedFigure figure={FIGURE} />
      </span>
    );
  // The loose comparison catches both null and undefined, while an amount of 0 is still printed as
  // money. The thousands separators are removed, so 1200 reads $1200.00.
  return monto == null ? 'Sin monto registrado' : formatMoney(monto).replaceAll(',', '');
}
