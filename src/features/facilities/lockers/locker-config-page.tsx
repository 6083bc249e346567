/** Where an administrator sets up the branch's lockers and what they cost. */
import { DollarSign, Layers, Plus, Settings } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard, usePermissionGuard } from '@/common/access-guards/permission-guard';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_RESOURCES } from '@/common/page/ways-back';
import { useGymContext } from '@/common/session/use-gym-context';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { DataView } from '@/common/ui/feedback/data-view';
import { SkeletonRows } from '@/common/ui/feedback/skeleton';
import { UnsavedChangesGuard } from '@/common/ui/forms/unsaved-changes-guard';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { LockerAdminDialog } from './locker-admin-dialog';
import { LockerBulkCreateDialog } from './locker-bulk-create-dialog';
import { LockerBulkTable } from './locker-bulk-table';
import { LockerPricingPanel, useLockerPriceDraft } from './locker-pricing-panel';
import { RefreshButton } from './refresh-button';
import { useLockersByBranch } from './use-lockers';

/**
 * Picks what the administrator gets before any locker is read: a prompt when no branch is
 * selected, a refusal when the permission is lacking, and otherwise the page for that branch. The
 * queries and the state sit in LockerConfig below, so they start with a branch id that is known to
 * be set, and the early return here skips no hook. Its two tabs share one draft of prices, which
 * also feeds the warning about unsaved changes and the dialog that creates lockers in bulk.
 */
export function LockerConfigPage() {
  const { branchId } = useGymContext();
  if (!branchId) return <p className="m-auto text-secondary">Selecciona una sucursal para continuar.</p>;
  return (
    <PermissionGuard
      access="resources.locker_config"
      fallback={
        <PermissionDenied
          {...BACK_TO_RESOURCES}
          subtitle="No tienes permisos para configurar casilleros"
          description="Necesitas permisos de administrador en el módulo de Casilleros para acceder a esta sección."
        />
      }
    >
      <LockerConfig branchId={branchId} />
    </PermissionGuard>
  );
}

/**
 * Rendered inside the guard, so its hooks run with a branch chosen. One read serves both the
 * refresh button and the table.
 */
function LockerConfig({ branchId }: { branchId: string }) {
  const read = useLockersByBranch(branchId);
  // Asked as a value and not with a wrapping guard, because a tab is described by an object and
  // needs a boolean for its hidden flag.
  const maySeePrices = usePermissionGuard({ access: 'resources.locker_config.prices' }).hasAccess;
  // Created here, above the tabs, since three parts need it: the price panel edits it, the
  // unsaved-changes guard watches hasTyped, and the bulk dialog asks hasTypedFor about a single
  // size.
  const prices = useLockerPriceDraft();
  const [isAdding, setIsAdding] = useState(false);
  // There is no item to pass along, so the subject is just true. It decides whether the bulk
  // dialog is mounted at all, and a changed key makes React mount it afresh with empty state.
  const bulk = useDialogFor<true>();
  // isEmpty answers false even for a branch with no lockers, so the table receives the empty list
  // and the null given as empty isn't what stands for it. The dialog for a single locker stays
  // mounted and follows isAdding, unlike the bulk one.
  return (
    <Page fill>
      <PageHeader
        title="Configuración de Casilleros"
        subtitle="Administra y configura los casilleros del gimnasio"
        {...BACK_TO_RESOURCES}
        rightContent={<RefreshButton refetch={read.refetch} />}
      />
      <DynamicTabs
        defaultValue="admin"
        className="flex min-h-0 flex-1 flex-col"
        contentClassName="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto py-3"
        tabs={[
          {
            key: 'admin',
            label: 'Administración',
            icon: Settings,
            content: (
              <>
                <div className="flex flex-wrap justify-end gap-2 empty:hidden">
                  <PermissionGuard access="resources.locker_config.bulk">
                    <Button variant="neutral" outline icon={<Layers aria-hidden />} onClick={() => bulk.show(true)}>
                      Crear en Lote
                    </Button>
                  </PermissionGuard>
                  <PermissionGuard access="resources.locker_config.create">
                    <Button icon={<Plus aria-hidden />} onClick={() => setIsAdding(true)}>
                      Nuevo Casillero
                    </Button>
                  </PermissionGuard>
                </div>
                <DataView
                  read={read}
                  what="los casilleros"
                  isEmpty={() => false}
                  loading={<SkeletonRows columns={4} />}
                  empty={null}
                >
                  {(lockers) => <LockerBulkTable lockers={lockers} />}
                </DataView>
              </>
            ),
          },
          {
            key: 'pricing',
            label: 'Precios',
            icon: DollarSign,
            hidden: !maySeePrices,
            access: 'resources.locker_config.prices',
            content: <LockerPricingPanel branchId={branchId} draft={prices} />,
          },
        ]}
      />
      <UnsavedChangesGuard guardsHistory guardsProgram when={prices.hasTyped} what="los precios que escribiste" />
      <LockerAdminDialog mode="create" branchId={branchId} open={isAdding} onOpenChange={setIsAdding} />
      {bulk.subject && (
        <LockerBulkCreateDialog
          key={bulk.key}
          branchId={branchId}
          hasUnsavedPrices={prices.hasTypedFor}
          {...bulk.dialog}
        />
      )}
    </Page>
  );
}
