/** Inventory, equipment maintenance and the set-up of lockers. */
import { action, amount, area, figure, section, tab } from '../define-node';
import { ORDER_COST_COLUMNS, SCHEDULED_EXPENSES } from './shared-figures';

/**
 * Describes inventory, equipment maintenance and locker set-up as one admin area that lists no
 * permission of its own, leaving access to each section. Within a section, tabs and buttons ask
 * for the read, create, update, delete or admin code of that subject, while anything that pays or
 * approves asks for an expenses code. Costs are kept out of these rules: each place that shows one
 * has its own amount entry bound to inventory_costs:read or maintenance_costs:read. The result is
 * that a person can run stock or repairs without receiving what things cost.
 */
export const resources = [
  area('resources', 'Inventario y Recursos', [], {
    route: '/admin/resources',
    group: 'admin',
    help: 'Productos, equipos y casilleros. Cada pantalla pide su propio permiso.',
  }),
  section('resources.inventory', 'Inventario', ['inventory:read'], { route: '/inventory' }),
  amount('resources.inventory.value', 'Valor del Inventario', ['inventory_costs:read'], {
    legacy: ['inventory:read', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ['product_costs.cost'],
    help: 'Existencias por su costo: valor total, cambio en 30 días y por categoría. Sólo llega con inventory_costs:read.',
  }),
  amount('resources.inventory.restock_cost', 'Costo estimado de la lista de compras', ['inventory_costs:read'], {
    legacy: ['inventory:update', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ['product_costs.cost'],
    help: 'Costo estimado de la lista de compras y de su mensaje de WhatsApp, abierta desde las alertas del inventario. Sólo llega con inventory_costs:read.',
  }),
  tab('resources.inventory.products', 'Productos', ['inventory:read']),
  amount('resources.inventory.products.costs', 'Costo y margen de los productos', ['inventory_costs:read'], {
    legacy: ['inventory:read', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ['product_costs.cost'],
    help: 'Columnas Costo y Margen, margen promedio, lo que deja cada variante y el costo en la ficha del producto. Sólo llega con inventory_costs:read.',
  }),
  action('resources.inventory.products.create', 'Agregar Producto', ['inventory:create', 'inventory:update'], {
    help: 'Da de alta un producto o servicio. Funciona sin internet (sube con POST /products) y pide inventory:create; su foto pide inventory:update.',
  }),
  action('resources.inventory.products.edit', 'Editar producto', ['inventory:update'], {
    help: 'Cambia los datos y el precio de un producto. Funciona sin internet (sube con PATCH /products/:id) y pide inventory:update.',
  }),
  action('resources.inventory.products.delete', 'Eliminar producto', ['inventory:delete'], {
    help: 'Elimina un producto. Funciona sin internet (sube con DELETE /products/:id) y pide inventory:delete.',
  }),
  action('resources.inventory.products.adjust', 'Ajuste de inventario', ['inventory:update'], {
    help: 'Registra entradas, mermas y correcciones. Necesita internet (PATCH /products/:id/stock) y pide inventory:update.',
  }),
  action('resources.inventory.products.variants', 'Agrupar variantes', ['inventory:create', 'inventory:update'], {
    help: 'Junta sabores o tallas en un solo producto de venta. Funciona sin internet (sube con POST /product-variant-groups) y pide inventory:create.',
  }),
  action('resources.inventory.products.config', 'Configuración de inventario', ['inventory:update'], {
    help: 'Con cuánta anticipación se avisa de caducidades y faltantes. Necesita internet (PUT /inventory-projection-config/:branchId) y pide inventory:update.',
  }),
  tab('resources.inventory.orders', 'Pedidos', ['inventory:read']),
  amount('resources.inventory.orders.amounts', 'Importes de los pedidos', ['inventory_costs:read'], {
    legacy: ['inventory:read', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: [...ORDER_COST_COLUMNS, 'purchase_order_event_amounts.amount'],
    help: 'Costos, envío, total aprobado, pagos e importes de la bitácora de cada pedido. Sólo llega con inventory_costs:read.',
  }),
  action('resources.inventory.orders.create', 'Crear pedido', ['inventory:create'], {
    help: 'Pide productos a un proveedor. Necesita internet (POST /purchase-orders) y pide inventory:create.',
  }),
  action('resources.inventory.orders.manage', 'Gestionar un pedido', ['inventory:update'], {
    help: 'Acepta cambios del proveedor, comenta, reasigna o cancela un pedido. Necesita internet (/purchase-orders/:id) y pide inventory:update.',
  }),
  action('resources.inventory.orders.approve', 'Aprobar o rechazar un pedido', ['expenses:admin'], {
    help: 'Autoriza un pedido que pasa del umbral de compras, o lo rechaza. Necesita internet (POST /purchase-orders/:id/approve) y pide expenses:admin.',
  }),
  action('resources.inventory.orders.receive', 'Recibir un pedido', ['inventory:create'], {
    help: 'Anota lo que llegó de un pedido y suma las existencias. Necesita internet (POST /purchase-orders/:id/receive) y pide inventory:create.',
  }),
  action('resources.inventory.orders.pay', 'Pagar un pedido', ['expenses:update'], {
    implies: SCHEDULED_EXPENSES,
    help: 'Paga un pedido, del cajón o por otro medio. Necesita internet (POST /purchase-orders/:id/payments) y pide expenses:update.',
  }),
  action('resources.inventory.orders.pay_later', 'Dejar un pago pendiente', ['expenses:create'], {
    help: 'Deja el pago de un pedido como gasto pendiente. Necesita internet (POST /purchase-orders/:id/payments) y pide expenses:create.',
  }),
  tab('resources.inventory.categories', 'Categorías', ['inventory:read']),
  action('resources.inventory.categories.create', 'Agregar Categoría', ['inventory:create'], {
    help: 'Crea una categoría de productos. Funciona sin internet (sube con POST /product-categories) y pide inventory:create.',
  }),
  action('resources.inventory.categories.edit', 'Editar categoría', ['inventory:update'], {
    help: 'Cambia el nombre, el ícono o el color de una categoría. Funciona sin internet (sube con PATCH /product-categories/:id) y pide inventory:update.',
  }),
  action('resources.inventory.categories.delete', 'Eliminar categoría', ['inventory:delete'], {
    help: 'Elimina una categoría. Funciona sin internet (sube con DELETE /product-categories/:id) y pide inventory:delete.',
  }),
  tab('resources.inventory.suppliers', 'Proveedores', ['inventory:read']),
  action('resources.inventory.suppliers.create', 'Agregar Proveedor', ['inventory:create'], {
    help: 'Agrega un proveedor, a mano o del directorio. A mano funciona sin internet (sube con POST /suppliers). Pide inventory:create.',
  }),
  action('resources.inventory.suppliers.edit', 'Editar proveedor y su acceso al portal', ['inventory:update'], {
    help: 'Cambia los datos de un proveedor sin internet (sube con PATCH /suppliers/:id); su acceso al portal lo necesita (POST /suppliers/:id/access). Pide inventory:update.',
  }),
  action('resources.inventory.suppliers.delete', 'Eliminar proveedor', ['inventory:delete'], {
    help: 'Elimina un proveedor. Funciona sin internet (sube con DELETE /suppliers/:id) y pide inventory:delete.',
  }),
  tab('resources.inventory.units', 'Unidades de Medida', ['inventory:read']),
  section('resources.inventory.projections', 'Reabastecimiento', ['inventory:read'], {
    route: '/inventory/projections',
  }),
  action('resources.inventory.projections.config', 'Configuración de inventario', ['inventory:update'], {
    help: 'Con cuánta anticipación se avisa de caducidades y faltantes. Necesita internet (PUT /inventory-projection-config/:branchId) y pide inventory:update.',
  }),
  tab('resources.inventory.projections.restock', 'Reabastecimiento', ['inventory:read']),
  amount(
    'resources.inventory.projections.restock.cost',
    'Costo estimado de la lista de compras',
    ['inventory_costs:read'],
    {
      legacy: ['inventory:update', 'inventory_costs:read'],
      fallback: 'hide',
      carriedBy: ['inventory_costs:read'],
      columns: ['product_costs.cost'],
      help: 'Costo estimado de la lista de compras y de su mensaje de WhatsApp, abierta desde Reabastecimiento. Sólo llega con inventory_costs:read.',
    },
  ),
  action(
    'resources.inventory.projections.restock.order',
    'Crear pedido desde la lista de compras',
    ['inventory:create'],
    {
      help: 'Convierte la lista de compras en pedidos a proveedores. Necesita internet (POST /purchase-orders) y pide inventory:create.',
    },
  ),
  tab('resources.inventory.projections.dead_stock', 'Stock muerto', ['inventory:read']),
  amount('resources.inventory.projections.dead_stock.value', 'Valor congelado', ['inventory_costs:read'], {
    legacy: ['inventory:read', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ['product_costs.cost'],
    help: 'Dinero detenido, valor y costo unitario de lo que no se vende. Sólo llega con inventory_costs:read.',
  }),
  tab('resources.inventory.projections.expiry', 'Caducidades', ['inventory:read']),
  amount('resources.inventory.projections.expiry.cost', 'Costo en riesgo', ['inventory_costs:read'], {
    legacy: ['inventory:update', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ['product_costs.cost'],
    help: 'Dinero en riesgo, en total y por lote. Sólo llega con inventory_costs:read.',
  }),
  action('resources.inventory.projections.expiry.batches', 'Retirar o dar de baja lotes', ['inventory:update'], {
    help: 'Retira un lote por caducar o anota que ya no queda. Retirarlo necesita internet (PATCH /products/:id/stock). Pide inventory:update.',
  }),
  section('resources.inventory.counts', 'Conteos de inventario', ['inventory:read'], { route: '/inventory/counts' }),
  action('resources.inventory.counts.plan', 'Planear conteo', ['inventory:create'], {
    help: 'Empieza el conteo que toca. Funciona sin internet (sube con POST /inventory-counts) y pide inventory:create.',
  }),
  action('resources.inventory.counts.policy', 'Configurar la política de conteo', ['inventory:update'], {
    help: 'Cada cuánto y cuánto se cuenta. Funciona sin internet (sube con PATCH /inventory-count-policies/:id) y pide inventory:update.',
  }),
  tab('resources.inventory.counts.log', 'Bitácora', ['inventory:read']),
  amount(
    'resources.inventory.counts.log.values',
    'Merma y sobrante valorados de la bitácora',
    ['inventory_costs:read'],
    {
      legacy: ['inventory:read', 'inventory_costs:read'],
      fallback: 'hide',
      carriedBy: ['inventory_costs:read'],
      columns: [
        'inventory_count_costs.shrink_value',
        'inventory_count_costs.surplus_value',
        'inventory_count_line_costs.difference_value',
      ],
      help: 'Merma a costo de los últimos 90 días y la de cada acta. Sólo llega con inventory_costs:read.',
    },
  ),
  tab('resources.inventory.counts.pending', 'Pendientes', ['inventory:read', 'inventory:admin'], {
    explicit: true,
    help: 'Diferencias de conteo que esperan una decisión. Va aparte porque resolverlas cambia las existencias.',
  }),
  action('resources.inventory.counts.pending.resolve', 'Resolver diferencias', ['inventory:admin'], {
    help: 'Acepta una diferencia o manda contar de nuevo. Necesita internet (POST /inventory-counts/:id/resolve) y pide inventory:admin.',
  }),
  amount('resources.inventory.counts.pending.values', 'Diferencias valoradas por resolver', ['inventory_costs:read'], {
    legacy: ['inventory:read', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ['inventory_count_line_costs.difference_value'],
    help: 'Importe de cada diferencia por resolver, también al resolverla. Sólo llega con inventory_costs:read.',
  }),
  tab('resources.inventory.counts.coverage', 'Cobertura', ['inventory:read']),
  amount('resources.inventory.counts.coverage.values', 'Valor parado sin contar', ['inventory_costs:read'], {
    legacy: ['inventory:read', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ['product_costs.cost'],
    help: 'Dinero en existencias que nadie ha contado. Sólo llega con inventory_costs:read.',
  }),
  section('resources.inventory.counts.new', 'Conteo de inventario', ['inventory:create'], {
    route: '/inventory/counts/new',
    explicit: true,
    help: 'La hoja para contar. Va aparte porque escribe.',
  }),
  amount('resources.inventory.counts.new.values', 'Valor de las diferencias al contar', ['inventory_costs:read'], {
    legacy: ['inventory:create', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: ['product_costs.cost'],
    help: 'Decide qué diferencias, por su valor, no piden motivo; no se pinta al contar. Sólo llega con inventory_costs:read: sin él, toda diferencia pide motivo.',
  }),
  section('resources.inventory.counts.detail', 'Acta de conteo', ['inventory:read'], {
    route: '/inventory/counts/:id',
  }),
  amount(
    'resources.inventory.counts.detail.values',
    'Merma, sobrante y diferencias valoradas',
    ['inventory_costs:read'],
    {
      legacy: ['inventory:read', 'inventory_costs:read'],
      fallback: 'hide',
      carriedBy: ['inventory_costs:read'],
      columns: [
        'inventory_count_costs.shrink_value',
        'inventory_count_costs.surplus_value',
        'inventory_count_line_costs.cost_per_unit',
        'inventory_count_line_costs.difference_value',
      ],
      help: 'Merma y sobrante del acta, y costo y diferencia de cada renglón, también al exportarla. Sólo llega con inventory_costs:read.',
    },
  ),
  action('resources.inventory.counts.detail.resolve', 'Resolver diferencias del acta', ['inventory:admin'], {
    help: 'Resuelve las diferencias desde el acta. Necesita internet (POST /inventory-counts/:id/resolve) y pide inventory:admin.',
  }),
  section('resources.inventory.counts.analysis', 'Análisis de diferencia', ['inventory:read'], {
    route: '/inventory/counts/:countId/analysis/:productId',
  }),
  amount('resources.inventory.counts.analysis.values', 'Diferencia valorada', ['inventory_costs:read'], {
    legacy: ['inventory:read', 'inventory_costs:read'],
    fallback: 'hide',
    carriedBy: ['inventory_costs:read'],
    columns: [
      'inventory_count_line_costs.cost_per_unit',
      'inventory_count_line_costs.difference_value',
      'product_costs.cost',
    ],
    help: 'El costo con que se valora una diferencia y si es importante. Sólo llega con inventory_costs:read.',
  }),
  figure('resources.inventory.counts.analysis.people', 'Quién estaba en turno', [], {
    legacy: ['employees:read'],
    fallback: 'hide',
    help: 'Los turnos y las personas que estaban cuando faltó el producto. No es dinero: ocultarlo es sólo de pantalla.',
  }),
  section('resources.inventory.import', 'Importar productos', ['inventory:create'], {
    route: '/inventory/import',
    explicit: true,
    help: 'Da de alta muchos productos desde una hoja de cálculo. Va aparte porque escribe.',
  }),
  action('resources.inventory.import.images', 'Subir imágenes de los productos importados', ['inventory:update'], {
    help: 'Pone foto a los productos recién importados. Necesita internet (POST /products/:id/image) y pide inventory:update.',
  }),
  section('resources.maintenance', 'Mantenimiento de Equipos', ['maintenance:read'], { route: '/maintenance' }),
  tab('resources.maintenance.equipment', 'Equipos', ['maintenance:read']),
  action('resources.maintenance.equipment.create', 'Agregar equipo', ['maintenance:create', 'maintenance:update'], {
    help: 'Da de alta un equipo. Funciona sin internet (sube con POST /equipment) y pide maintenance:create; su foto pide maintenance:update.',
  }),
  action('resources.maintenance.equipment.edit', 'Editar equipo', ['maintenance:update'], {
    help: 'Cambia los datos de un equipo. Funciona sin internet (sube con PATCH /equipment/:id) y pide maintenance:update.',
  }),
  action('resources.maintenance.equipment.delete', 'Eliminar equipo', ['maintenance:delete'], {
    help: 'Elimina un equipo. Funciona sin internet (sube con DELETE /equipment/:id) y pide maintenance:delete.',
  }),
  action('resources.maintenance.equipment.request', 'Solicitar mantenimiento', ['maintenance:create'], {
    help: 'Pide al técnico que revise uno o varios equipos. Funciona sin internet (sube con POST /maintenance-orders) y pide maintenance:create.',
  }),
  tab('resources.maintenance.orders', 'Órdenes', ['maintenance:read']),
  amount('resources.maintenance.orders.costs', 'Costos de las órdenes', ['maintenance_costs:read'], {
    legacy: ['maintenance:read', 'maintenance_costs:read'],
    fallback: 'hide',
    carriedBy: ['maintenance_costs:read'],
    columns: [
      'maintenance_order_costs.cost',
      'maintenance_order_costs.reported_amount',
      'maintenance_order_event_amounts.amount',
    ],
    help: 'Costo cotizado y final, lo que reportó el técnico, la bitácora y el total al cerrar varias. Sólo llega con maintenance_costs:read.',
  }),
  action('resources.maintenance.orders.update', 'Avanzar o cerrar órdenes sin pago', ['maintenance:update'], {
    help: 'Cambia el estado de una orden o la cierra sin pagar. Funciona sin internet (sube con PATCH /maintenance-orders/:id) y pide maintenance:update.',
  }),
  action('resources.maintenance.orders.pay_later', 'Cerrar órdenes con su costo por pagar', ['expenses:create'], {
    help: 'Cierra órdenes y deja su costo como gasto pendiente. Una factura para varias necesita internet (POST /maintenance-orders/close-batch). Pide expenses:create.',
  }),
  action('resources.maintenance.orders.pay', 'Pagar órdenes del cajón', ['expenses:update'], {
    implies: SCHEDULED_EXPENSES,
    help: 'Cierra órdenes y las paga en efectivo. Una factura para varias necesita internet (POST /maintenance-orders/close-batch). Pide expenses:update.',
  }),
  tab('resources.maintenance.providers', 'Proveedores', ['maintenance:read']),
  action('resources.maintenance.providers.create', 'Agregar proveedor', ['maintenance:create'], {
    help: 'Agrega un técnico, a mano o del directorio. A mano funciona sin internet (sube con POST /maintenance-providers). Pide maintenance:create.',
  }),
  action('resources.maintenance.providers.edit', 'Editar proveedor y su acceso al portal', ['maintenance:update'], {
    help: 'Cambia los datos de un técnico sin internet (sube con PATCH /maintenance-providers/:id); su acceso al portal lo necesita (POST /maintenance-providers/:id/access). Pide maintenance:update.',
  }),
  action('resources.maintenance.providers.delete', 'Eliminar proveedor', ['maintenance:delete'], {
    help: 'Elimina a un técnico. Funciona sin internet (sube con DELETE /maintenance-providers/:id) y pide maintenance:delete.',
  }),
  section('resources.maintenance.equipment_detail', 'Ficha del equipo', ['maintenance:read'], {
    route: '/maintenance/:id',
  }),
  action('resources.maintenance.equipment_detail.edit', 'Editar equipo', ['maintenance:update'], {
    help: 'Cambia los datos y la foto del equipo. Los datos suben después (PATCH /equipment/:id); la foto necesita internet. Pide maintenance:update.',
  }),
  action('resources.maintenance.equipment_detail.request', 'Solicitar mantenimiento', ['maintenance:create'], {
    help: 'Pide al técnico que revise este equipo. Funciona sin internet (sube con POST /maintenance-orders) y pide maintenance:create.',
  }),
  tab('resources.maintenance.equipment_detail.info', 'Información', ['maintenance:read']),
  tab('resources.maintenance.equipment_detail.history', 'Historial', ['maintenance:read']),
  amount('resources.maintenance.equipment_detail.history.costs', 'Costo de cada orden', ['maintenance_costs:read'], {
    legacy: ['maintenance:read', 'maintenance_costs:read'],
    fallback: 'hide',
    carriedBy: ['maintenance_costs:read'],
    columns: ['maintenance_order_costs.cost'],
    help: 'Costo cotizado y final de cada orden del equipo. Sólo llega con maintenance_costs:read.',
  }),
  section('resources.locker_config', 'Configuración de Casilleros', ['lockers:admin'], {
    route: '/locker-config',
    explicit: true,
    help: 'Alta, edición en lote y precios de los casilleros. Va aparte porque cambia lo que se cobra.',
  }),
  action('resources.locker_config.bulk', 'Crear en Lote', ['lockers:admin'], {
    help: 'Crea hasta 200 casilleros de una vez. Necesita internet (POST /lockers/bulk) y pide lockers:admin.',
  }),
  action('resources.locker_config.bulk_edit', 'Editar en lote', ['lockers:update'], {
    help: 'Cambia varios casilleros a la vez. Necesita internet (PATCH /lockers/bulk) y pide lockers:update.',
  }),
  action('resources.locker_config.bulk_delete', 'Eliminar en lote', ['lockers:delete'], {
    help: 'Elimina varios casilleros a la vez. Necesita internet (POST /lockers/bulk-delete) y pide lockers:delete.',
  }),
  action('resources.locker_config.create', 'Dar de alta un casillero', ['lockers:create'], {
    help: 'Agrega un casillero. Funciona sin internet (sube con POST /lockers) y pide lockers:create.',
  }),
  action('resources.locker_config.prices', 'Editar precios de renta', ['lockers:admin'], {
    help: 'Cambia lo que cuesta rentar un casillero por día, semana, mes o año. Necesita internet (PUT /locker-pricing-config/:branchId) y pide lockers:admin.',
  }),
];
