/** Statistics and arrivals. */
import { action, amount, area, section, tab } from '../define-node';

/**
 * Describes the statistics screen and the arrivals screen under one admin area. The statistics
 * tabs all open with reports:read, and their money is covered by a single amount entry for the
 * whole section, masked without cash_cut:read. Exporting asks for the stronger reports:admin.
 * Arrivals sit in the same area but are marked explicit, since they depend on check_in:read
 * instead of reports:read.
 */
export const reports = [
  area('reports', 'Reportes y Análisis', ['reports:read'], {
    route: '/admin/reports',
    group: 'admin',
    help: 'Estadísticas y afluencia del gimnasio.',
  }),
  section('reports.statistics', 'Estadísticas', ['reports:read'], { route: '/statistics' }),
  tab('reports.statistics.overview', 'Resumen', ['reports:read']),
  tab('reports.statistics.income', 'Ingresos', ['reports:read']),
  tab('reports.statistics.expenses', 'Gastos registrados', ['reports:read']),
  tab('reports.statistics.sales', 'Ventas', ['reports:read']),
  tab('reports.statistics.products', 'Productos', ['reports:read']),
  amount('reports.statistics.amounts', 'Importes de las estadísticas', ['cash_cut:read'], {
    legacy: ['reports:read', 'cash_cut:read'],
    fallback: 'mask',
    carriedBy: ['cash_cut:read', 'expenses:update'],
    ownerCarried: true,
    columns: [
      'sale_payments.amount',
      'sale_payments.commission_amount',
      'sales.total',
      'sale_details.total',
      'EXPENSES.amount',
    ],
    help: 'Indicadores, tendencias, desgloses y productos más vendidos. Sin cash_cut:read sólo llegan los movimientos propios, y los importes salen con asteriscos.',
  }),
  action('reports.statistics.export', 'Exportar estadísticas', ['reports:admin'], {
    help: 'Descarga las estadísticas en una hoja de cálculo.',
  }),
  section('reports.afluencia', 'Afluencia', ['check_in:read'], {
    route: '/afluencia',
    explicit: true,
    help: 'A qué horas viene la gente. Va aparte porque pide el permiso de Registro de Asistencia.',
  }),
];
