/** How many members there are, and how their memberships stand. */
import { useEffect, useState } from 'react';
import { SensitiveValue, useFigure } from '@/common/access-guards/sensitive-value';
import { mergeClassNames } from '@/common/ui/class-names';
import { Button } from '@/common/ui/controls/button';
import { Card } from '@/common/ui/display/card';
import { Alert } from '@/common/ui/feedback/alert';
import { useMembersStats } from './public/use-members-stats';

const FIGURE = 'members.summary';

export function MemberStatsCards() {
  const isHidden = useFigure(FIGURE) === 'hide';
  const { data: stats, error, refetch } = useMembersStats({ enabled: !isHidden });
  if (isHidden) return null;
  if (error)
    return (
      <Alert
        kind="danger"
        title="No se pudieron leer los totales de socios"
        action={
          <Button variant="neutral" size="small" onClick={() => void refetch()}>
            Reintentar
          </Button>
        }
      />
    );
  const memberships = stats?.membershipStats;
  return (
    <div className="grid grid-cols-2 gap-3 md:grid-cols-5">
      <MemberStatCard
        title="Socios Activos"
        value={memberships?.activeMemberships}
        subtitle="Membresías vigentes"
        tone="bg-success"
      />
      <MemberStatCard
        title="Por Vencer"
        value={memberships?.expiringSoon}
        subtitle="Próximos 7 días"
        tone="bg-warning"
      />
      <MemberStatCard
        title="Vencidos"
        value={memberships?.expiredMemberships}
        subtitle="Requieren renovación"
        tone="bg-danger"
      />
      <MemberStatCard
        title="Sin membresía"
        value={memberships?.withoutMemberships}
        subtitle="Personal y socios sin plan"
        tone="bg-secondary"
      />
      <MemberStatCard title="Total Socios" value={stats?.total} subtitle="Registrados" tone="bg-accent" />
    </div>
  );
}

interface MemberStatCardProps {
  title: string;
  value: number | null | undefined;
  subtitle: string;
  /** Of the dot. */
  tone: string;
}

const MemberStatCard = ({ title, value, subtitle, tone }: MemberStatCardProps) => (
  <Card className="px-4 py-2.5">
    <p className="flex items-center gap-2 text-secondary">
      <span aria-hidden className={mergeClassNames('size-1.5 rounded-full', tone)} />
      {title}
    </p>
    <p className="flex items-baseline gap-x-2 max-xl:flex-col">
      <span className="font-display text-xl font-semibold tabular-nums">
        <SensitiveValue figure={FIGURE}>
          <CountUp value={value ?? 0} />
        </SensitiveValue>
      </span>
      <span title={subtitle} className="max-w-full truncate text-xs text-secondary">
        {subtitle}
      </span>
    </p>
  </Card>
);

const STEPS = 20;
const STEP_MS = 30;

/** Counts from zero to the value. */
function CountUp({ value }: { value: number }) {
  const [step, setStep] = useState(0);
  const [counted, setCounted] = useState(value);
  if (counted !== value) {
    setCounted(value);
    setStep(0);
  }
  const isCounting = value > 0 && step < STEPS;
  useEffect(() => {
    if (!isCounting) return;
    const timer = setInterval(() => setStep((before) => before + 1), STEP_MS);
    return () => clearInterval(timer);
  }, [isCounting, value]);
  return Math.max(0, isCounting ? Math.floor((value * step) / STEPS) : value).toLocaleString('es-MX');
}
