/** The member's plan, how much of it is left, and how long they have been coming. */
import { useGymTimeZone } from '@/common/clock/use-gym-time-zone';
import { useTodayDateString } from '@/common/clock/use-today';
import { storedDay } from '@/common/days/calendar-days';
import { countOf } from '@/common/text/counts';
import { Card, CardContent } from '@/common/ui/display/card';
import { Fact, Facts } from '@/common/ui/display/facts';
import { ProgressRing } from '@/common/ui/feedback/progress-ring';
import { type MemberRecord, memberTenureYears } from '@/features/members/records/public/member-record';
import { mediumDay, planNameOf, shortDay } from './member-texts';
import { periodFiguresOf } from './period-figures';

/**
 * Shows the ring only for a member with an expiration date; the plan name, last visit and tenure
 * are shown in either case.
 */
export function PlanCard({ member, periodStart }: { member: MemberRecord; periodStart: string | null }) {
  const today = useTodayDateString();
  // The last check-in is an instant, and `shortDay` expects a day. `storedDay` first turns it into
  // the gym's day, so a visit near midnight isn't dated by the browser's zone.
  const zone = useGymTimeZone();
  // The ring fills with the used share of the period: with a span of 30 and 12 days left, 18 are
  // used and the ring stands at 60. A span of 0, as when the period's start is unknown, gives 0
  // instead of a division by zero.
  const { span, daysLeft, daysUsed, daysToStart } = periodFiguresOf(member, periodStart, today);
  // A period yet to start counts the days until it does, ahead of the days left. Otherwise 1 gives
  // "1 día", 12 gives "12 días", and an expired -4 is held at "0 días".
  const [count, unit] =
    daysToStart > 0 ? [daysToStart, 'p/iniciar'] : [Math.max(0, daysLeft), daysLeft === 1 ? 'día' : 'días'];
  return (
    <Card aria-label="Plan actual">
      <CardContent className="gap-2 pb-2">
        <div className="flex items-center gap-4">
          {member.membershipExpirationDate && (
            <ProgressRing size={64} value={span > 0 ? (daysUsed / span) * 100 : 0} className="shrink-0">
              <p className="text-center leading-none">
                <span className="block font-display text-xl leading-none font-semibold tabular-nums">{count}</span>{' '}
                <span className="block text-xs leading-none text-secondary">{unit}</span>
              </p>
            </ProgressRing>
          )}
          <p className="min-w-0">
            <span className="block text-sm text-secondary">Plan actual</span>
            <span className="font-display text-xl font-semibold">{planNameOf(member)}</span>
          </p>
        </div>
        <Facts>
          <Fact name="Última visita">{shortDay(member.lastCheckIn && storedDay(member.lastCheckIn, zone))}</Fact>
          <Fact name="Antigüedad">
            {countOf(memberTenureYears(member, today), 'año', 'años')}
            <span className="block text-xs text-secondary">Desde {mediumDay(member.joinDate)}</span>
          </Fact>
        </Facts>
      </CardContent>
    </Card>
  );
}
