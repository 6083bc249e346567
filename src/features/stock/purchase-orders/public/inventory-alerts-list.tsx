/** The first alerts of each kind with what can be done about them: for the inventory's card and for reception. */
import { CircleCheck, ShoppingCart } from 'lucide-react';
import { useState } from 'react';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import type { Read } from '@/common/async/read';
import { useOpensPage } from '@/common/routing/page-access';
import { ROUTES } from '@/common/routing/routes';
import { useAppNavigate } from '@/common/routing/use-app-navigate';
import { countOf } from '@/common/text/counts';
import { Button } from '@/common/ui/controls/button';
import { FailedNotice } from '@/common/ui/feedback/data-view';
import { Notice } from '@/common/ui/feedback/notice';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { useDialogFor } from '@/common/ui/hooks/use-dialog-for';
import { FilasDeCaducidad, FilasDeReabastecer } from '../alerts/alert-rows';
import { ALERTAS_VISIBLES, type InventoryAlerts } from '../alerts/use-inventory-alerts';
import type { AccesosDeAlertas } from './alert-access';
import { type AccionesDeLoteProps, useRetiroDeLote } from './lot-actions';
import { ListaDeComprasDialog } from './shopping-list-dialog';
import { AjusteDeInventarioDialog } from './stock-adjustment-dialog';

export { type InventoryAlerts, useAlertasDeInventario } from '../alerts/use-inventory-alerts';

/**
 * Shown both above the alerts and in the notice that there are none, since a purchase can be
 * planned without alerts. The guard asks for the right to read the inventory.
 */
const BotonListaDeCompras = ({ onClick }: { onClick: () => void }) => (
  <PermissionGuard module="inventory" permissionLevel="read">
    <Button variant="neutral" size="small" outline icon={<ShoppingCart aria-hidden />} onClick={onClick}>
      Lista de compras
    </Button>
  </PermissionGuard>
);

/**
 * The two optional callbacks set how the list behaves: the inventory's card gives both and keeps
 * the adjustment and the full list to itself, while reception gives neither and relies on what the
 * list brings along.
 */
interface ListaDeAlertasProps {
  data: Read<InventoryAlerts>;
  /** Without it the list opens an adjustment of its own. */
  onAdjustStock?: (productId: string) => void;
  /** Without it the rest is referred to the shopping list and the projections page. */
  onShowAll?: () => void;
  nodos: AccesosDeAlertas;
}

/**
 * Holds the state of the three dialogs and leaves the choice between loading, failed, empty and
 * filled to Alerts. The dialogs are siblings of Alerts for that reason: a switch between those
 * states replaces the rows but doesn't unmount what was opened from them.
 */
export function ListaDeAlertas({ data: read, onAdjustStock, onShowAll, nodos }: ListaDeAlertasProps) {
  // Its subject is the id of the product to restock. It stays unset when the caller gives
  // onAdjustStock, and then the adjustment dialog isn't mounted.
  const adjustment = useDialogFor<string>();
  const { retirar, dialogoDeRetiro } = useRetiroDeLote();
  const [isListOpen, setIsListOpen] = useState(false);
  // The dialogs stay whatever becomes of the alerts: the order that is being built in one must not go with them.
  return (
    <>
      <Alerts
        read={read}
        onAdjustStock={onAdjustStock ?? adjustment.show}
        onShowAll={onShowAll}
        onShoppingList={() => setIsListOpen(true)}
        onRetirar={retirar}
        nodos={nodos}
      />
      {dialogoDeRetiro}
      <ListaDeComprasDialog
        open={isListOpen}
        onOpenChange={setIsListOpen}
        data={read.data?.restock}
        isLoading={read.isLoading}
        nodos={nodos}
      />
      {adjustment.subject && (
        <AjusteDeInventarioDialog {...adjustment.dialog} preSelectedProductId={adjustment.subject} />
      )}
    </>
  );
}

/**
 * onAdjustStock is required here because the list has already put its own dialog in place of a
 * missing one; onShowAll must stay optional, as its absence chooses how the rest is told.
 */
interface AlertsProps
  extends Required<Pick<ListaDeAlertasProps, 'onAdjustStock' | 'nodos'>>, Pick<AccionesDeLoteProps, 'onRetirar'> {
  read: Read<InventoryAlerts>;
  onShowAll: ListaDeAlertasProps['onShowAll'];
  onShoppingList: () => void;
}

