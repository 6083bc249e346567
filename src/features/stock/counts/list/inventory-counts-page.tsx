/** Physical counts of the stock: what is due today, who counted what, and which differences wait for a decision. */
import { Layers, Plus, ScrollText, Settings, TriangleAlert } from 'lucide-react';
import { useMemo, useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { mapRead } from '@/common/async/read';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { ROUTES } from '@/common/routing/routes';
import { useGymContext } from '@/common/session/use-gym-context';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { DataView } from '@/common/ui/feedback/data-view';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { CountCoverageTab } from '../coverage/count-coverage-tab';
import { useCyclePlan } from '../plan/use-cycle-plan';
import { CountPolicyDialog } from '../policy/count-policy-dialog';
import { CountResolutionDialog } from '../record/count-resolution-dialog';
import { lineAsSeen } from '../record/seen-values';
import { usePendingCountLines } from '../records/count-records';
import { TodayCountDialog } from '../today/today-count-dialog';
import { CountLog } from './count-log';
import { CountSummaryCards } from './count-summary-cards';
import { PENDING_VALUES, PendingDifferences } from './pending-differences';

/**
 * Each key is repeated in the tab list further down, where it decides visibility and completes the
 * access name. A key changed in one place only would leave its tab hidden.
 */
const COUNT_PAGE_TABS = [
  { key: 'log', access: 'resources.inventory.counts.log' },
  { key: 'pending', access: 'resources.inventory.counts.pending' },
  { key: 'coverage', access: 'resources.inventory.counts.coverage' },
] as const;

/**
 * The guard is kept outside `InventoryCounts`, so the reads in there start only once the guard
 * renders it.
 */
export const InventoryCountsPage = () => (
  <PermissionGuard access="resources.inventory.counts" fallback={<PermissionDenied backTo={ROUTES.INVENTORY.LIST} />}>
    <InventoryCounts />
  </PermissionGuard>
);

/**
 * What the resolution dialog is open for. One dialog serves both callers: the log asks for a whole
 * count, the pending tab for a single line.
 */
interface Resolution {
  countId: string;
  /** Null for every line of the count that waits. */
  lineIds: readonly string[] | null;
}

/**
 * Owns the reads, the rights and the dialogs of the page and hands them down. The plan is read
 * once for the cards and the coverage tab, and the pending lines once for the cards, the pending
 * tab and the resolution dialog, so these places agree with each other.
 */
function InventoryCounts() {
  const { branchId } = useGymContext();
  const { tabs, activeTab, setActiveTab } = useVisibleTabs(COUNT_PAGE_TABS, { defaultTab: 'log' });
  const { hasAccess: canPlan } = usePermissionGuard({ access: 'resources.inventory.counts.plan' });
  // Resolving is checked against an access key and an action together, unlike planning, which
  // needs the key alone.
  const { hasAccess: canResolve } = usePermissionGuard({
    access: 'resources.inventory.counts.pending.resolve',
    accion: 'resolverConteo',
  });
  // Pending lines and coverage have separate rights for their amounts, so one can be masked while
  // the other is shown.
  const pendingMode = useFigure(PENDING_VALUES);
  const coverageMode = useFigure('resources.inventory.counts.coverage.values');
  const plan = useCyclePlan();
  // `byValue` is asked for only when the amounts are shown in full; masked and hidden viewers both
  // pass false.
  const allPending = usePendingCountLines({ byValue: pendingMode === 'show' });
  // Reduces each line to what the viewer may see before anything else uses it. Use `pending` and
  // not `allPending` below, or full values would get past the mask. The memo keeps the same object
  // until the read or the mode changes.
  const pending = useMemo(
    () => mapRead(allPending, (lines) => lines.map((line) => lineAsSeen(line, pendingMode))),
    [allPending, pendingMode],
  );
  const [isPlanning, setIsPlanning] = useState(false);
  const [isConfiguring, setIsConfiguring] = useState(false);
  const resolution = useDialogFor<Resolution>();

  // Undefined instead of a function that does nothing: the cards and the log take it as the sign
  // to leave their button out.
  const startCount = canPlan ? () => setIsPlanning(true) : undefined;
  // The default serves the log, which passes only the count id and so gets null, meaning all
  // waiting lines. The pending tab passes a list with one line id, and the dialog then shows just
  // that line.
  const resolve = canResolve
    ? (countId: string, lineIds: Resolution['lineIds'] = null) => resolution.show({ countId, lineIds })
    : undefined;
  // Looks among the tabs left after the check of rights. Besides hiding tabs it decides whether
  // the card of pending differences gets its read or null.
  const isVisible = (wanted: string) => tabs.some(({ key }) => key === wanted);
  // The dialog is rendered even when nothing is being resolved, so both fields need a fallback for
  // a missing subject.
  const { countId = '', lineIds = null } = resolution.subject ?? {};
  // Zero until the lines arrive, and at zero the tab label carries no number.
  const pendingCount = pending.data?.length ?? 0;

  return (
    <Page>
      <PageHeader
        title="Conteos de inventario"
        subtitle="Quién contó, qué contó y qué diferencias salieron"
        backTo={ROUTES.INVENTORY.LIST}
        actions={[
          {
            label: 'Configuración',
            icon: <Settings aria-hidden />,
            variant: 'neutral',
            onClick: () => setIsConfiguring(true),
            access: 'resources.inventory.counts.policy',
          },
          {
            label: 'Nuevo conteo',
            icon: <Plus aria-hidden />,
            // Opens the same dialog as `startCount`, but here the `access` of the action controls
            // the button, so the setter is passed without a check.
            onClick: () => setIsPlanning(true),
            access: 'resources.inventory.counts.plan',
          },
        ]}
      />
      <CountSummaryCards
        plan={plan}
        pending={isVisible('pending') ? pending : null}
        onStartCount={startCount}
        onShowPending={() => setActiveTab('pending')}
      />
      <DynamicTabs
        value={activeTab ?? ''}
        onValueChange={setActiveTab}
        contentClassName="py-3"
        tabs={[
          {
            key: 'log',
            label: 'Bitácora',
            icon: ScrollText,
            content: <CountLog onStartCount={startCount} onResolve={resolve} />,
          },
          {
            key: 'pending',
            label: pendingCount > 0 ? `Pendientes (${pendingCount})` : 'Pendientes',
            icon: TriangleAlert,
            content: <PendingDifferences pending={pending} mode={pendingMode} onResolve={resolve} />,
          },
          {
            key: 'coverage',
            label: 'Cobertura',
            icon: Layers,
            content: (
              <DataView read={plan} what="las clases de conteo" empty={null}>
                {(shown) => <CountCoverageTab {...shown} mode={coverageMode} />}
              </DataView>
            ),
          },
        ].map((tab) => ({ ...tab, hidden: !isVisible(tab.key), access: `resources.inventory.counts.${tab.key}` }))}
      />
      <CountResolutionDialog
        key={resolution.key}
        {...resolution.dialog}
        countId={countId}
        lines={mapRead(pending, (lines) =>
          lines.filter((line) => line.countId === countId && (lineIds === null || lineIds.includes(line.id))),
        )}
        mode={pendingMode}
        figure={PENDING_VALUES}
      />
      <CountPolicyDialog open={isConfiguring} onOpenChange={setIsConfiguring} />
      <TodayCountDialog open={isPlanning} onOpenChange={setIsPlanning} branchId={branchId ?? ''} />
    </Page>
  );
}
