/** Loyalty, coupons, staff discount and rewards. */
import { action, amount, area, section, tab } from '../define-node';

/**
 * Describes the promotions area under the admin group: loyalty levels, coupons, the staff discount
 * and rewards. The area lists no permission, so access is decided by each section. Loyalty and the
 * staff discount change what is charged, so both ask for promotions:admin and are marked explicit;
 * coupons and rewards open with promotions:read. The section routes, such as '/loyalty', do not
 * start with the area's '/admin/promotions', so the dotted key and not the path shows which area a
 * section belongs to.
 */
export const promotions = [
  area('promotions', 'Promociones', [], {
    route: '/admin/promotions',
    group: 'admin',
    help: 'Lealtad, cupones, descuento de empleados y recompensas. Cada pantalla pide su propio permiso.',
  }),
  section('promotions.loyalty', 'Programa de Lealtad', ['promotions:admin'], {
    route: '/loyalty',
    explicit: true,
    help: 'Los descuentos que gana un socio por renovar seguido. Va aparte porque cambia lo que se cobra.',
  }),
  action('promotions.loyalty.create', 'Agregar configuración', ['promotions:create'], {
    help: 'Agrega un nivel de descuento por lealtad. Necesita internet (POST /loyalty-discount-config) y pide promotions:create.',
  }),
  action('promotions.loyalty.edit', 'Editar configuración y ajustes del programa', ['promotions:update'], {
    help: 'Cambia un nivel, o enciende y apaga el programa. Necesita internet (PATCH /loyalty-discount-config/:id) y pide promotions:update.',
  }),
  action('promotions.loyalty.delete', 'Eliminar configuración', ['promotions:delete'], {
    help: 'Quita un nivel de descuento. Necesita internet (DELETE /loyalty-discount-config/:id) y pide promotions:delete.',
  }),
  section('promotions.discounts', 'Cupones y Descuentos', ['promotions:read'], { route: '/discounts' }),
  amount('promotions.discounts.applied_amounts', 'Importes del historial de descuentos aplicados', ['cash_cut:read'], {
    fallback: 'mask',
    carriedBy: ['cash_cut:read'],
    ownerCarried: true,
    columns: [
      'applied_discount_amounts.original_amount',
      'applied_discount_amounts.discount_amount',
      'applied_discount_amounts.final_amount',
    ],
    help: 'Importe antes del descuento, descuento y total de cada venta del historial. Llega con cash_cut:read y a quien aplicó el descuento.',
  }),
  action('promotions.discounts.create', 'Agregar cupón', ['promotions:create'], {
    help: 'Crea un cupón o una promoción automática. Necesita internet (POST /discounts) y pide promotions:create.',
  }),
  action('promotions.discounts.edit', 'Editar cupón', ['promotions:update'], {
    help: 'Cambia un cupón o una promoción. Necesita internet (PATCH /discounts/:id) y pide promotions:update.',
  }),
  action('promotions.discounts.delete', 'Eliminar cupón', ['promotions:delete'], {
    help: 'Elimina un cupón o una promoción. Necesita internet (DELETE /discounts/:id) y pide promotions:delete.',
  }),
  section('promotions.employee_discount', 'Descuento Empleados', ['promotions:admin'], {
    route: '/employee-discount',
    explicit: true,
    help: 'El descuento que tiene el personal en sus compras. Va aparte porque cambia lo que se cobra.',
  }),
  action('promotions.employee_discount.save', 'Guardar Cambios', ['promotions:update'], {
    help: 'Guarda el descuento del personal y los planes en que vale. Necesita internet (POST /employee-discount-config) y pide promotions:update.',
  }),
  section('promotions.rewards', 'Recompensas', ['promotions:read'], { route: '/rewards' }),
  tab('promotions.rewards.qualified', 'Usuarios Calificados', ['promotions:read']),
  tab('promotions.rewards.strategies', 'Estrategias', ['promotions:read']),
  tab('promotions.rewards.history', 'Historial', ['promotions:read']),
  tab('promotions.rewards.effectiveness', 'Efectividad', ['promotions:read']),
];