/**
 * Loading is checked before the data, so a first read isn't taken for a failure. After that,
 * missing data alone count as failed: whatever data the read still has are shown. A failure must
 * never reach the check for zero alerts, which would announce that the stock is fine.
 */
function Alerts({ read, onAdjustStock, onShowAll, onShoppingList, onRetirar, nodos }: AlertsProps) {
  if (read.isLoading) return <SkeletonLines lines={6} />;
  if (!read.data)
    return (
      <FailedNotice
        title="No se pudieron cargar las alertas de inventario."
        message="Intenta de nuevo más tarde."
        retry={() => void read.refetch()}
        retrying={read.isFetching}
      />
    );

  // These lists are complete; the rows below cut them to ALERTAS_VISIBLES, while the counts use
  // the full length.
  const { urgentProducts, expiryAlerts, totalAlerts, hasMore } = read.data;
  const shoppingList = <BotonListaDeCompras onClick={onShoppingList} />;
  // The shopping list is offered here too, so the user can still order when nothing is running
  // out.
  if (totalAlerts === 0)
    return (
      <Notice
        icon={<CircleCheck aria-hidden className="text-success!" />}
        title="¡Excelente! Todo el inventario está en buen estado"
        description="Nada por reabastecer ni lotes por caducar"
        action={shoppingList}
      />
    );
  // The heading stays in place, though empty, when there are only lots: it keeps the button at the
  // right-hand end of the header. Below, the rest is told in one of two ways: a single button for
  // both kinds when there is a dialog with everything, or a line under each kind when there isn't.
  return (
    <>
      <header className="flex items-center justify-between gap-3">
        <h3 className="text-sm font-semibold">{urgentProducts.length > 0 && 'Por reabastecer'}</h3>
        {shoppingList}
      </header>
      <FilasDeReabastecer
        products={urgentProducts.slice(0, ALERTAS_VISIBLES)}
        onAdjustStock={onAdjustStock}
        ajustar={nodos.ajustar}
      />
      {!onShowAll && (
        <PermissionGuard module="inventory" permissionLevel="read">
          <RestOf
            count={urgentProducts.length}
            one="producto"
            several="productos"
            where="verlos en la lista de compras"
            onClick={onShoppingList}
          />
        </PermissionGuard>
      )}
      <FilasDeCaducidad lots={expiryAlerts.slice(0, ALERTAS_VISIBLES)} nodos={nodos} onRetirar={onRetirar} />
      {onShowAll ? (
        hasMore && (
          <Button text className="-ml-3 self-start" onClick={onShowAll}>
            Ver todas ({totalAlerts}) →
          </Button>
        )
      ) : (
        <RestOfLots count={expiryAlerts.length} />
      )}
    </>
  );
}

interface RestOfProps {
  count: number;
  one: string;
  several: string;
  where: string;
  onClick: () => void;
}

/**
 * With 6 products and 4 rows in view, rest is 2 and the text reads "y 2 productos más: verlos en
 * la lista de compras".
 */
function RestOf({ count, one, several, where, onClick }: RestOfProps) {
  const rest = count - ALERTAS_VISIBLES;
  // Covers also a list shorter than the visible rows, where the difference is negative.
  if (rest <= 0) return null;
  return (
    <Button text className="-ml-3 h-auto min-h-9 self-start text-left whitespace-normal" onClick={onClick}>
      y {countOf(rest, one, several)} más: {where}
    </Button>
  );
}

/**
 * The same address serves to check the access and to navigate, so the line isn't offered for a
 * page other than the one it opens.
 */
const EXPIRIES = `${ROUTES.INVENTORY.PROJECTIONS}?tab=caducidades`;

/**
 * For a user who can't open the projections page nothing is shown, not even the number of
 * remaining lots, as the line would lead nowhere.
 */
function RestOfLots({ count }: { count: number }) {
  const navigate = useAppNavigate();
  const opensPage = useOpensPage();
  return (
    opensPage(EXPIRIES) && (
      <RestOf
        count={count}
        one="lote"
        several="lotes"
        where="verlos en Caducidades"
        onClick={() => navigate(EXPIRIES)}
      />
    )
  );
}
