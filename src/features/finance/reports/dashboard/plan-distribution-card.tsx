/** The active members by plan, the most chosen first. */
import { mapRead, type Read } from '@/common/async/read';
import { AnimatedProgressBar } from '@/common/ui/feedback/animated-progress-bar';
import { DataView } from '@/common/ui/feedback/data-view';
import type { MembersStats } from '@/features/members/list/public/use-members-stats';
import { ReportCard } from '../parts/report-card';

/**
 * Draws one progress bar per plan, each measured against the total of active memberships. The data
 * view handles the read's states and the empty list, so the drawing function only runs with at
 * least one plan. This delay is the step between one bar's start and the next: 0, 150, 300 ms.
 */
const BAR_DELAY_MS = 150;

export const PlanDistributionCard = ({ stats }: { stats: Read<MembersStats> }) => (
  <ReportCard title="Distribución por Plan" description="Socios activos por tipo de membresía">
    <DataView
      read={mapRead(stats, ({ membershipStats }) => membershipStats)}
      isEmpty={({ membershipDistribution }) => membershipDistribution.length === 0}
      what="los socios"
      empty={{ title: 'No hay membresías activas' }}
    >
      {({ membershipDistribution: plans, activeMemberships }) => {
        // When the active count is missing or 0, the plans' own counts are summed instead: plans
        // of 30 and 10 give 40.
        const total = activeMemberships || plans.reduce((sum, { count }) => sum + count, 0);
        // Sorting a copy leaves the array inside the shared read untouched. The place is part of
        // the key because two plans may have the same name.
        return plans
          .toSorted((a, b) => b.count - a.count)
          .map(({ membershipName, count }, place) => (
            <AnimatedProgressBar
              key={`${place} ${membershipName}`}
              label={membershipName}
              value={count}
              name="socios"
              total={total}
              height="sm"
              delay={place * BAR_DELAY_MS}
            />
          ));
      }}
    </DataView>
  </ReportCard>
);
