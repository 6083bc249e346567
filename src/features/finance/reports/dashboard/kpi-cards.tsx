/** The control panel's two rows of figures. */
import { Minus, TrendingDown, TrendingUp } from 'lucide-react';
import type { FigureKey } from '@/common/access/access-tree';
import type { FigureMode } from '@/common/access/effective-access';
import { mapRead, type Read } from '@/common/async/read';
import { formatWholePesos } from '@/common/money/money-display';
import { formatCount } from '@/common/text/counts';
import { mergeClassNames } from '@/common/ui/class-names';
import { FigureTile, type FigureTileProps } from '@/common/ui/display/figure-tile';
import { CASH_OUTFLOW_LABELS } from '@/features/finance/expenses/public/expense-labels';
import type { MembersStats } from '@/features/members/list/public/use-members-stats';
import { Columns, FIGURE_ROW } from '../parts/report-card';
import type { MonthMoney } from './use-month-money';

/**
 * Turns the month's money and the member statistics into tiles with a value, a short remark and a
 * trend icon. Each row maps its reads to a common shape, and one card component renders that
 * shape, so loading and errors travel with the read instead of being handled per figure. The mode
 * is passed along to every tile, and the card drops the data unless the mode is "show". The delays
 * continue from the first row to the second, so the tiles fade in one after another.
 */
const TRENDS = {
  up: [TrendingUp, 'text-success'],
  down: [TrendingDown, 'text-danger'],
  neutral: [Minus, 'text-secondary'],
} as const;

/** More expiring memberships than this are a warning. */
const FEW_EXPIRING = 5;

/**
 * What a tile shows once its data is there. The texts are already formatted, so the card does no
 * arithmetic.
 */
interface Kpi {
  value: string;
  change: string;
  /**
   * Chooses the icon and its colour only. It is set by each figure's own rule, not by a comparison
   * with an earlier month.
   */
  trend: keyof typeof TRENDS;
  /** In place of the card's own. A masked card never takes it: it would tell the sign. */
  tone?: FigureTileProps['tone'];
}

/**
 * The tone here is the card's default, used while there is no data, when the figure is masked, or
 * when the data brings no tone of its own.
 */
interface DashboardKpiCardProps extends Pick<FigureTileProps, 'tone' | 'mode'> {
  title: string;
  read: Read<Kpi>;
  figure: FigureKey;
  /** Milliseconds until it fades in. */
  delay: number;
}

/**
 * Takes the read apart for its data, error and retry, and passes the rest, the figure and its
 * mode, straight to the tile.
 */
function DashboardKpiCard({ title, read: { data, error, refetch }, tone, delay, ...access }: DashboardKpiCardProps) {
  // Everything derived from the data hangs on this line. Money is fetched even when masked, so
  // without this check the value, the remark, the trend and the tone would reach a masked tile.
  const kpi = access.mode === 'show' ? data : undefined;
  // Without data the icon is the neutral dash, so a masked or loading tile suggests no direction.
  const [TrendIcon, trendTone] = TRENDS[kpi?.trend ?? 'neutral'];
  // The "starting" classes give the state at first render, from which the tile moves to its normal
  // one. The delay is an inline style because it is computed, so the reduced-motion class needs
  // its "!" to override it.
  return (
    <div
      className="grid transition-[opacity,translate] duration-300 motion-reduce:delay-0! starting:translate-y-2 starting:opacity-0"
      style={{ transitionDelay: `${delay}ms` }}
    >
      <FigureTile
        large
        label={title}
        tone={kpi?.tone ?? tone}
        value={
          kpi && (
            <span className={mergeClassNames('text-3xl', kpi.tone === 'danger' && 'text-danger')}>{kpi.value}</span>
          )
        }
        error={error}
        onRetry={refetch}
        {...access}
      >
        <p className="flex items-center gap-1.5 text-sm text-secondary tabular-nums">
          <TrendIcon aria-hidden className={mergeClassNames('size-3.5', trendTone)} />
          {kpi?.change}
        </p>
      </FigureTile>
    </div>
  );
}

