/** Whether the account and the membership let the member in, and how far the period has run. */
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { EstadoMembresia } from '@/common/rules/membership/membership-verdict';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { AnimatedProgressBar } from '@/common/ui/feedback/animated-progress-bar';
import { FrozenBadge, PaidMembershipAlert, useMemberHolds } from '@/features/members/records/public/member-holds';
import { memberCoverageStartDate, type MemberRecord } from '@/features/members/records/public/member-record';
import { shortDay } from '../member-texts';
import type { periodFiguresOf } from '../period-figures';
import { type StateInfo, StateRow } from './state-row';

/**
 * `satisfies` checks the entries but keeps the three literal keys, which the card needs for its
 * `keyof typeof` lookup.
 */
const ACCOUNT_STATUS_INFO = {
  ACTIVE: { badge: 'Activo', tone: 'ok', description: 'La cuenta está activa y operativa' },
  SUSPENDED: { badge: 'Suspendido', tone: 'danger', description: 'La cuenta está temporalmente suspendida' },
  CANCELLED: { badge: 'Cancelado', tone: 'off', description: 'La cuenta ha sido dada de baja' },
} satisfies Record<string, StateInfo>;

/**
 * Typed by the full set of verdicts, so a verdict added to the rule fails to compile until it has
 * an entry here. The card depends on that, because it looks verdicts up without a fallback.
 */
const MEMBERSHIP_STATE_INFO: Readonly<Record<EstadoMembresia, StateInfo>> = {
  active: { badge: 'Vigente', tone: 'ok', description: 'La membresía está vigente' },
  'expiring-soon': { badge: 'Por Vencer', tone: 'warning', description: 'La membresía está por vencer' },
  expired: { badge: 'Vencida', tone: 'danger', description: 'La membresía ha vencido' },
  'not-started': {
    badge: 'Aún no inicia',
    tone: 'warning',
    description: 'La membresía está pagada pero su vigencia todavía no empieza',
  },
  inactive: { badge: 'Sin membresía', tone: 'off', description: 'Sin membresía activa' },
};

/**
 * Inclusive limit: 15 days left already colours the bar as a warning, 16 does not.
 */
const FEW_DAYS_LEFT = 15;

/**
 * The expiration day itself counts as 0 days left and stays in the warning colour; danger begins
 * at -1, the day after. The negative test must come first, since a negative number would also pass
 * the comparison with the limit.
 */
const barColorOf = (daysLeft: number) =>
  daysLeft < 0 ? 'bg-danger-fill' : daysLeft <= FEW_DAYS_LEFT ? 'bg-warning-fill' : 'bg-success-fill';

interface AccountStatusCardProps {
  member: MemberRecord;
  /**
   * Calculated once by the tab, which hands the same span to the membership details, so both cards
   * speak of the same period.
   */
  figures: ReturnType<typeof periodFiguresOf>;
  onSuspend: () => void;
  onReactivate: () => void;
}

/**
 * Entry needs two independent conditions, an active account and a covering membership. A member
 * suspended in the middle of a paid period therefore still reads as having a current membership,
 * but gets the red alert with the account as its reason. The account status also decides whether
 * the button suspends or reactivates.
 */
export function AccountStatusCard({ member, figures, onSuspend, onReactivate }: AccountStatusCardProps) {
  // A positive `daysToStart` replaces the progress bar with the start date: for a period from 1
  // February, 30 January gives 2 days. Otherwise the bar runs `daysUsed` against `span`, with the
  // total held at 1 or more so that a period of zero length never gives a zero total.
  const { span, daysLeft, daysUsed, daysToStart } = figures;
  const verdict = member.calculatedMembershipStatus;
  const isActive = member.status === 'ACTIVE';
  // A membership about to expire still lets the member in, through its last day.
  const isCovered = verdict === 'active' || verdict === 'expiring-soon';
  const account = ACCOUNT_STATUS_INFO[member.status as keyof typeof ACCOUNT_STATUS_INFO] ?? ACCOUNT_STATUS_INFO.ACTIVE;
  return (
    <Card>
      <CardHeader>
        <CardTitle>Estado de la Cuenta</CardTitle>
      </CardHeader>
      <CardContent className="gap-3">
        <StateRow
          name="Estado de cuenta"
          {...account}
          action={
            <PermissionGuard access="members.suspend">
              <Button
                size="small"
                outline
                variant={isActive ? 'danger' : 'primary'}
                onClick={isActive ? onSuspend : onReactivate}
              >
                {isActive ? 'Suspender Cuenta' : 'Reactivar Cuenta'}
              </Button>
            </PermissionGuard>
          }
        />
        <StateRow
          name="Estado de membresía"
          {...MEMBERSHIP_STATE_INFO[verdict]}
          action={<FrozenBadge member={member} />}
        />
        {isActive && isCovered ? (
          <Alert kind="success" title="El socio puede acceder al gimnasio" />
        ) : (
          <Alert
            kind="danger"
            title={`El socio no puede acceder (${isActive ? 'membresía vencida' : 'cuenta suspendida/cancelada'})`}
          />
        )}
        <PaidMembershipAlert member={useMemberHolds(member.id)} />
        {daysToStart > 0 ? (
          <p>
            La membresía inicia el {shortDay(memberCoverageStartDate(member))} (en {countOf(daysToStart, 'día', 'días')}
            )
          </p>
        ) : (
          <AnimatedProgressBar
            label="Progreso de membresía"
            value={daysUsed}
            name={daysUsed === 1 ? 'día' : 'días'}
            total={Math.max(1, span)}
            color={barColorOf(daysLeft)}
            height="sm"
          />
        )}
      </CardContent>
    </Card>
  );
}
