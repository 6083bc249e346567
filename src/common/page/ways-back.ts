/** Where the pages of an area lead back to. */
import { ROUTES } from '../routing/routes';

/**
 * The keys are named like the props of PermissionDenied and RecordGate, so a constant can be
 * spread into either, and route and label can't drift apart.
 */
export const BACK_TO_DASHBOARD = { backTo: ROUTES.DASHBOARD, backLabel: 'Volver al Dashboard' };
export const BACK_TO_FINANCE = { backTo: ROUTES.ADMIN.FINANCE, backLabel: 'Volver a Gestión Financiera' };
export const BACK_TO_INVENTORY = { backTo: ROUTES.INVENTORY.LIST, backLabel: 'Volver a Inventario' };
export const BACK_TO_HR = { backTo: ROUTES.ADMIN.HR, backLabel: 'Volver a Recursos Humanos' };
export const BACK_TO_PROMOTIONS = { backTo: ROUTES.ADMIN.PROMOTIONS, backLabel: 'Volver a Promociones' };
export const BACK_TO_REPORTS = { backTo: ROUTES.ADMIN.REPORTS, backLabel: 'Volver a Reportes' };
/**
 * Leads to the admin area's resources, whereas BACK_TO_INVENTORY leads to the inventory list; the
 * labels are easily confused.
 */
export const BACK_TO_RESOURCES = { backTo: ROUTES.ADMIN.RESOURCES, backLabel: 'Volver a Inventario y Recursos' };
export const BACK_TO_SETTINGS = { backTo: ROUTES.ADMIN.SETTINGS, backLabel: 'Volver a Configuración' };