/**
 * Only the profit needs the combined read. Income and expenses use their own, so a failure of one
 * leaves the other's tile working.
 */
export function MoneyCards({ money, mode }: { money: MonthMoney; mode: FigureMode }) {
  const access = { figure: 'dashboard.money', mode } as const;
  // Zero counts as positive: 0 gives "Positiva" in the success tone, and -1 gives "Negativa" in
  // the danger tone, which also turns the number red. This is the one figure whose data replaces
  // the card's tone.
  const profit = mapRead(money.both, ({ profit: amount }): Kpi => ({
    value: formatWholePesos(amount),
    ...(amount >= 0
      ? { change: 'Positiva', trend: 'up', tone: 'success' }
      : { change: 'Negativa', trend: 'down', tone: 'danger' }),
  }));
  // The trend is fixed at "up", even for a month without sales.
  const income = mapRead(money.income, ({ totalIncome, salesCount }): Kpi => ({
    value: formatWholePesos(totalIncome),
    change: `${formatCount(salesCount)} ventas`,
    trend: 'up',
  }));
  // The trend is fixed at "neutral"; the remark counts the recorded expenses behind the total.
  const expenses = mapRead(money.expenses, ({ total, count }): Kpi => ({
    value: formatWholePesos(total),
    change: `${formatCount(count)} gastos`,
    trend: 'neutral',
  }));
  const expensesTitle = `${CASH_OUTFLOW_LABELS.recordedExpenses} del Mes`;
  return (
    <Columns>
      <DashboardKpiCard title="Utilidad del Mes" read={profit} tone="accent" delay={0} {...access} />
      <DashboardKpiCard title="Ingresos del Mes" read={income} tone="success" delay={100} {...access} />
      <DashboardKpiCard title={expensesTitle} read={expenses} tone="warning" delay={200} {...access} />
    </Columns>
  );
}

/**
 * One entry per tile, in display order; the position also sets the fade-in delay and the title
 * serves as the React key, so titles must be unique. Statistics that are missing count as 0. For
 * expiring memberships the limit itself is still neutral: 5 gives "neutral" and 6 gives "down".
 */
const MEMBER_KPIS: readonly [title: string, tone: FigureTileProps['tone'], kpiOf: (stats: MembersStats) => Kpi][] = [
  [
    'Socios Activos',
    'success',
    ({ membershipStats, joinedThisMonth }) => ({
      value: formatCount(membershipStats.activeMemberships ?? 0),
      change: `+${formatCount(joinedThisMonth ?? 0)} nuevos`,
      trend: 'up',
    }),
  ],
  [
    'Nuevos Socios',
    'accent',
    ({ joinedThisMonth }) => ({
      value: formatCount(joinedThisMonth ?? 0),
      change: 'Este mes',
      trend: joinedThisMonth ? 'up' : 'neutral',
    }),
  ],
  [
    'Por Vencer',
    'warning',
    ({ membershipStats: { expiringSoon } }) => ({
      value: formatCount(expiringSoon ?? 0),
      change: 'Próx. 7 días',
      trend: (expiringSoon ?? 0) > FEW_EXPIRING ? 'down' : 'neutral',
    }),
  ],
  [
    'Membresías Vencidas',
    'danger',
    ({ membershipStats: { expiredMemberships } }) => ({
      value: formatCount(expiredMemberships ?? 0),
      change: 'Requieren renovación',
      trend: expiredMemberships ? 'down' : 'neutral',
    }),
  ],
];

/**
 * The delays run 300, 400, 500 and 600 ms, following the 0, 100 and 200 of the money row. They
 * stay the same when the money row is hidden.
 */
export const MemberCards = ({ stats, mode }: { stats: Read<MembersStats>; mode: FigureMode }) => (
  <div className={FIGURE_ROW}>
    {MEMBER_KPIS.map(([title, tone, kpiOf], index) => (
      <DashboardKpiCard
        key={title}
        title={title}
        read={mapRead(stats, kpiOf)}
        tone={tone}
        delay={300 + index * 100}
        figure="dashboard.members"
        mode={mode}
      />
    ))}
  </div>
);
