/** The purchase orders of the branch, as a tab of the inventory page. */
import { CircleAlert, PackagePlus, Truck } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useSearch } from 'wouter';
import { PermissionGuard } from '@/common/access-guards/permission-guard';
import { useFigure } from '@/common/access-guards/sensitive-value';
import { Button } from '@/common/ui/controls/button';
import { ToggleGroup } from '@/common/ui/controls/toggle-group';
import { Card, CardDescription, CardHeader, CardTitle } from '@/common/ui/display/card';
import { Notice } from '@/common/ui/feedback/notice';
import { RetryButton } from '@/common/ui/feedback/retry-button';
import { SkeletonLines } from '@/common/ui/feedback/skeleton';
import { Input } from '@/common/ui/fields/input';
import { useStableCallback } from '@/common/ui/hooks/use-stable-callback';
import { CrearPedidoDialog } from '../create/create-order-dialog';
import { AttentionBlock } from '../list/attention-block';
import { buscarPedidos, contarPorVista, VISTAS_DE_PEDIDOS, type VistaDePedidos } from '../list/order-views';
import { OrdersTable } from '../list/orders-table';
import { useOrderList } from '../list/use-order-list';
import { HojaDelPedido } from '../sheet/order-sheet';

/**
 * Limits the drawing only. Search and counts run over the full list: of 201 orders the table
 * leaves one out, yet its folio still finds it.
 */
const LIMITE_DE_PEDIDOS = 200;

/**
 * Two reads feed the tab, the open orders and all of them. The view picks one, view and search
 * narrow it to `found`, and the first part of that is drawn. The last orders read are kept apart
 * from the state of each read, so a failure can replace the table while the counts and the
 * attention block go on from earlier data.
 */
export function PedidosTab() {
  const address = useSearch();
  const { open, all, lastOpen, lastAll } = useOrderList(useFigure('resources.inventory.orders.amounts'));
  const [view, setView] = useState<VistaDePedidos>('abiertos');
  const [search, setSearch] = useState('');
  // Read from the address once, at mounting; without the parameter it is null and the sheet starts
  // closed. Afterwards this state alone decides which order is open.
  const [openId, setOpenId] = useState(() => new URLSearchParams(address).get('pedido'));
  const [isCreating, setCreating] = useState(false);
  const openOrder = useStableCallback((orderId: string) => setOpenId(orderId));

  const isOpenView = view === 'abiertos';
  // Only the read behind the chosen view can fail the table: when reading all orders fails, the
  // open ones stay listed.
  const read = isOpenView ? open : all;
  const orders = isOpenView ? lastOpen : lastAll;
  // Stays unset until all orders have been read. Until then the open view takes its count from
  // `lastOpen`, and the other views show none rather than a zero.
  const counts = useMemo(() => lastAll && contarPorVista(lastAll), [lastAll]);
  // After a failed read the orders that need attention stay in view.
  const waiting = useMemo(
    () => (lastAll ?? lastOpen)?.filter(({ motivos }) => motivos.length > 0),
    [lastAll, lastOpen],
  );
  // An unread list also gives an empty result here, so `list` has to look at `orders` itself
  // before it calls anything empty.
  const found = useMemo(() => buscarPedidos(orders ?? [], view, search), [orders, view, search]);
  const shown = useMemo(() => found.slice(0, LIMITE_DE_PEDIDOS), [found]);

  // Picks what fills the card, and the order of the checks matters. A failure comes first even if
  // earlier orders are at hand, then the wait for data, and emptiness last, since `found` is empty
  // before the first read too.
  function list() {
    if (read.error) return <Failed retry={read.refetch} />;
    // Without an open order it takes the closed ones to tell whether there are any.
    if (!orders || (found.length === 0 && all.isLoading)) return <Loading />;
    if (found.length === 0) return <Notice icon={<Truck aria-hidden />} title={emptyText(counts?.todos, search)} />;
    return (
      <>
        <OrdersTable orders={shown} onOpen={openOrder} />
        {found.length > LIMITE_DE_PEDIDOS && (
          <p className="border-t border-line px-4 py-2 text-sm text-secondary">
            Se muestran los {LIMITE_DE_PEDIDOS} más recientes; busca por folio o proveedor para encontrar uno anterior.
          </p>
        )}
      </>
    );
  }

  // The attention block depends on neither view nor search and stands outside the card, so a
  // failed table doesn't take it away. One `openId` serves every way into the sheet: the address,
  // a row, that block and an order just created.
  return (
    <div className="flex flex-col gap-3">
      {waiting && waiting.length > 0 && <AttentionBlock orders={waiting} onOpen={openOrder} />}
      <Card className="min-h-80 overflow-hidden">
        <CardHeader className="items-center pb-3">
          <div className="min-w-0 flex-1">
            <CardTitle>Pedidos a proveedores</CardTitle>
            <CardDescription>Lo que se pidió a cada proveedor: su estado, lo pagado y cuándo llega.</CardDescription>
          </div>
          <PermissionGuard access="resources.inventory.orders.create">
            <Button icon={<PackagePlus aria-hidden />} onClick={() => setCreating(true)}>
              Nuevo pedido
            </Button>
          </PermissionGuard>
        </CardHeader>
        <div className="flex flex-wrap items-center gap-2 border-b border-line px-3 pb-2.5">
          <Input
            type="search"
            aria-label="Buscar pedidos"
            placeholder="Folio, proveedor o producto"
            className="w-72 max-xl:w-60"
            value={search}
            onChange={(event) => setSearch(event.target.value)}
          />
          <ToggleGroup
            label="Qué pedidos ver"
            options={VISTAS_DE_PEDIDOS.map(({ valor, texto }) => ({
              key: valor,
              label: texto,
              count: counts?.[valor] ?? (valor === 'abiertos' ? lastOpen?.length : undefined),
            }))}
            isPressed={(key) => key === view}
            onPress={setView}
          />
        </div>
        {list()}
      </Card>
      <HojaDelPedido orderId={openId} onOpenChange={(isOpen) => isOpen || setOpenId(null)} />
      <CrearPedidoDialog open={isCreating} onOpenChange={setCreating} onCreado={({ id }) => setOpenId(id)} />
    </div>
  );
}

/**
 * An undefined total means that not all orders have been read, so it falls through to the
 * sentences that speak of the search or the view alone.
 */
function emptyText(total: number | undefined, search: string): string {
  // Comes before the search: where there are no orders at all, changing the search can't help.
  if (total === 0)
    return 'Aún no hay pedidos. Créalos desde la lista de compras (Reabastecimiento) o con «Nuevo pedido».';
  // Blanks alone don't count as a search.
  return search.trim() ? 'Ningún pedido coincide con esa búsqueda.' : 'No hay pedidos en esta vista.';
}

/**
 * The status role lets screen readers announce the failure without moving the focus. `retry`
 * repeats the read of the chosen view only.
 */
const Failed = ({ retry }: { retry: () => unknown }) => (
  <div role="status" className="flex flex-1">
    <Notice
      icon={<CircleAlert aria-hidden className="text-danger!" />}
      title="No se pudieron leer los pedidos. Se reintenta en cuanto llegue el siguiente cambio."
      action={<RetryButton onClick={retry} />}
    />
  </div>
);

/**
 * Screen readers get the hidden sentence, as the skeleton is meant for the eye.
 */
const Loading = () => (
  <div aria-busy className="flex-1">
    <span className="sr-only">Cargando los pedidos…</span>
    <SkeletonLines />
  </div>
);
