/** How many members there are, by the status of their memberships. */
import { useEffect, useState } from 'react';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { formatCount } from '@/common/text/counts';
import { FigureTile, type FigureTileProps } from '@/common/ui/display/figure-tile';
import { ReadFailureAlert } from '@/common/ui/feedback/read-failure-alert';
import { useMembersStats } from './public/use-members-stats';

/**
 * One key for the whole row and for each tile, so both ask about the same figure.
 */
const FIGURE = 'members.summary';

/**
 * Viewers for whom the figure is hidden get nothing, and the read is disabled for them too, so the
 * counts are not fetched just to be thrown away. Both hooks run before the early returns, as React
 * needs the same hooks on every render.
 */
export function MemberStatsCards() {
  const isHidden = useFigure(FIGURE) === 'hide';
  const { data: stats, error, refetch } = useMembersStats({ enabled: !isHidden });
  if (isHidden) return null;
  if (error) return <ReadFailureAlert read={{ refetch }} what="los totales de socios" />;
  // Undefined until the counts arrive. The tiles are drawn anyway, with an undefined value, so the
  // grid keeps its five places.
  const memberships = stats?.membershipStats;
  return (
    <div className="grid grid-cols-2 gap-3 md:grid-cols-5">
      <MemberStatCard
        title="Socios Activos"
        value={memberships?.activeMemberships}
        subtitle="Membresías vigentes"
        tone="success"
      />
      <MemberStatCard title="Por Vencer" value={memberships?.expiringSoon} subtitle="Próximos 7 días" tone="warning" />
      <MemberStatCard
        title="Vencidos"
        value={memberships?.expiredMemberships}
        subtitle="Requieren renovación"
        tone="danger"
      />
      <MemberStatCard
        title="Sin membresía"
        value={memberships?.withoutMemberships}
        subtitle="Personal y socios sin plan"
        tone="neutral"
      />
      <MemberStatCard title="Total Socios" value={stats?.total} subtitle="Registrados" tone="accent" />
    </div>
  );
}

interface MemberStatCardProps {
  title: string;
  /**
   * Undefined means not read yet and is passed on as such; null means there are no members to
   * count and is shown as 0.
   */
  value: number | null | undefined;
  subtitle: string;
  tone: FigureTileProps['tone'];
}

/**
 * useFigure is asked again here because modes other than 'hide' are left to the tile to present.
 */
const MemberStatCard = ({ title, value, subtitle, tone }: MemberStatCardProps) => (
  <FigureTile
    label={title}
    mode={useFigure(FIGURE)}
    value={value === undefined ? undefined : <CountUp value={value ?? 0} />}
    note={subtitle}
    tone={tone}
  />
);

/**
 * Twenty steps of 30 ms make a count last about 0.6 seconds, whatever the size of the value.
 */
const STEPS = 20;
const STEP_MS = 30;

/** Counts from zero to the value. */
function CountUp({ value }: { value: number }) {
  // step is how far the animation has come; counted is the value it was started for.
  const [step, setStep] = useState(0);
  const [counted, setCounted] = useState(value);
  // A new value restarts the count from zero. Setting state during render makes React render again
  // before painting, so the new value does not flash at the old step. Without the comparison this
  // would loop.
  if (counted !== value) {
    setCounted(value);
    setStep(0);
  }
  // Zero has nothing to count up to, so no timer is started for it.
  const isCounting = value > 0 && step < STEPS;
  // The timer is cleared when the count ends, when the value changes and when the tile goes away.
  // The updater form of setStep is needed because the interval outlives the render that created
  // it.
  useEffect(() => {
    if (!isCounting) return;
    const timer = setInterval(() => setStep((before) => before + 1), STEP_MS);
    return () => clearInterval(timer);
  }, [isCounting, value]);
  // With value 50 at step 5 this shows floor(250 / 20) = 12. The last step shows the value itself.
  return formatCount(Math.max(0, isCounting ? Math.floor((value * step) / STEPS) : value));
}
