/** The dashboard and its figures. */
import { amount, area, figure } from '../define-node';

/**
 * Lists the dashboard area and two kinds of figure that are protected differently. The money
 * depends on rows that the sync service holds back: without `cash_cut:read` a computer receives
 * only the user's own movements, so a sum made there would be too low, and the node falls back to
 * a mask. Its legacy rule names both `dashboard:read` and `cash_cut:read`. The member counts reach
 * everyone, so that node has no `carriedBy` or `columns`, and hiding it affects the screen alone.
 */
export const dashboard = [
  area('dashboard', 'Dashboard', ['dashboard:read'], { route: '/dashboard' }),
  amount('dashboard.money', 'Dinero del mes', ['cash_cut:read'], {
    legacy: ['dashboard:read', 'cash_cut:read'],
    fallback: 'mask',
    carriedBy: ['cash_cut:read', 'expenses:update'],
    ownerCarried: true,
    columns: ['sale_payments.amount', 'sales.total', 'EXPENSES.amount'],
    help: 'Utilidad, ingresos y gastos del mes y el resumen financiero. Sin cash_cut:read esta computadora sólo recibe los movimientos propios y el número sale incompleto.',
  }),
  figure('dashboard.members', 'Tarjetas de socios', [], {
    legacy: ['dashboard:read'],
    fallback: 'hide',
    help: 'Socios activos, nuevos, por vencer y vencidos, y su reparto por plan. Son conteos que llegan a todos: ocultarlos es sólo de pantalla.',
  }),
];
