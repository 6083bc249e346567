/** The purchase orders of the branch, for other screens. */
export { estadoDelCobro, fechaDeEntrega, type PurchaseOrderView } from '../records/order-view';
export { usePedido, usePedidos } from '../records/use-orders';
