/** The rights that the alerts' actions need, for each screen that shows them. */
import type { ActionKey, FigureKey } from '@/common/access/access-tree';

export interface AccesosDeAlertas {
  /** Adjusts a product's stock. */
  ajustar?: ActionKey;
  /** Withdraws or closes a lot. */
  lotes: ActionKey;
  pedir: ActionKey;
  costoDeLaLista: FigureKey;
}

export const ACCESOS_DE_ALERTAS_INVENTARIO: AccesosDeAlertas = {
  ajustar: 'resources.inventory.products.adjust',
  lotes: 'resources.inventory.products.adjust',
  pedir: 'resources.inventory.orders.create',
  costoDeLaLista: 'resources.inventory.restock_cost',
};

export const ACCESOS_DE_ALERTAS_RECEPCION: AccesosDeAlertas = {
  ajustar: 'reception.alerts_inventory.adjust',
  lotes: 'reception.alerts_inventory.adjust',
  pedir: 'reception.alerts_inventory.order',
  costoDeLaLista: 'reception.alerts_inventory.restock_cost',
};

export const ACCESOS_DE_ALERTAS_PROYECCIONES: AccesosDeAlertas = {
  lotes: 'resources.inventory.projections.expiry.batches',
  pedir: 'resources.inventory.projections.restock.order',
  costoDeLaLista: 'resources.inventory.projections.restock.cost',
};
