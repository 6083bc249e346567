/** What to buy, what doesn't sell, and which lots won't sell before they expire. */
import { CalendarClock, PackageX, Settings, ShoppingCart, TrendingUp } from 'lucide-react';
import { useDeferredValue, useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PermissionDenied } from '@/common/page/permission-denied';
import { BACK_TO_INVENTORY } from '@/common/page/ways-back';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { InventoryConfigDialog } from '@/features/inventory/projections/public/inventory-config-dialog';
import {
  type RestockProjection,
  useRestockProjection,
} from '@/features/inventory/projections/public/use-restock-projection';
import { ACCESOS_DE_ALERTAS_PROYECCIONES } from '@/features/stock/purchase-orders/public/alert-access';
import { ListaDeComprasDialog } from '@/features/stock/purchase-orders/public/shopping-list-dialog';
import { DeadStockTab, FIRST_DEAD_STOCK_VIEW } from './dead-stock-tab';
import { ExpiryTab } from './expiry-tab';
import { FIRST_RESTOCK_VIEW, RestockTab } from './restock-tab';
import { type ProjectionTab, SummaryTiles } from './summary-tiles';

/**
 * The projection is read in the inner component, not here, so its hook runs only once the guard
 * renders its children.
 */
export const StockProjectionsPage = () => (
  <PermissionGuard
    access="resources.inventory.projections"
    fallback={
      <PermissionDenied
        {...BACK_TO_INVENTORY}
        subtitle="No tienes permisos para ver el reabastecimiento"
        description="Necesitas permisos de lectura en el módulo de Inventario para acceder a esta sección."
      />
    }
  >
    <StockProjections />
  </PermissionGuard>
);

/**
 * Both the notice's title and a value compared with the error's message: when they are equal the
 * message is left out, so that the same sentence isn't shown twice.
 */
const FAILURE = 'No se pudo calcular el reabastecimiento';

/**
 * An error wins over data: the tiles and tabs disappear even if an earlier projection is still
 * held, so no outdated or zero counts stand beside the notice. The skeleton goes by the deferred
 * data and stays until the first lists are ready to draw. The header and both dialogs sit outside
 * these branches and remain in every state.
 */
function StockProjections() {
  // `isLoading` goes to the shopping list dialog, while `isFetching` marks the retry button as
  // busy during a repeated read.
  const { data: latest, isLoading, isFetching, error, refetch } = useRestockProjection();
  // Drawing the lists takes longer than a frame. Deferred, it leaves room for what the user does meanwhile.
  const data = useDeferredValue(latest);
  // The dialogs are opened from the header but drawn beside it, so their open state is held here.
  const [isListOpen, setIsListOpen] = useState(false);
  const [isConfigOpen, setIsConfigOpen] = useState(false);
  return (
    <Page fill>
      <PageHeader
        {...BACK_TO_INVENTORY}
        title="Reabastecimiento"
        subtitle="Qué pedir, cuánto y cuándo: con las ventas de todo el gimnasio y los mínimos de cada producto"
        actions={[
          {
            label: 'Configuración',
            icon: <Settings aria-hidden />,
            variant: 'neutral',
            access: 'resources.inventory.projections.config',
            onClick: () => setIsConfigOpen(true),
          },
          { label: 'Lista de compras', icon: <ShoppingCart aria-hidden />, onClick: () => setIsListOpen(true) },
        ]}
      />
      {error && (
        <FailedNotice
          title={FAILURE}
          message={error.message === FAILURE ? undefined : error.message}
          retry={() => void refetch()}
          retrying={isFetching}
        />
      )}
      {!error && !data && <SkeletonLines className="p-4" />}
      {!error && data && <ProjectionTabs projection={data} />}
      <ListaDeComprasDialog
        open={isListOpen}
        onOpenChange={setIsListOpen}
        data={data}
        isLoading={isLoading}
        nodos={ACCESOS_DE_ALERTAS_PROYECCIONES}
      />
      <InventoryConfigDialog open={isConfigOpen} onOpenChange={setIsConfigOpen} />
    </Page>
  );
}

/**
 * The keys do three jobs: they are the value of `tab` in the address, the way to look up
 * `contents`, and what the tiles use to choose a tab. Renaming one breaks links that carry it. `as
 * const` keeps them literal, so a tab added here without an entry in `contents` fails the type
 * check.
 */
const TABS = [
  {
    key: 'reabastecimiento',
    label: 'Reabastecimiento',
    icon: TrendingUp,
    access: 'resources.inventory.projections.restock',
  },
  { key: 'stock-muerto', label: 'Stock muerto', icon: PackageX, access: 'resources.inventory.projections.dead_stock' },
  { key: 'caducidades', label: 'Caducidades', icon: CalendarClock, access: 'resources.inventory.projections.expiry' },
] as const satisfies readonly { key: ProjectionTab; [more: string]: unknown }[];

/**
 * Holds the views of the restock and dead stock tabs above the tabs themselves, so that a tile can
 * change the restock level from any tab and a view outlasts its tab's content. They are lost when
 * this component unmounts, as it does when a read fails.
 */
function ProjectionTabs({ projection }: { projection: RestockProjection }) {
  // `tabs` holds just those that the role may see, and everything below goes by it. `activeTab`
  // can be null, which is why it is turned into undefined for `DynamicTabs`.
  const { tabs, activeTab, setActiveTab } = useVisibleTabs(TABS, {
    defaultTab: 'reabastecimiento',
    urlParam: 'tab',
  });
  const [restock, setRestock] = useState(FIRST_RESTOCK_VIEW);
  const [deadStock, setDeadStock] = useState(FIRST_DEAD_STOCK_VIEW);
  // Elements are made for all three tabs, but making one doesn't render it. Those of tabs missing
  // from `tabs` are never picked up below, so their components don't run.
  const contents = {
    reabastecimiento: {
      content: <RestockTab projection={projection} view={restock} onViewChange={setRestock} />,
    },
    'stock-muerto': {
      count: projection.deadStock.deadStockCount,
      content: <DeadStockTab report={projection.deadStock} view={deadStock} onViewChange={setDeadStock} />,
    },
    caducidades: {
      count: projection.expiry.summary.porAtender,
      content: <ExpiryTab projection={projection} />,
    },
  };
  return (
    <>
      <SummaryTiles
        projection={projection}
        visibleTabs={tabs.map(({ key }) => key)}
        activeTab={activeTab}
        level={restock.level}
        onChoose={(tab, level) => {
          // Pressing "Pronto" on the expiry tab moves to `reabastecimiento` and sets the level to
          // `pronto`.
          setActiveTab(tab);
          // Spreading the current view keeps its other settings. Tiles without a level, such as
          // dead stock, leave the restock view untouched.
          if (level) setRestock({ ...restock, level });
        }}
      />
      <DynamicTabs
        value={activeTab ?? undefined}
        onValueChange={setActiveTab}
        tabs={tabs.map((tab) => ({ ...tab, ...contents[tab.key] }))}
        className="flex min-h-0 flex-1 flex-col"
        contentClassName="flex min-h-0 flex-1 flex-col pt-3 pb-0"
      />
    </>
  );
}
