/** The gym's catalogue and stock on one page: figures, alerts and the lists behind them. */
import {
  ClipboardList,
  FileUp,
  Package,
  Package2,
  Plus,
  Ruler,
  Settings,
  Store,
  Tags,
  TrendingUp,
  Truck,
} from 'lucide-react';
import { lazy, Suspense, useState } from 'react';
import { useSearch } from 'wouter';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useVisibleTabs } from '@/common/access-guards/use-visible-tabs';
import { Page } from '@/common/page/page';
import { PageHeader } from '@/common/page/page-header';
import { PageMenu } from '@/common/page/page-menu';
import { PermissionDenied } from '@/common/page/permission-denied';
import { RefreshButton } from '@/common/page/refresh-button';
import { TabSection } from '@/common/page/tab-section';
import { BACK_TO_RESOURCES } from '@/common/page/ways-back';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { Button } from '@/common/ui/controls/button';
import { DynamicTabs } from '@/common/ui/controls/dynamic-tabs';
import { Badge } from '@/common/ui/display/badge';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { AddProductDialog } from '@/features/inventory/products/public/add-product-dialog';
import { useInventorySummary } from '@/features/inventory/projections/public/use-inventory-summary';
import { type CountCadenceStatus, useCountCadence } from '@/features/stock/counts/public/use-count-cadence';
import { CategoryValueCard } from '@/features/stock/figures/public/category-value-card';
import { DeadStockCard } from '@/features/stock/figures/public/dead-stock-card';
import { InventoryKpis } from '@/features/stock/figures/public/inventory-kpis';
import { ACCESOS_DE_ALERTAS_INVENTARIO } from '@/features/stock/purchase-orders/public/alert-access';
import { AlertasDeInventarioCard } from '@/features/stock/purchase-orders/public/inventory-alerts-card';
import { PedidosTab } from '@/features/stock/purchase-orders/public/orders-tab';
import { AjusteDeInventarioDialog } from '@/features/stock/purchase-orders/public/stock-adjustment-dialog';
import { CategoriesSection } from './categories-section';
import { GroupVariantsButton } from './group-variants-button';
import { ProductosTable } from './products-table';
import { SuppliersSection } from './suppliers-section';
import { UnitsSection } from './units-section';
import { useFirstProducts } from './use-product-table';

/**
 * Declared outside the component, so each render hands the refresh button the same array.
 */
const READS = [['inventory']];

/**
 * The guard stands outside Inventory, so the hooks in there, and the reads they start, do not run
 * for a viewer who gets the denial instead.
 */
export const InventoryPage = () => (
  <PermissionGuard
    access="resources.inventory"
    fallback={
      <PermissionDenied
        {...BACK_TO_RESOURCES}
        subtitle="No tienes permisos para ver el inventario"
        description="Necesitas permisos de lectura en el módulo de Inventario para acceder a esta sección."
      />
    }
  >
    <Inventory />
  </PermissionGuard>
);

/** Loads with its first opening. */
const InventoryConfigDialog = lazy(async () => ({
  default: (await import('@/features/inventory/projections/public/inventory-config-dialog')).InventoryConfigDialog,
}));

/**
 * Holds the state of the page's three dialogs, because the header menu, the figures and the tabs
 * open them from different places. It also decides when the figures may start.
 */
function Inventory() {
  // One adjustment dialog serves three callers: a table row and the alerts pass a product's id,
  // the header menu passes null for a product still to be chosen. The object around the id keeps
  // that null apart from no subject at all, since { productId: null } is truthy and still renders
  // the dialog.
  const adjustment = useDialogFor<{ productId: string | null }>();
  // This dialog and the next concern no particular record, so true merely marks them as asked for.
  const config = useDialogFor<true>();
  const adding = useDialogFor<true>();
  const address = useSearch();
  // Read once, at the first render, so later changes of the address do not move the starting tab.
  // "?tab=pedidos" starts on the orders; any other value, such as "?tab=categorias", starts on the
  // products.
  const [firstTab] = useState(() => (new URLSearchParams(address).get('tab') === 'pedidos' ? 'pedidos' : 'productos'));
  // Each tab names the access it needs, and what comes back is the list this viewer may see. Its
  // first entry can therefore be something other than the products, which the check below the list
  // depends on.
  const { tabs } = useVisibleTabs([
    {
      key: 'productos',
      label: 'Productos',
      icon: Package,
      access: 'resources.inventory.products',
      content: (
        <TabSection
          title="Productos y Servicios"
          description="Gestiona todos los productos y servicios disponibles para venta."
          buttons={
            <>
              <GroupVariantsButton />
              <PermissionGuard access="resources.inventory.products.create">
                <Button icon={<Plus aria-hidden />} onClick={() => adding.show(true)}>
                  Agregar Producto
                </Button>
              </PermissionGuard>
            </>
          }
        >
          <ProductosTable onAdjustStock={({ id }) => adjustment.show({ productId: id })} />
        </TabSection>
      ),
    },
    {
      key: 'pedidos',
      label: 'Pedidos',
      icon: Truck,
      access: 'resources.inventory.orders',
      content: <PedidosTab />,
    },
    {
      key: 'categorias',
      label: 'Categorías',
      icon: Tags,
      access: 'resources.inventory.categories',
      content: <CategoriesSection />,
    },
    {
      key: 'proveedores',
      label: 'Proveedores',
      icon: Store,
      access: 'resources.inventory.suppliers',
      content: <SuppliersSection />,
    },
    {
      key: 'unidades',
      label: 'Unidades de Medida',
      icon: Ruler,
      access: 'resources.inventory.units',
      content: <UnitsSection />,
    },
  ]);
  // The projections behind the figures keep the computer busy, so the first products come before them.
  const listsProducts = tabs[0]?.key === 'productos' && firstTab === 'productos';
  // Receives false when the page does not start on the products, and then the figures have nothing
  // to wait for.
  const { isLoading: areProductsLoading } = useFirstProducts(listsProducts);
  // Starting on the orders shows the figures at once; starting on the products holds them back
  // until the first ones are in, with an empty block of minimum height in their place. Only the
  // starting tab counts, so switching tabs later does not hide them.
  const showsFigures = !listsProducts || !areProductsLoading;
  return (
    <Page>
      <PageHeader
        {...BACK_TO_RESOURCES}
        title="Inventario"
        subtitle="Gestión completa de productos y servicios"
        rightContent={
          <>
            <CountsButton />
            <InventoryMenu
              onAdjustStock={() => adjustment.show({ productId: null })}
              onConfigure={() => config.show(true)}
            />
            <RefreshButton
              label="Actualizar inventario"
              reads={READS}
              done="El inventario se ha actualizado correctamente"
            />
          </>
        }
      />
      {showsFigures ? (
        <Figures onAdjustStock={(productId) => adjustment.show({ productId })} />
      ) : (
        <div className="min-h-200" />
      )}
      <DynamicTabs tabs={tabs} defaultValue={firstTab} contentClassName="py-3" />
      {/* Beside the tabs: it keeps what was typed while a missing category is created in another one. */}
      {adding.subject && <AddProductDialog {...adding.dialog} />}
      {adjustment.subject && (
        <AjusteDeInventarioDialog
          key={adjustment.key}
          {...adjustment.dialog}
          preSelectedProductId={adjustment.subject.productId}
        />
      )}
      <Suspense>{config.subject && <InventoryConfigDialog {...config.dialog} />}</Suspense>
    </Page>
  );
}

