/** The alerts on the inventory page: the first few in a card, all of them in a dialog. */
import { useState } from 'react';
import { TabCount, Tabs, TabsContent, TabsList, TabsTrigger } from '@/common/ui/controls/tabs';
import { Card, CardContent, CardHeader, CardTitle } from '@/common/ui/display/card';
import { EmptyNotice } from '@/common/ui/feedback/data-view';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '@/common/ui/overlays/dialog';
import { FilasDeCaducidad, FilasDeReabastecer } from '../alerts/alert-rows';
import type { AccesosDeAlertas } from './alert-access';
import { type InventoryAlerts, ListaDeAlertas, useAlertasDeInventario } from './inventory-alerts-list';
import { useRetiroDeLote } from './lot-actions';

/**
 * The card doesn't open an adjustment itself; the page that holds it gets the product's id and
 * does so.
 */
interface AlertasDeInventarioCardProps {
  onAdjustStock: (productId: string) => void;
  nodos: AccesosDeAlertas;
}

/**
 * One read feeds both the card and the dialog, so their counts agree. The dialog is mounted while
 * the read has data; if the data go away it goes too, and since showsAll stays as it was, it comes
 * back open when they return.
 */
export function AlertasDeInventarioCard({ onAdjustStock, nodos }: AlertasDeInventarioCardProps) {
  const alerts = useAlertasDeInventario();
  // Kept in the card because the dialog may be unmounted while the read has no data.
  const [showsAll, setShowsAll] = useState(false);
  return (
    <Card>
      <CardHeader>
        <CardTitle>Alertas de Inventario</CardTitle>
      </CardHeader>
      <CardContent className="max-h-80 gap-1 overflow-y-auto">
        <ListaDeAlertas data={alerts} onAdjustStock={onAdjustStock} onShowAll={() => setShowsAll(true)} nodos={nodos} />
      </CardContent>
      {alerts.data && (
        <TodasLasAlertasDialog
          open={showsAll}
          onOpenChange={setShowsAll}
          {...alerts.data}
          onAdjustStock={onAdjustStock}
          nodos={nodos}
        />
      )}
    </Card>
  );
}

/**
 * The alerts' data are spread into the dialog, which takes just the two full lists from them and
 * does its own counting for the tabs.
 */
interface TodasLasAlertasDialogProps
  extends Pick<InventoryAlerts, 'urgentProducts' | 'expiryAlerts'>, AlertasDeInventarioCardProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
}

/**
 * The first tab is picked when the tabs mount: restocking if there is some product to restock,
 * otherwise expiry. With 0 products and 2 lots it opens on the lots instead of an empty notice. As
 * it is a default value, alerts that come or go later don't move the user to the other tab.
 */
function TodasLasAlertasDialog(props: TodasLasAlertasDialogProps) {
  const { open, onOpenChange, urgentProducts, expiryAlerts, onAdjustStock, nodos } = props;
  // This dialog has a withdrawal of its own, apart from the one of the card's list. It is rendered
  // beside the tabs and not within a row, so it outlasts the row that opened it.
  const { retirar, dialogoDeRetiro } = useRetiroDeLote();
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent size="wide" className="h-[80dvh] overflow-hidden">
        <DialogHeader>
          <DialogTitle>Alertas de Inventario</DialogTitle>
          <DialogDescription>Todos los productos que requieren atención.</DialogDescription>
        </DialogHeader>
        <Tabs defaultValue={urgentProducts.length > 0 ? 'restock' : 'expiry'} className="flex min-h-0 flex-col gap-2">
          <TabsList className="self-start">
            <TabsTrigger value="restock">
              Por reabastecer <TabCount>{urgentProducts.length}</TabCount>
            </TabsTrigger>
            <TabsTrigger value="expiry">
              Por caducar <TabCount>{expiryAlerts.length}</TabCount>
            </TabsTrigger>
          </TabsList>
          <TabsContent value="restock" className="min-h-0 overflow-y-auto pr-2">
            {urgentProducts.length > 0 ? (
              <FilasDeReabastecer
                products={urgentProducts}
                ajustar={nodos.ajustar}
                onAdjustStock={(productId) => {
                  // Closes this dialog before the product is handed over, so that whatever the
                  // caller opens doesn't end up over the list of alerts.
                  onOpenChange(false);
                  onAdjustStock(productId);
                }}
              />
            ) : (
              <EmptyNotice title="No hay productos por reabastecer." />
            )}
          </TabsContent>
          <TabsContent value="expiry" className="min-h-0 overflow-y-auto pr-2">
            {expiryAlerts.length > 0 ? (
              <FilasDeCaducidad lots={expiryAlerts} heading={false} nodos={nodos} onRetirar={retirar} />
            ) : (
              <EmptyNotice title="Ningún lote en riesgo de caducar." />
            )}
          </TabsContent>
        </Tabs>
        {dialogoDeRetiro}
      </DialogContent>
    </Dialog>
  );
}