/**
 * A component of its own, so that the summary is not requested until Inventory decides to mount
 * it.
 */
function Figures({ onAdjustStock }: { onAdjustStock: (productId: string) => void }) {
  // While the summary loads, the alert cards are mounted but transparent and slightly lowered, so
  // they already take up their room. The transition belongs to the loaded classes only: the cards
  // fade in after 100 ms, over 150 ms, and viewers who ask for reduced motion get them without it.
  const { isLoading } = useInventorySummary();
  return (
    <>
      <div className="grid gap-3 sm:grid-cols-2 lg:grid-cols-4">
        <InventoryKpis />
      </div>
      <div
        className={
          isLoading
            ? 'grid translate-y-2 gap-3 opacity-0 lg:grid-cols-2'
            : 'grid gap-3 transition-[opacity,translate] delay-100 duration-150 motion-reduce:transition-none lg:grid-cols-2'
        }
      >
        <AlertasDeInventarioCard onAdjustStock={onAdjustStock} nodos={ACCESOS_DE_ALERTAS_INVENTARIO} />
        <DeadStockCard />
      </div>
      <CategoryValueCard />
    </>
  );
}

/**
 * The badge sits inside the guard, so the count cadence is not read for someone who may not see
 * the counts.
 */
const CountsButton = () => (
  <PermissionGuard access="resources.inventory.counts">
    <Button variant="neutral" icon={<ClipboardList aria-hidden />} linkTo={ROUTES.INVENTORY.COUNTS.LIST}>
      Conteos
      <CountsBadge />
    </Button>
  </PermissionGuard>
);

/**
 * Partial on purpose: a status without a text here is one that needs no badge.
 */
const COUNTS_BADGES: Partial<Record<CountCadenceStatus, string>> = { NEVER_COUNTED: 'sin contar', OVERDUE: 'vencido' };

function CountsBadge() {
  const { data: cadence } = useCountCadence();
  // Undefined both while the cadence is loading and for a status without a text, and in either
  // case no badge appears. OVERDUE gives "vencido".
  const text = cadence && COUNTS_BADGES[cadence.status];
  return text && <Badge color="orange">{text}</Badge>;
}

interface InventoryMenuProps {
  /**
   * Carries no product, unlike the callback of the same name in Figures: from the menu, the dialog
   * opens with none chosen.
   */
  onAdjustStock: () => void;
  onConfigure: () => void;
}

/**
 * Each entry carries its own access, so the menu shrinks with the viewer's grants; with import
 * alone, it shows just "Importar productos". Two entries lead to pages of their own, and the other
 * two call back to Inventory, which owns their dialogs.
 */
function InventoryMenu({ onAdjustStock, onConfigure }: InventoryMenuProps) {
  const navigate = useAppNavigate();
  return (
    <PageMenu
      data-testid="inventario-mas-acciones"
      groups={{
        Existencias: [
          {
            access: 'resources.inventory.products.adjust',
            accion: 'ajustarExistencias',
            label: 'Ajuste de inventario',
            detail: 'Entradas, mermas y correcciones',
            Icon: Package2,
            onClick: onAdjustStock,
          },
          {
            access: 'resources.inventory.projections',
            label: 'Reabastecimiento',
            detail: 'Qué pedir, cuánto y cuándo',
            Icon: TrendingUp,
            onClick: () => navigate(ROUTES.INVENTORY.PROJECTIONS),
          },
        ],
        Catálogo: [
          {
            access: 'resources.inventory.import',
            label: 'Importar productos',
            detail: 'Desde una plantilla de Excel',
            Icon: FileUp,
            onClick: () => navigate(ROUTES.INVENTORY.IMPORT),
          },
        ],
        Configuración: [
          {
            access: 'resources.inventory.products.config',
            label: 'Configuración de inventario',
            detail: 'Caducidad, proyecciones y alertas',
            Icon: Settings,
            onClick: onConfigure,
          },
        ],
      }}
    />
  );
}
